import { publicRoom } from '../../model/conversations';
import type { Media, PrivateLine, Reply } from '../../model/lines';
import { type Look, UNKNOWN_LOOK } from '../../model/look';
import { asNickname } from '../../model/nicknames';
import type { ObservableList } from '../../model/observable_list';
import { DEFAULT_ROOM_SETTINGS } from '../../model/room_settings';

// Records stored by an older version of the app lack the newer fields. These are filled in from the default
// records below.

/**
 * The type of a field's default: a record if the field holds one or null, or an array with a single
 * record if the field holds many.
 */
type DefaultOf<Value> = Value extends ObservableList<infer Row> | readonly (infer Row)[]
  ? readonly [Row]
  : Value extends object
    ? number extends keyof Value
      ? readonly [Value[number]]
      : Value
    : never;

/** The default records for all fields that contain records. */
export type Defaults<Parts> = {
  readonly [P in keyof Parts as DefaultOf<Parts[P]> extends readonly [Scalar]
    ? never
    : P]: DefaultOf<Parts[P]>;
};
type Scalar = string | number | boolean | undefined;

/**
 * The defaults for the fields of the stay that consist of records. For a field with many records, the
 * array contains the one default that applies to each of them.
 */
export const DEFAULT_FIELDS = {
  conversations: [publicRoom()],
  drafts: [{ text: '', reply: null }],
  unsaid: [{ text: '', reply: null, isUnderWay: false }],
  forms: {},
  ownGames: {},
  leftGames: {},
  outbox: [{ clientMsgId: '', roomNo: '', text: '' }],
  callChoices: {
    callId: '',
    peer: { nameId: 0, nickname: asNickname('') },
    isOver: false,
    isMicMuted: false,
    isSoundMuted: false,
    isCameraOff: false,
  },
  settings: DEFAULT_ROOM_SETTINGS,
  /**
   * With these defaults, a user who had the mic or was waiting for it requests it again. They stay muted
   * until they know that they have it.
   */
  ownTurn: {
    stage: 'waiting',
    muted: 'at first',
    doubtfulUntil: 0,
    seat: 0,
    at: 0,
    connection: '',
    endsAt: null,
  },
} as const;

export const DEFAULT_LINES: {
  readonly [Kind in PrivateLine['kind']]: Extract<PrivateLine, { readonly kind: Kind }>;
} = {
  message: {
    kind: 'message',
    key: 0,
    time: 0,
    conversationId: 0,
    isUnseen: false,
    messageId: 0,
    clientId: '',
    delivery: null,
    isReadTold: false,
    sender: asNickname(''),
    writtenSender: '',
    look: UNKNOWN_LOOK,
    textColor: '#000000',
    body: '',
    media: null,
    reply: null,
  },
  local: { kind: 'local', key: 0, time: 0, conversationId: 0, isUnseen: false, body: '' },
};

/** The defaults for records nested in other records. */
const NESTED_DEFAULTS: { readonly media: Media; readonly reply: Reply; readonly look: Look } = {
  media: { kind: 'photo', url: '', thumbnailUrl: '', id: '', title: '', durationMs: 0 },
  reply: { name: asNickname(''), text: '' },
  look: UNKNOWN_LOOK,
};

interface NestedRecords {
  media?: Media | null;
  reply?: Reply | null;
  look?: Look;
  senderTier?: number;
}

/** Fills in the fields that are missing in a stored record. */
export function withDefaults<Whole extends object>(stored: Partial<Whole>, defaults: Whole): Whole {
  const completed: Whole & NestedRecords = { ...defaults, ...stored };
  if (completed.media) completed.media = { ...NESTED_DEFAULTS.media, ...completed.media };
  if (completed.reply) completed.reply = { ...NESTED_DEFAULTS.reply, ...completed.reply };
  // Older versions stored only the tier of a sender's look, in the line itself.
  if (completed.look)
    completed.look = {
      ...NESTED_DEFAULTS.look,
      tier: completed.senderTier ?? 0,
      ...(stored as NestedRecords).look,
    };
  return completed;
}

/** Applies `withDefaults` to a field of the stay, which can contain one record or many. */
export function fieldWithDefaults(stored: unknown, defaults: unknown): unknown {
  if (!(stored && defaults)) return stored;
  if (!Array.isArray(defaults)) return withDefaults(stored, defaults);
  const records = Object.entries(stored).map(([key, row]) => [key, withDefaults(row, defaults[0])]);
  return Array.isArray(stored) ? records.map(([, row]) => row) : Object.fromEntries(records);
}
