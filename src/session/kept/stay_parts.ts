import type { RoomState } from '../../model/room_state';
import { Table } from '../../model/table';

/** How a part of the stay comes back when the page has ended, or why it doesn't. */
type WayBack =
  /** As it was. It has to be plain data, replaced by every change, or a table of such. */
  | 'kept'
  /** The same, unless the user has chosen anew in this page while it didn't have the stay. */
  | 'kept as chosen'
  /** The same, but not written down letter by letter. */
  | 'kept as typed'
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
  'openConversation' | 'openPeer' | 'isOwnMicSilent' | 'isReadingOlder'
>;

/** Every part of the stay says here how it comes back. */
const PARTS = {
  number: 'kept by the tab',
  keptAs: 'kept by the tab',
  entry: 'kept by the tab',
  openConversationId: 'kept by the tab',
  isInboxOpen: 'kept by the tab',

  conversations: 'kept',
  nextConversationId: 'kept',
  privateLines: 'kept line by line',
  drafts: 'kept as typed',
  unsaid: 'kept',
  forms: 'kept as typed',
  readUpTo: 'kept',
  removedMessages: 'kept',
  outbox: 'kept',
  soundMuted: 'kept as chosen',
  isOwnMicMuted: 'kept as chosen',
  chosenStatus: 'kept as chosen',
  isMicEndUntold: 'kept as chosen',
  isCameraAnnounced: 'kept',
  callChoices: 'kept',
  privateTalk: 'kept',
  leftGames: 'kept',
  /** The server tells them again; until then the room has its name. */
  settings: 'kept',

  isKeptHere: 'gone with the page',
  publicLines: 'gone with the page',
  /** So is the stay itself then. */
  removedAs: 'gone with the page',
  isMembersDrawerOpen: 'gone with the page',
  soughtLine: 'gone with the page',
  atOlderLines: 'gone with the page',
  isOwnCameraOn: 'up to the user',

  toldSettings: 'told again by the server',
  areSettingsRead: 'told again by the server',
  doorMessage: 'told again by the server',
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
type KeptPart = PartOf<'kept' | 'kept as chosen' | 'kept as typed'>;

export type KeptParts = { readonly [P in KeptPart]?: unknown };
export type Choices = Partial<Pick<RoomState, PartOf<'kept as chosen'>>>;

const partsOf = <Way extends WayBack>(way: Way) =>
  (Object.keys(PARTS) as Part[]).filter((part): part is PartOf<Way> => PARTS[part] === way);
const TYPED = partsOf('kept as typed');
const CHOSEN = partsOf('kept as chosen');
const OTHERS = [...partsOf('kept'), ...CHOSEN];
const KEPT: readonly KeptPart[] = [...OTHERS, ...TYPED];

/** All that is kept as it is. */
export function readParts(room: RoomState): KeptParts {
  const read = (part: KeptPart) => {
    const value = room[part];
    return value instanceof Table ? value.rows : value;
  };
  return Object.fromEntries(KEPT.map((part) => [part, read(part)]));
}

/** For those who follow what the user types. */
export function watchTyped(room: RoomState): readonly unknown[] {
  return TYPED.map((part) => room[part]);
}

/** For those who follow all else that is kept. */
export function watchOthers(room: RoomState): void {
  for (const part of OTHERS) {
    const value = room[part];
    if (value instanceof Table) value.watched();
  }
  room.privateLines.watched();
}

/** What the user has chosen in the room, or only what differs from earlier choices. */
export function readChoices(room: RoomState, before?: Choices): Choices {
  const parts = CHOSEN.filter((part) => room[part] !== before?.[part]);
  return Object.fromEntries(parts.map((part) => [part, room[part]]));
}

export function bringBackParts(room: RoomState, kept: KeptParts): void {
  for (const part of KEPT) {
    const value = kept[part];
    const own = room[part];
    // It may be from before there was such a part.
    if (value === undefined) continue;
    if (own instanceof Table) own.replaceAll((value as object[]).map((row) => ({ ...row })) as []);
    else Object.assign(room, { [part]: value });
  }
}
