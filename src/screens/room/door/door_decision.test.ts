import { beforeEach, expect, test } from 'vitest';
import { model } from '../../../model/model';
import { TestRoom } from '../../../session/testing';
import { sendDoorDecision } from './door_decision';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

test('who was let in or no longer waits leaves the list; who was not let in stays', async () => {
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'a', nickname: 'Omar' });
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'b', nickname: 'Sara' });
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'c', nickname: 'Lina' });
  room.server.answers.ROOM_GATE_DECIDE = ({ data }) => {
    if (data?.requestId === 'a') return ['ROOM_GATE_DECIDE_OK'];
    return ['ERR', { code: data?.requestId === 'b' ? 'SERVER_BUSY' : 'REQUEST_EXPIRED' }];
  };
  const decisions = model.room.doorRequests.map((entry) => sendDoorDecision(entry, true));
  await room.device.clock.advance(0);
  await Promise.all(decisions);
  expect(model.room.doorRequests.map((entry) => entry.nickname)).toEqual(['Sara']);
});
