/** Why somebody isn't in the room, and doesn't come in by themselves. */
export type Reason =
  | {
      /** Nobody lets them in. */
      readonly why: 'refused';
      readonly words: string;
      /** The name that they chose has a password, which was not given. */
      readonly needsNamePassword?: boolean;
    }
  /** Another page, or another device, goes on under the same name. */
  | { readonly why: 'elsewhere' }
  /** The server has taken them out. It may have said more about it. */
  | { readonly why: Removal; readonly words?: string };

export type Removal = 'kicked' | 'banned' | 'removed';

/** At the door, until a moderator decides. */
export interface AtDoor {
  readonly kind: 'at the door';
  /** What the room says there. */
  readonly words: string;
  /** The door may also hold whoever was inside before a cut. */
  readonly isBack: boolean;
}

export interface Inside {
  readonly kind: 'inside';
}

type ReconnectPhase =
  /** By the first attempt after the page was loaded anew, or the user wanted to go on. */
  | 'returning'
  | 'without a network'
  | 'trying'
  /** The next attempt comes by itself. */
  | 'waiting'
  | 'given up';

/** The connection, or the network under it, is gone. */
export interface CutOff {
  readonly kind: 'cut off';
  readonly from: Inside | AtDoor;
  readonly now: ReconnectPhase;
  /** How many attempts this outage has taken. */
  readonly attempts: number;
  /** Why the server lets nobody in for the moment; "" where it has said nothing. */
  readonly words: string;
}

/** Where the user stands with the chosen room. */
export type JoinState =
  /** They have nothing in it; with a reason once an entry has failed. */
  | { readonly kind: 'outside'; readonly reason?: Reason }
  /** For the first time. */
  | { readonly kind: 'entering' }
  | AtDoor
  | Inside
  | CutOff
  /** What the room still says is not heard. */
  | { readonly kind: 'leaving' }
  /** The stay is over. What they have in the room is still on the screen. */
  | { readonly kind: 'out'; readonly reason: Reason };

export const OUTSIDE: JoinState = { kind: 'outside' };
export const INSIDE: Inside = { kind: 'inside' };

/** What holds in each standing. */
interface StateFlags {
  /** Calls and cameras go on, whatever the connection does meanwhile. */
  readonly isStaying: boolean;
  /** They are still to get in, for the first time or again. */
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

/** What holds for each reason. */
interface ReasonFlags {
  /** The server has taken them out, after which nobody comes back: not even by their own wish. */
  readonly isRemoval: boolean;
  /** What they wrote and wasn't sent stays so, until they come back and send it again. */
  readonly isOver: boolean;
}

const REMOVAL_FLAGS: ReasonFlags = { isRemoval: true, isOver: true };
const REASON_FLAGS: Readonly<Record<Reason['why'], ReasonFlags>> = {
  refused: { isRemoval: false, isOver: true },
  elsewhere: { isRemoval: false, isOver: false },
  kicked: REMOVAL_FLAGS,
  banned: REMOVAL_FLAGS,
  removed: REMOVAL_FLAGS,
};

export const isRemoval = ({ why }: Reason): boolean => REASON_FLAGS[why].isRemoval;
export const isOver = ({ why }: Reason): boolean => REASON_FLAGS[why].isOver;

/** Whether another page, or another device, goes on in their place. */
export function isElsewhere(
  joinState: JoinState,
): joinState is JoinState & { readonly reason: Reason } {
  return 'reason' in joinState && joinState.reason?.why === 'elsewhere';
}

/** Whether they have been inside, and have something in the room. */
export function wasInside(joinState: JoinState): boolean {
  switch (joinState.kind) {
    case 'outside':
    case 'entering':
      return false;
    case 'at the door':
      return joinState.isBack;
    case 'cut off':
      return wasInside(joinState.from);
    case 'inside':
    case 'leaving':
    case 'out':
      return true;
  }
}

/** The way back begins. */
export function cutOff(from: Inside | AtDoor, now: ReconnectPhase = 'trying'): CutOff {
  return { kind: 'cut off', from, now, attempts: 0, words: '' };
}

/** The door that holds them, or did before the cut. */
export function doorOf(joinState: JoinState): AtDoor | undefined {
  if (joinState.kind === 'cut off') return doorOf(joinState.from);
  return joinState.kind === 'at the door' ? joinState : undefined;
}
