/*
 * Runs `nextJoinState` as a pure function, one state and one event at a time, and compares the
 * result with the wanted state. The first table covers states that late events must leave alone,
 * the second single transitions from other states.
 */
import { expect, test } from 'vitest';
import {
  type AtDoor,
  cutOff,
  type ExclusionReason,
  INSIDE,
  type JoinState,
  OUTSIDE,
} from '../model/join_state';
import { type JoinEvent, nextJoinState } from './join_state_changes';

const KICKED: ExclusionReason = { why: 'kicked' };
const ELSEWHERE: ExclusionReason = { why: 'elsewhere' };
const DOOR: AtDoor = { kind: 'at the door', message: 'In a moment', isReturning: false };
/**
 * The second table takes `door expired` from here as `LATE[3]`, so the order matters.
 */
const LATE: readonly JoinEvent[] = [
  { type: 'confirmed', joinState: INSIDE },
  { type: 'kept out', reason: ELSEWHERE },
  { type: 'connection lost', phase: 'trying' },
  { type: 'door expired', message: 'Nobody has opened' },
];

test.each<[string, JoinState]>([
  ['was kicked', { kind: 'out', reason: KICKED }],
  ['is leaving', { kind: 'leaving' }],
])('late events do not change the state of a user who %s', (_, joinState) => {
  // `toBe` asks for the very same object: a final state is handed back, not copied.
  expect(LATE.reduce(nextJoinState, joinState)).toBe(joinState);
  // `rejoining` is handled before the check for final states, so it leads out of them too; with no
  // `to` and no door it falls back to `INSIDE`.
  expect(nextJoinState(joinState, { type: 'rejoining' })).toEqual(cutOff(INSIDE, 'returning'));
});

test.each<[string, JoinState, JoinEvent, JoinState]>([
  [
    'a removal at the door ends the stay',
    DOOR,
    { type: 'kept out', reason: KICKED },
    { kind: 'out', reason: KICKED },
  ],
  [
    'losing the connection while entering changes nothing',
    { kind: 'entering' },
    { type: 'connection lost', phase: 'trying' },
    { kind: 'entering' },
  ],
  [
    'a reconnecting user knocks again if nobody has opened the door',
    { ...DOOR, isReturning: true },
    LATE[3]!,
    cutOff(INSIDE),
  ],
  [
    'a user who was waiting at the door returns to the door when rejoining',
    cutOff(DOOR),
    { type: 'rejoining' },
    cutOff(DOOR, 'returning'),
  ],
  ['leaving changes nothing for a user who is outside', OUTSIDE, { type: 'leaving' }, OUTSIDE],
])('%s', (_, joinState, event, wanted) => {
  expect(nextJoinState(joinState, event)).toEqual(wanted);
});
