/*
 * Answers four door requests at once and checks which remain in the model's list. A request goes
 * when the server accepts the decision or its error says that the request is over; other errors
 * leave it open for another attempt.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../../../model/model';
import { TestRoom } from '../../../session/testing';
import { sendDoorDecision } from './door_decision';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

test('removes door requests that were answered or have expired, but keeps those that could not be answered', async () => {
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'a', nickname: 'Omar' });
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'b', nickname: 'Sara' });
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'c', nickname: 'Lina' });
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'd', nickname: 'Huda' });
  // Request "a" has no code and succeeds. "REQUEST_EXPIRED" and "USER_NOT_FOUND" match the pattern
  // for closed requests, but "SERVER_BUSY" doesn't, so only Sara stays.
  const codes: Record<string, string> = {
    b: 'SERVER_BUSY',
    c: 'REQUEST_EXPIRED',
    d: 'USER_NOT_FOUND',
  };
  room.server.answers.ROOM_GATE_DECIDE = ({ data }) => {
    const code = codes[String(data?.requestId)];
    return code ? ['ERR', { code }] : ['ROOM_GATE_DECIDE_OK'];
  };
  const decisions = model.room.doorRequests.map((entry) => sendDoorDecision(entry, true));
  await room.device.clock.advance(0);
  await Promise.all(decisions);
  expect(model.room.doorRequests.map((entry) => entry.nickname)).toEqual(['Sara']);
});
