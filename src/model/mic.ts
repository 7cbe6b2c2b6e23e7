/** An entry of the mic holders, as the server sent it. */
export type MicHolder = Readonly<Record<string, unknown>>;

/** An entry of the mic queue, as the server sent it. */
export type MicQueueEntry = Readonly<Record<string, unknown>>;

/** What has closed the microphone of the user who is on the mic. */
export type MicMute =
  /** Or by another tab, in which they speak now. */
  | 'by the user'
  /** What they say there is not for the room. */
  | 'in a call'
  /** Nobody has asked for the turn, or it began while they didn't look: they may not know that they have it. */
  | 'at first';

type TurnBase = {
  /** How the room would hear the user, or does: null for as they speak. A mute outlasts turns that others end and give. */
  readonly muted: MicMute | null;
  /** In epoch milliseconds: until then a report that says otherwise may be older than what has happened. */
  readonly doubtfulUntil: number;
  /** When they last had a place at it, or wanted one, in epoch milliseconds. */
  readonly at: number;
};

type TurnWithPlace = TurnBase & {
  /** 1 to 4, 0 where there are no seats. */
  readonly seat: number;
  /** Over which connection they have it. They had it over the last one where that isn't the current one. */
  readonly connection: string;
};

export type SpeakingTurn = TurnWithPlace & {
  readonly stage: 'speaking';
  /** Epoch milliseconds; null for an open end, or where the server has told none. */
  readonly endsAt: number | null;
};

/** How the user stands with the room's mic, whatever the connection does meanwhile. */
export type OwnTurn =
  | (TurnBase & { readonly stage: 'off' })
  /** They have given back the mic or their place in its queue, and the server may not know. */
  | (TurnBase & { readonly stage: 'given back' })
  /** They want it, and have no place yet. */
  | (TurnBase & { readonly stage: 'asked' })
  | (TurnWithPlace & { readonly stage: 'waiting' })
  | SpeakingTurn;

export type PlaceAtMic = Extract<OwnTurn, TurnWithPlace>;

/** What holds in each stage. */
interface TurnFlags {
  /** They expect to be heard, now or later. */
  readonly isWanted: boolean;
  /** They speak, until their turn ends: over lost connections too. */
  readonly isOnMic: boolean;
  /** The server may still have them at the mic, and is told that they are off until it has heard it. */
  readonly isLeaving: boolean;
}

export const TURN_FLAGS: {
  readonly [S in OwnTurn['stage']]: TurnFlags & {
    /** They have the mic or wait in its queue, as far as they know. */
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

/** Of whoever has had nothing to do with the mic in this stay. */
export const NO_TURN: OwnTurn = { stage: 'off', muted: null, doubtfulUntil: 0, at: 0 };
