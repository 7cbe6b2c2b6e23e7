/** An entry in the server's list of speakers, as received. */
export type MicHolder = Readonly<Record<string, unknown>>;

/** An entry in the server's mic queue, as received. */
export type MicQueueEntry = Readonly<Record<string, unknown>>;

/** Why the microphone is muted although the user is on the mic. */
export type MicMute =
  /** The user has muted the microphone, maybe in another tab where they are speaking now. */
  | 'by the user'
  /** The user is in a private call, which the room must not hear. */
  | 'in a call'
  /**
   * The user didn't request this turn, or it began while the app was in the background. They may
   * not know that they are on the mic.
   */
  | 'at first';

type TurnBase = {
  /**
   * Why the user is muted, or would be in their next turn; null if they aren't. Stays the same if a
   * moderator ends the user's turn and grants another one.
   */
  readonly muted: MicMute | null;
  /** Epoch milliseconds. Until then, a server report that contradicts this state may be outdated. */
  readonly doubtfulUntil: number;
  /** When the user last had or wanted a place at the mic, in epoch milliseconds. */
  readonly at: number;
};

type TurnWithPlace = TurnBase & {
  /** From 1 to 4; 0 in rooms without seats. */
  readonly seat: number;
  /**
   * The id of the connection over which the user got their place. If it isn't the current
   * connection, the place is unconfirmed.
   */
  readonly connection: string;
};

export type SpeakingTurn = TurnWithPlace & {
  readonly stage: 'speaking';
  /** Epoch milliseconds; null if the turn has no time limit, or the server didn't send one. */
  readonly endsAt: number | null;
};

/** The user's state at the room's mic. It is kept while the connection is lost. */
export type OwnTurn =
  | (TurnBase & { readonly stage: 'off' })
  /** The user has given up the mic or their place in the queue, but the server may not know yet. */
  | (TurnBase & { readonly stage: 'given back' })
  /** The user has requested the mic, but has no place yet. */
  | (TurnBase & { readonly stage: 'asked' })
  | (TurnWithPlace & { readonly stage: 'waiting' })
  | SpeakingTurn;

export type PlaceAtMic = Extract<OwnTurn, TurnWithPlace>;

/** The properties of each `stage`. */
interface TurnFlags {
  /** Whether the user expects to be heard, now or later. */
  readonly isWanted: boolean;
  /** Whether it is the user's turn to speak. Stays true while the connection is lost. */
  readonly isOnMic: boolean;
  /**
   * Whether the server may still list the user at the mic. The server is notified until it confirms
   * that they left.
   */
  readonly isLeaving: boolean;
}

export const TURN_FLAGS: {
  readonly [S in OwnTurn['stage']]: TurnFlags & {
    /** Whether the user has the mic or a place in the queue, as far as they know. */
    readonly hasPlace: S extends PlaceAtMic['stage'] ? true : false;
  };
} = {
  off: { isWanted: false, hasPlace: false, isOnMic: false, isLeaving: false },
  'given back': { isWanted: false, hasPlace: false, isOnMic: false, isLeaving: true },
  asked: { isWanted: true, hasPlace: false, isOnMic: false, isLeaving: false },
  waiting: { isWanted: true, hasPlace: true, isOnMic: false, isLeaving: false },
  speaking: { isWanted: true, hasPlace: true, isOnMic: true, isLeaving: false },
};

export function hasPlace(turn: OwnTurn): turn is PlaceAtMic {
  return TURN_FLAGS[turn.stage].hasPlace;
}

/** The state of a user who hasn't used the mic in this stay. */
export const NO_TURN: OwnTurn = { stage: 'off', muted: null, doubtfulUntil: 0, at: 0 };
