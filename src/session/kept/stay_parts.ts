import type { RoomState } from '../../model/room_state';
import { Table } from '../../model/table';
import { BLANK_PARTS, type Blanks, completePart } from './blanks';

/** How a part of the stay comes back when the page has ended, or why it doesn't. */
type WayBack =
  /** As it was. It has to be plain data, replaced by every change, or a table of such. */
  | 'kept'
  /** The same, but written down only after a pause: letters and moves follow closely on each other. */
  | 'kept after a pause'
  /** By `kept_lines`: there can be many. */
  | 'kept line by line'
  /** By `connection/kept_place`: another tab may show something else. */
  | 'kept by the tab'
  | 'told again by the server'
  /** All that a busy room says is more than a phone should write down. */
  | 'gone with the page'
  /** Nobody is shown who has not opened the camera in this page. */
  | 'up to the user';

type Part = Exclude<
  keyof RoomState,
  | 'isStaying'
  | 'isOnWayIn'
  | 'isRemoved'
  | 'isOnMic'
  | 'isOwnMicMuted'
  | 'isKeptHere'
  | 'openConversation'
  | 'openPeer'
  | 'isReadingOlder'
>;

/** Every part of the stay says here how it comes back. */
const PARTS = {
  number: 'kept by the tab',
  password: 'kept by the tab',
  keptFor: 'kept by the tab',
  openConversationId: 'kept by the tab',
  isInboxOpen: 'kept by the tab',
  /** Who opens the room anew doesn't want to be heard at once. */
  ownTurn: 'kept by the tab',

  conversations: 'kept',
  nextConversationId: 'kept',
  privateLines: 'kept line by line',
  drafts: 'kept after a pause',
  unsaid: 'kept',
  forms: 'kept after a pause',
  ownGames: 'kept after a pause',
  removedMessages: 'kept',
  outbox: 'kept',
  knownPeople: 'kept',
  soundMuted: 'kept',
  chosenStatus: 'kept',
  isCameraAnnounced: 'kept',
  callChoices: 'kept',
  calledMember: 'kept',
  leftGames: 'kept',
  openGameId: 'kept',
  /** The server tells them again; until then the room has its name. */
  settings: 'kept',

  keptBy: 'gone with the page',
  endsWithPage: 'gone with the page',
  publicLines: 'gone with the page',
  heardInCall: 'gone with the page',
  /** But for the place to which `connection/kept_place` leads back. */
  standing: 'gone with the page',
  isMembersDrawerOpen: 'gone with the page',
  soughtLine: 'gone with the page',
  atOlderLines: 'gone with the page',
  isOwnCameraOn: 'up to the user',

  toldSettings: 'told again by the server',
  areSettingsRead: 'told again by the server',
  members: 'told again by the server',
  doorRequests: 'told again by the server',
  ownRank: 'told again by the server',
  ownRights: 'told again by the server',
  ownAuthority: 'told again by the server',
  micHolders: 'told again by the server',
  micQueue: 'told again by the server',
  micHoldersToldAt: 'told again by the server',
  seatCount: 'told again by the server',
  micApprovalRequired: 'told again by the server',
  handRaiseLocked: 'told again by the server',
} as const satisfies Record<Part, WayBack>;

type PartOf<Way extends WayBack> = {
  [P in Part]: (typeof PARTS)[P] extends Way ? P : never;
}[Part];
type KeptPart = PartOf<'kept' | 'kept after a pause' | 'kept by the tab'>;

/** What the device has of them, perhaps from before there was one of them. */
export type KeptParts = { readonly [P in KeptPart]?: unknown };

const blanks: Blanks<Pick<RoomState, KeptPart>> = BLANK_PARTS;

const partsOf = <Way extends WayBack>(way: Way) =>
  (Object.keys(PARTS) as Part[]).filter((part): part is PartOf<Way> => PARTS[part] === way);
const PAUSED = partsOf('kept after a pause');
const OTHERS = partsOf('kept');
const KEPT: readonly KeptPart[] = [...OTHERS, ...PAUSED];
/** Where the user stands with the room, and what they look at. */
export const PLACE = partsOf('kept by the tab');

/** All that is kept as it is. */
export function readParts(room: RoomState): KeptParts {
  const read = (part: KeptPart) => {
    const value = room[part];
    return value instanceof Table ? value.rows : value;
  };
  return Object.fromEntries(KEPT.map((part) => [part, read(part)]));
}

/** For those who follow what changes at each letter. */
export function watchPaused(room: RoomState): readonly unknown[] {
  return PAUSED.map((part) => room[part]);
}

/** For those who follow all else that is kept. */
export function watchOthers(room: RoomState): void {
  for (const part of OTHERS) {
    const value = room[part];
    if (value instanceof Table) value.watched();
  }
  room.privateLines.watched();
}

export function bringBackParts(room: RoomState, kept: KeptParts, parts = KEPT): void {
  for (const part of parts) {
    // Perhaps there was none, or it was nothing by itself.
    if ((kept[part] ?? null) === null) continue;
    const value = completePart(kept[part], (blanks as KeptParts)[part]);
    const own = room[part];
    if (own instanceof Table) own.replaceAll(value as []);
    else Object.assign(room, { [part]: value });
  }
}
