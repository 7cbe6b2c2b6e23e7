/*
 * Feeds events to the pure function `standingAfter` and compares the standing that comes back, so
 * no room or server is involved and the cases can share the constants below.
 */
import { expect, test } from 'vitest';
import {
  type AtDoor,
  cutOff,
  INSIDE,
  OUTSIDE,
  type Reason,
  type Standing,
} from '../model/standing';
import { type StandingEvent, standingAfter } from './own_standing';

const KICKED: Reason = { why: 'kicked' };
const ELSEWHERE: Reason = { why: 'elsewhere' };
const DOOR: AtDoor = { kind: 'at the door', words: 'In a moment', isBack: false };
/**
 * The table below takes the expired door from here as `LATE[3]`, so a new event belongs at the
 * end.
 */
const LATE: readonly StandingEvent[] = [
  { type: 'placed', place: INSIDE },
  { type: 'kept out', reason: ELSEWHERE },
  { type: 'connection lost', now: 'trying' },
  { type: 'door expired', words: 'Nobody has opened' },
];

test.each<[string, Standing]>([
  ['was kicked', { kind: 'out', reason: KICKED }],
  ['is leaving', { kind: 'leaving' }],
])('whoever %s stays so, whatever comes late', (_, standing) => {
  // `toBe` demands the very same object: a late event may not even copy a final standing.
  expect(LATE.reduce(standingAfter, standing)).toBe(standing);
  expect(standingAfter(standing, { type: 'coming back' })).toEqual(cutOff(INSIDE, 'returning'));
});

// In the door case, `isBack: true` makes the expired door lead to `cutOff(INSIDE)` instead of a
// refusal.
test.each<[string, Standing, StandingEvent, Standing]>([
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
  ['going on at the door', cutOff(DOOR), { type: 'coming back' }, cutOff(DOOR, 'returning')],
  ['leaving without having been there', OUTSIDE, { type: 'leaving' }, OUTSIDE],
])('%s', (_, standing, event, wanted) => {
  expect(standingAfter(standing, event)).toEqual(wanted);
});
