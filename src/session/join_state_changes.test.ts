import { expect, test } from 'vitest';
import {
  type AtDoor,
  cutOff,
  INSIDE,
  type JoinState,
  OUTSIDE,
  type Reason,
} from '../model/join_state';
import { type JoinEvent, nextJoinState } from './join_state_changes';

const KICKED: Reason = { why: 'kicked' };
const ELSEWHERE: Reason = { why: 'elsewhere' };
const DOOR: AtDoor = { kind: 'at the door', words: 'In a moment', isBack: false };
const LATE: readonly JoinEvent[] = [
  { type: 'confirmed', joinState: INSIDE },
  { type: 'kept out', reason: ELSEWHERE },
  { type: 'connection lost', now: 'trying' },
  { type: 'door expired', words: 'Nobody has opened' },
];

test.each<[string, JoinState]>([
  ['was kicked', { kind: 'out', reason: KICKED }],
  ['is leaving', { kind: 'leaving' }],
])('whoever %s stays so, whatever comes late', (_, joinState) => {
  expect(LATE.reduce(nextJoinState, joinState)).toBe(joinState);
  expect(nextJoinState(joinState, { type: 'rejoining' })).toEqual(cutOff(INSIDE, 'returning'));
});

test.each<[string, JoinState, JoinEvent, JoinState]>([
  [
    'a removal at the door',
    DOOR,
    { type: 'kept out', reason: KICKED },
    { kind: 'out', reason: KICKED },
  ],
  [
    'a lost entry',
    { kind: 'entering' },
    { type: 'connection lost', now: 'trying' },
    { kind: 'entering' },
  ],
  ['a door that nobody opened again', { ...DOOR, isBack: true }, LATE[3]!, cutOff(INSIDE)],
  ['going on at the door', cutOff(DOOR), { type: 'rejoining' }, cutOff(DOOR, 'returning')],
  ['leaving without having been there', OUTSIDE, { type: 'leaving' }, OUTSIDE],
])('%s', (_, joinState, event, wanted) => {
  expect(nextJoinState(joinState, event)).toEqual(wanted);
});
