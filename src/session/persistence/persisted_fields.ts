import { ObservableList } from '../../model/observable_list';
import type { RoomState } from '../../model/room_state';
import { completeField, DEFAULT_FIELDS, type Defaults } from './record_defaults';

/** How a part of the stay comes back when the page has ended, or why it doesn't. */
type Persistence =
  /** As it was. It has to be plain data, replaced by every change, or a table of such. */
  | 'kept'
  /** The same, but written down only after a pause: letters and moves follow closely on each other. */
  | 'kept after a pause'
  /** By `persisted_lines`: there can be many. */
  | 'kept line by line'
  /** By `connection/persisted_place`: another tab may show something else. */
  | 'kept by the tab'
  | 'told again by the server'
  /** All that a busy room says is more than a phone should write down. */
  | 'gone with the page'
  /** Nobody is shown who has not opened the camera in this page. */
  | 'up to the user';

type Field = Exclude<
  keyof RoomState,
  | 'isStaying'
  | 'isJoining'
  | 'isRemoved'
  | 'isOnMic'
  | 'isOwnMicMuted'
  | 'isActivePage'
  | 'openConversation'
  | 'openPeer'
  | 'isReadingOlder'
>;

/** Every part of the stay says here how it comes back. */
const FIELDS = {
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

  activePage: 'gone with the page',
  endsWithPage: 'gone with the page',
  publicLines: 'gone with the page',
  heardInCall: 'gone with the page',
  /** But for the place to which `connection/persisted_place` leads back. */
  joinState: 'gone with the page',
  isMembersDrawerOpen: 'gone with the page',
  scrollTarget: 'gone with the page',
  scrolledBackConversations: 'gone with the page',
  isOwnCameraOn: 'up to the user',

  editableSettings: 'told again by the server',
  areSettingsRead: 'told again by the server',
  members: 'told again by the server',
  doorRequests: 'told again by the server',
  ownRank: 'told again by the server',
  ownRights: 'told again by the server',
  ownAuthority: 'told again by the server',
  micHolders: 'told again by the server',
  micQueue: 'told again by the server',
  micHoldersReportedAt: 'told again by the server',
  seatCount: 'told again by the server',
  micApprovalRequired: 'told again by the server',
  handRaiseLocked: 'told again by the server',
} as const satisfies Record<Field, Persistence>;

type FieldOf<Kind extends Persistence> = {
  [P in Field]: (typeof FIELDS)[P] extends Kind ? P : never;
}[Field];
type PersistedField = FieldOf<'kept' | 'kept after a pause' | 'kept by the tab'>;

/** What the device has of them, perhaps from before there was one of them. */
export type PersistedFields = { readonly [P in PersistedField]?: unknown };

const defaults: Defaults<Pick<RoomState, PersistedField>> = DEFAULT_FIELDS;

const fieldsOf = <Kind extends Persistence>(kind: Kind) =>
  (Object.keys(FIELDS) as Field[]).filter(
    (field): field is FieldOf<Kind> => FIELDS[field] === kind,
  );
const DELAYED_FIELDS = fieldsOf('kept after a pause');
const IMMEDIATE_FIELDS = fieldsOf('kept');
const STORED_FIELDS: readonly PersistedField[] = [...IMMEDIATE_FIELDS, ...DELAYED_FIELDS];
/** Where the user stands with the room, and what they look at. */
export const TAB_FIELDS = fieldsOf('kept by the tab');

/** All that is kept as it is. */
export function readFields(room: RoomState): PersistedFields {
  const read = (field: PersistedField) => {
    const value = room[field];
    return value instanceof ObservableList ? value.rows : value;
  };
  return Object.fromEntries(STORED_FIELDS.map((field) => [field, read(field)]));
}

/** For those who follow what changes at each letter. */
export function watchPaused(room: RoomState): readonly unknown[] {
  return DELAYED_FIELDS.map((field) => room[field]);
}

/** For those who follow all else that is kept. */
export function watchOthers(room: RoomState): void {
  for (const field of IMMEDIATE_FIELDS) {
    const value = room[field];
    if (value instanceof ObservableList) value.observed();
  }
  room.privateLines.observed();
}

export function restoreFields(
  room: RoomState,
  stored: PersistedFields,
  fields = STORED_FIELDS,
): void {
  for (const field of fields) {
    // Perhaps there was none, or it was nothing by itself.
    if ((stored[field] ?? null) === null) continue;
    const value = completeField(stored[field], (defaults as PersistedFields)[field]);
    const current = room[field];
    if (current instanceof ObservableList) current.replaceAll(value as []);
    else Object.assign(room, { [field]: value });
  }
}
