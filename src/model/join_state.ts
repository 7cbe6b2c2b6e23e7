/** Why the user isn't in the room and isn't reconnected automatically. */
export type ExclusionReason =
  | {
      /** The entry was rejected. */
      readonly why: 'refused';
      readonly message: string;
      /** The chosen name is protected by a password, which was not given. */
      readonly needsNamePassword?: boolean;
    }
  /** The stay continues on another page or device, under the same name. */
  | { readonly why: 'elsewhere' }
  /** The server has removed the user from the room, maybe with a message. */
  | { readonly why: Removal; readonly message?: string };

export type Removal = 'kicked' | 'banned' | 'removed';

/** Waiting at the door until a moderator decides. */
export interface AtDoor {
  readonly kind: 'at the door';
  /** The room's message to people who wait at the door. */
  readonly message: string;
  /** Whether the user was inside before: the door can also stop people who reconnect. */
  readonly isReturning: boolean;
}

export interface Inside {
  readonly kind: 'inside';
}

type ReconnectPhase =
  /** The first attempt after a reload, or after the user chose to return. */
  | 'returning'
  | 'without a network'
  | 'trying'
  /** The next attempt starts automatically. */
  | 'waiting'
  | 'given up';

/** The connection to the server, or the network itself, is lost. */
export interface CutOff {
  readonly kind: 'cut off';
  readonly from: Inside | AtDoor;
  readonly phase: ReconnectPhase;
  /** The number of attempts since the connection was lost. */
  readonly attempts: number;
  /** Why the server currently admits nobody; "" if it gave no reason. */
  readonly message: string;
}

/** Whether the user is in the chosen room, or on the way in or out. */
export type JoinState =
  /** The user has no stay in the room; with a reason if an entry has failed. */
  | { readonly kind: 'outside'; readonly reason?: ExclusionReason }
  /** The first entry is in progress, not a reconnect. */
  | { readonly kind: 'entering' }
  | AtDoor
  | Inside
  | CutOff
  /** The user is leaving: messages from the room are ignored. */
  | { readonly kind: 'leaving' }
  /** The user is no longer in the room, but its content is still on the screen. */
  | { readonly kind: 'out'; readonly reason: ExclusionReason };

export const OUTSIDE: JoinState = { kind: 'outside' };
export const INSIDE: Inside = { kind: 'inside' };

/** What is true in each state. */
interface StateFlags {
  /** Calls and cameras continue, even while the connection is lost. */
  readonly isStaying: boolean;
  /** The user is trying to get in, for the first time or again. */
  readonly isJoining: boolean;
}

export const STATE_FLAGS: Readonly<Record<JoinState['kind'], StateFlags>> = {
  outside: { isStaying: false, isJoining: false },
  entering: { isStaying: false, isJoining: true },
  'at the door': { isStaying: true, isJoining: true },
  inside: { isStaying: true, isJoining: false },
  'cut off': { isStaying: true, isJoining: true },
  leaving: { isStaying: false, isJoining: false },
  out: { isStaying: false, isJoining: false },
};

/** What is true for each reason. */
interface ExclusionFlags {
  /** The server has removed the user, who then can't return to this stay, not even by choice. */
  readonly isRemoval: boolean;
  /** Messages that are still waiting are not sent, unless the user returns and sends them again. */
  readonly endsStay: boolean;
}

const REMOVAL_FLAGS: ExclusionFlags = { isRemoval: true, endsStay: true };
const EXCLUSION_FLAGS: Readonly<Record<ExclusionReason['why'], ExclusionFlags>> = {
  refused: { isRemoval: false, endsStay: true },
  elsewhere: { isRemoval: false, endsStay: false },
  kicked: REMOVAL_FLAGS,
  banned: REMOVAL_FLAGS,
  removed: REMOVAL_FLAGS,
};

export const isRemoval = ({ why }: ExclusionReason): boolean => EXCLUSION_FLAGS[why].isRemoval;
export const endsStay = ({ why }: ExclusionReason): boolean => EXCLUSION_FLAGS[why].endsStay;

/** Whether the stay continues on another page or device. */
export function isElsewhere(
  joinState: JoinState,
): joinState is JoinState & { readonly reason: ExclusionReason } {
  return 'reason' in joinState && joinState.reason?.why === 'elsewhere';
}

/** Whether the user has been inside, so that this stay has content. */
export function wasInside(joinState: JoinState): boolean {
  switch (joinState.kind) {
    case 'outside':
    case 'entering':
      return false;
    case 'at the door':
      return joinState.isReturning;
    case 'cut off':
      return wasInside(joinState.from);
    case 'inside':
    case 'leaving':
    case 'out':
      return true;
  }
}

/** The state in which reconnecting begins. */
export function cutOff(from: Inside | AtDoor, phase: ReconnectPhase = 'trying'): CutOff {
  return { kind: 'cut off', from, phase, attempts: 0, message: '' };
}

/** The door at which the user is waiting, or was when the connection was lost. */
export function doorOf(joinState: JoinState): AtDoor | undefined {
  if (joinState.kind === 'cut off') return doorOf(joinState.from);
  return joinState.kind === 'at the door' ? joinState : undefined;
}
