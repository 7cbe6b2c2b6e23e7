import { ObservableList } from '../../model/observable_list';
import type { RoomState } from '../../model/room_state';
import { DEFAULT_FIELDS, type Defaults, fieldWithDefaults } from './record_defaults';

/** How a field of the stay is restored after the page was closed, or why it isn't. */
type Persistence =
  /**
   * Restored unchanged. The field must contain plain data that is replaced on every change, or an
   * `ObservableList` of such data.
   */
  | 'kept'
  /** Like 'kept', but saved after a delay, since typing and game moves change it in quick succession. */
  | 'kept after a delay'
  /** Stored separately by `persisted_lines`, since there can be many lines. */
  | 'kept line by line'
  /** Stored by `connection/persisted_tab`, since the value can differ between tabs. */
  | 'kept by the tab'
  | 'sent again by the server'
  /** Not restored. A busy public chat, for example, would be too much for a phone to store. */
  | 'lost with the page'
  /** The camera stays off until the user turns it on in this page. */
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
  | 'openPeerNickname'
  | 'isReadingOlder'
>;

/** Every field of the stay has to be listed here. */
const FIELDS = {
  number: 'kept by the tab',
  password: 'kept by the tab',
  keptFor: 'kept by the tab',
  openConversationId: 'kept by the tab',
  isInboxOpen: 'kept by the tab',
  /**
   * Restored only in the same tab. A user who opens the room in another tab doesn't want to be heard
   * immediately.
   */
  ownTurn: 'kept by the tab',

  conversations: 'kept',
  nextConversationId: 'kept',
  privateLines: 'kept line by line',
  drafts: 'kept after a delay',
  unsaid: 'kept',
  forms: 'kept after a delay',
  ownGames: 'kept after a delay',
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
  /** The server sends the settings again. Until then, the stored ones provide the room's name. */
  settings: 'kept',

  activePage: 'lost with the page',
  endsWithPage: 'lost with the page',
  publicLines: 'lost with the page',
  heardInCall: 'lost with the page',
  /** Only whether the user was inside or at the door is stored, by `connection/persisted_tab`. */
  joinState: 'lost with the page',
  isMembersDrawerOpen: 'lost with the page',
  scrollTarget: 'lost with the page',
  scrolledBackConversations: 'lost with the page',
  isOwnCameraOn: 'up to the user',

  editableSettings: 'sent again by the server',
  areSettingsRead: 'sent again by the server',
  members: 'sent again by the server',
  doorRequests: 'sent again by the server',
  ownRank: 'sent again by the server',
  ownRights: 'sent again by the server',
  ownAuthority: 'sent again by the server',
  micHolders: 'sent again by the server',
  micQueue: 'sent again by the server',
  micHoldersReportedAt: 'sent again by the server',
  seatCount: 'sent again by the server',
  micApprovalRequired: 'sent again by the server',
  handRaiseLocked: 'sent again by the server',
} as const satisfies Record<Field, Persistence>;

type FieldOf<Kind extends Persistence> = {
  [P in Field]: (typeof FIELDS)[P] extends Kind ? P : never;
}[Field];
type PersistedField = FieldOf<'kept' | 'kept after a delay' | 'kept by the tab'>;

/** The stored fields. An older version of the app may not have stored all of them. */
export type PersistedFields = { readonly [P in PersistedField]?: unknown };

const defaults: Defaults<Pick<RoomState, PersistedField>> = DEFAULT_FIELDS;

const fieldsOf = <Kind extends Persistence>(kind: Kind) =>
  (Object.keys(FIELDS) as Field[]).filter(
    (field): field is FieldOf<Kind> => FIELDS[field] === kind,
  );
const DELAYED_FIELDS = fieldsOf('kept after a delay');
const IMMEDIATE_FIELDS = fieldsOf('kept');
const STORED_FIELDS: readonly PersistedField[] = [...IMMEDIATE_FIELDS, ...DELAYED_FIELDS];
/** The user's room, and what was open in it. */
export const TAB_FIELDS = fieldsOf('kept by the tab');

/** The values of all fields that are stored in the stay record. */
export function readFields(room: RoomState): PersistedFields {
  return Object.fromEntries(STORED_FIELDS.map((field) => [field, readField(room, field)]));
}

function readField(room: RoomState, field: PersistedField): unknown {
  const value = room[field];
  return value instanceof ObservableList ? value.rows : value;
}

/** Lets a reaction track the fields that can change with every keystroke. */
export function trackDelayedFields(room: RoomState): readonly unknown[] {
  return DELAYED_FIELDS.map((field) => room[field]);
}

/** Lets a reaction track everything else that is stored. */
export function trackImmediateFields(room: RoomState): readonly unknown[] {
  return [...IMMEDIATE_FIELDS.map((field) => readField(room, field)), room.privateLines.rows];
}

export function restoreFields(
  room: RoomState,
  stored: PersistedFields,
  fields = STORED_FIELDS,
): void {
  for (const field of fields) {
    // Older versions may not have stored the field, or stored null.
    if ((stored[field] ?? null) === null) continue;
    const value = fieldWithDefaults(stored[field], (defaults as PersistedFields)[field]);
    const current = room[field];
    if (current instanceof ObservableList) current.replaceAll(value as []);
    else Object.assign(room, { [field]: value });
  }
}
