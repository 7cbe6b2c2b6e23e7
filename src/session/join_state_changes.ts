import {
  type AtDoor,
  type CutOff,
  cutOff,
  doorOf,
  type ExclusionReason,
  INSIDE,
  type Inside,
  isRemoval,
  type JoinState,
  OUTSIDE,
  STATE_FLAGS,
  wasInside,
} from '../model/join_state';
import { model } from '../model/model';

/** Everything that can change the join state of the user. */
export type JoinEvent =
  /** The user wants to enter, for the first time. */
  | { readonly type: 'entering' }
  /** The user returns after a reload, or after they were kept out. `to` is where they were before the reload. */
  | { readonly type: 'rejoining'; readonly to?: Inside | AtDoor }
  | { readonly type: 'leaving' }
  | { readonly type: 'entry canceled' }
  /** The server has confirmed that the user is in the room or at its door. */
  | { readonly type: 'confirmed'; readonly joinState: Inside | AtDoor }
  /** The user can't enter, was removed, or has continued the stay elsewhere. */
  | { readonly type: 'kept out'; readonly reason: ExclusionReason }
  /** Nobody has opened the door in time. A user who was already inside before knocks again. */
  | { readonly type: 'door expired'; readonly message: string }
  | { readonly type: 'connection lost'; readonly phase: CutOff['phase'] }
  /** The progress of reconnecting. */
  | ({ readonly type: 'reconnecting' } & Pick<CutOff, 'phase' | 'attempts' | 'message'>);

/**
 * The join state after an event. Events that were in transit when the user left or was removed change
 * nothing.
 */
export function nextJoinState(joinState: JoinState, event: JoinEvent): JoinState {
  switch (event.type) {
    case 'entering':
      return { kind: 'entering' };
    case 'rejoining':
      return cutOff(event.to ?? doorOf(joinState) ?? INSIDE, 'returning');
    case 'entry canceled':
      return OUTSIDE;
    default:
      return isFinal(joinState) ? joinState : nextUnlessFinal(joinState, event);
  }
}

const isFinal = (joinState: JoinState) =>
  joinState.kind === 'leaving' || (joinState.kind === 'out' && isRemoval(joinState.reason));

type UserRequest = Extract<JoinEvent['type'], 'entering' | 'rejoining' | 'entry canceled'>;

function nextUnlessFinal(
  joinState: JoinState,
  event: Exclude<JoinEvent, { type: UserRequest }>,
): JoinState {
  const { isStaying, isJoining } = STATE_FLAGS[joinState.kind];
  switch (event.type) {
    case 'leaving':
      return isStaying || isJoining ? { kind: 'leaving' } : joinState;
    case 'confirmed':
      return event.joinState;
    case 'kept out':
      return keptOut(joinState, event.reason);
    case 'door expired':
      return wasInside(joinState)
        ? cutOff(INSIDE)
        : keptOut(joinState, { why: 'refused', message: event.message });
    case 'connection lost':
      return joinState.kind === 'inside' || joinState.kind === 'at the door'
        ? cutOff(joinState, event.phase)
        : joinState;
    case 'reconnecting': {
      const { type: _, ...progress } = event;
      return joinState.kind === 'cut off' ? { ...joinState, ...progress } : joinState;
    }
  }
}

function keptOut(joinState: JoinState, reason: ExclusionReason): JoinState {
  return { kind: wasInside(joinState) || isRemoval(reason) ? 'out' : 'outside', reason };
}

/** The only function that changes the join state. */
export function changeJoinState(event: JoinEvent, room = model.room): void {
  room.joinState = nextJoinState(room.joinState, event);
}
