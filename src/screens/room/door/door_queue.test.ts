/*
 * Feeds gate events to a DoorQueue and checks who waits, which ranks may decide, and what a
 * decision does to the queue. Each test starts with rank 2 and two waiting requests, Omar's with a
 * name id and Sara's without one.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../../../model/model';
import { TestRoom } from '../../../session/testing';
import type { Data } from '../../../text/lenient';
import { DoorQueue } from './door_queue';

let room: TestRoom;
let queue: DoorQueue;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
  model.room.MyRank = '2';
  queue = new DoorQueue();
  queue.applyV2GateEvent({ requestId: 'a', requester: { nickname: 'Omar', nameId: 8 } });
  queue.applyV2GateEvent({ requestId: 'b', nickname: 'Sara', hdd: 'key' });
});

const waiting = () => queue.doorRequests.map((entry) => `${entry.requestId} ${entry.nickname}`);

// A new try by the same person takes over the old place, even if the nickname differs in case or
// outer spaces. Events for another room, without a person or with an unknown status change
// nothing.
test.each<[string, Data, readonly string[]]>([
  ['the same request', { requestId: 'a', nickname: 'Omar' }, ['a Omar', 'b Sara']],
  ['a new try', { requestId: 'c', nickname: ' omar' }, ['c omar', 'b Sara']],
  ['another person', { requestId: 'c', nickname: 'Lina' }, ['a Omar', 'b Sara', 'c Lina']],
  ['another room', { roomNo: '8', requestId: 'c', nickname: 'Lina' }, ['a Omar', 'b Sara']],
  ['nobody', { requestId: 'c' }, ['a Omar', 'b Sara']],
  ['an end by request', { requestId: 'a', status: ' Accepted ' }, ['b Sara']],
  ['an end by name id', { nameId: 8, status: 'cancelled' }, ['b Sara']],
  ['an end by nickname', { nickname: 'SARA', status: 'expired' }, ['a Omar']],
  ['an unknown status', { requestId: 'a', status: 'approved' }, ['a Omar', 'b Sara']],
])('%s changes who waits', (_which, event, expected) => {
  queue.applyV2GateEvent(event);
  expect(waiting()).toEqual(expected);
});

// Ranks arrive as text but must be compared as numbers: as text, "10" would sort before "2" and be
// turned away.
test.each([
  ['', false],
  ['1', false],
  ['2', true],
  ['10', true],
  ['11', false],
])('rank %j may open the door: %j', (rank, may) => {
  model.room.MyRank = rank;
  expect(queue.canModerateDoorRequests()).toBe(may);
});

test('who was let in leaves the queue; who was not stays', async () => {
  const [omar, sara] = queue.doorRequests;
  room.server.answers.ROOM_GATE_DECIDE = ({ data }) =>
    data?.requestId === 'a' ? ['ROOM_GATE_DECIDE_OK'] : ['ERR', { code: 'EXPIRED' }];
  // Both decisions start before the clock moves, so they are under way together. The error leaves
  // Sara's entry in place.
  const decisions = [queue.sendDoorDecision(omar!, true), queue.sendDoorDecision(sara!, false)];
  await room.device.clock.advance(0);
  await Promise.all(decisions);
  expect(waiting()).toEqual(['b Sara']);
  expect(room.server.dataOf('ROOM_GATE_DECIDE').map((data) => data?.action)).toEqual([
    'accept',
    'reject',
  ]);
});
