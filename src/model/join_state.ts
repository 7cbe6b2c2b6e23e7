/**
 * What the server needs to let the user in under a protected name: the name's password, or a token from
 * their account, which the account may be able to provide later.
 */
export type MissingProof = 'name password' | 'account';

/** Why the user isn't in the room, and isn't reconnected automatically. */
export type ExclusionReason =
  | {
      /** The server didn't let the user in. */
      readonly why: 'refused';
      readonly message: string;
      readonly missing?: MissingProof | undefined;
    }
  /** The user has continued the stay in another tab or on another device. */
  | { readonly why: 'elsewhere' }
  /** The server has removed the user from the room, possibly with a message. */
  | { readonly why: Removal; readonly message?: string };

export type Removal = 'kicked' | 'banned' | 'removed';

/** The user is waiting at the door until a moderator decides. */
export interface AtDoor {
  readonly kind: 'at the door';
  /** Shown to the user while they wait: the room's own message, or one from the app. */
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
  /** Waiting for the next attempt, which starts automatically. */
  | 'waiting'
  | 'given up';

/** The connection to the server, or the network itself, is lost. */
export interface CutOff {
  readonly kind: 'cut off';
  readonly from: Inside | AtDoor;
  readonly phase: ReconnectPhase;
  /** The number of attempts since the connection was lost. */
  readonly attempts: number;
  /** Why the server currently rejects the user; "" if it gave no reason. */
  readonly message: string;
}

/** Whether the user is in the chosen room, entering it or leaving it. */
export type JoinState =
  /** The user isn't in the room. `reason` is set if an attempt to enter has failed. */
  | { readonly kind: 'outside'; readonly reason?: ExclusionReason }
  /** The user is entering for the first time, not reconnecting. */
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

/** The properties of each `JoinState`. */
interface StateFlags {
  /** Whether the user's stay continues, including calls and cameras. True even while the connection is lost. */
  readonly isStaying: boolean;
  /** Whether the user is trying to enter, for the first time or again. */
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

/** The properties of each `ExclusionReason`. */
interface ExclusionFlags {
  /** Whether the server has removed the user, who then can't return to this stay, not even manually. */
  readonly isRemoval: boolean;
  /** Whether unsent private messages fail. Otherwise, they wait until the user returns. */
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

/** Whether the user has continued the stay in another tab or on another device. */
export function isElsewhere(
  joinState: JoinState,
): joinState is JoinState & { readonly reason: ExclusionReason } {
  return 'reason' in joinState && joinState.reason?.why === 'elsewhere';
}

/** Whether the user has been inside the room during this stay, so that there is a chat to show. */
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

/** Creates the initial state for reconnecting. */
export function cutOff(from: Inside | AtDoor, phase: ReconnectPhase = 'trying'): CutOff {
  return { kind: 'cut off', from, phase, attempts: 0, message: '' };
}

/** The door at which the user is waiting, or was when the connection was lost. */
export function doorOf(joinState: JoinState): AtDoor | undefined {
  if (joinState.kind === 'cut off') return doorOf(joinState.from);
  return joinState.kind === 'at the door' ? joinState : undefined;
}
