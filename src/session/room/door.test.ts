import { beforeEach, expect, test } from 'vitest';
import { model } from '../../model/model';
import { TestRoom } from '../testing';
import { answerDoorRequest } from './door';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

const SARA = { requestId: 'r1', requester: { nickname: 'Sara', nameId: 8 } };

test.each([
  ['ROOM_GATE_REQUEST', SARA, 'Sara asks to enter the room • r1'],
  ['ROOM_GATE_REQUEST', { requester: 'Sara' }, 'Somebody asks to enter the room'],
  ['ROOM_GATE_EVENT', { ...SARA, status: 'accepted' }, 'Sara was let in'],
  ['ROOM_GATE_EVENT', { status: 'cancelled' }, 'The entry request has ended'],
  ['ROOM_GATE_EVENT', { ...SARA, status: 'pending' }, ''],
])('%s %j reads %j', async (op, event, line) => {
  await room.receive(op, event);
  expect(room.texts.join()).toBe(line);
});

test.each([{ requester: { nameId: 5 } }, { nickname: 'Nour' }])(
  'who waits outside learns of the own refusal by %j, not of that of others',
  async (own) => {
    await room.receive('ROOM_GATE_WAIT', { approverCount: '0' });
    await room.receive('ROOM_GATE_EVENT', { ...SARA, status: 'rejected' });
    expect(model.room.entry).toBe('waiting');
    await room.receive('ROOM_GATE_EVENT', { ...own, status: 'rejected' });
    expect(model.room.entry).toBe('rejected');
  },
);

test('a decision that the server refuses has failed', async () => {
  room.server.answers.ROOM_GATE_DECIDE = () => ['ERR', { code: 'DOOR_REQUEST_NOT_FOUND' }];
  expect(await answerDoorRequest('r1', true)).toMatchObject({ status: 'refused' });
});

test('the end of a request answers the decision, whoever it is told by', async () => {
  await room.receive('ROOM_GATE_REQUEST', SARA);
  const decision = answerDoorRequest('r1', true);
  await room.receive('ROOM_GATE_EVENT', { requester: { nameId: 8 }, status: 'accepted' });
  expect(await decision).toMatchObject({ status: 'done' });
});
