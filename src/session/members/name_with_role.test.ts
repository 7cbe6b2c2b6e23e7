import { beforeEach, expect, test } from 'vitest';
import { INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { stripIsolateMarks } from '../../text/bidi';
import { openRoomScreen } from '../room_screen';
import { addMember, TestRoom } from '../testing';
import { nameWithRole } from './name_with_role';

const NOUR = { nameId: 5, nickname: 'Nour' };
const GUEST_ID = 1_900_000_004;

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  model.room.joinState = INSIDE;
  model.isAppInForeground = false;
  openRoomScreen();
  await room.connect();
  addMember(6, 'Dalia', { rank: 4, tier: 5 });
  addMember(7, 'Sara', { tier: 1 });
  addMember(GUEST_ID, 'DaIia');
});

const titles = () => room.device.notifications.shown.map(({ title }) => stripIsolateMarks(title));

test.each([
  ['the guest who looks like her', { nameId: GUEST_ID, nickname: 'DaIia' }, 'Guest • DaIia'],
  ['Dalia', { nameId: 6, nickname: 'Dalia' }, 'Master • Dalia'],
  ['a registered name without a rank', { nameId: 7, nickname: 'Sara' }, 'Sara'],
  [
    'a guest with a rank in a room of their own, and a mark that most phones leave out',
    { nameId: GUEST_ID + 1, nickname: 'سلطا\u0308ن', type: 10 },
    'Guest • سلطان',
  ],
])('notifications of all kinds say alike who it is: %s', async (_, from, name) => {
  await room.receive('DM_MSG', { id: 1, from, to: NOUR, text: 'Hi' });
  await room.receive('CHAT_MSG', { id: 1, from, text: 'Hi Nour' });
  await room.receive('CALL_RING', { callId: name, from, media: 'audio' });
  await room.receive('CALL_EVENT', { callId: name, type: 'cancelled' });
  // One of them tells of the missed call.
  expect(titles()).toEqual([name, name, name, name]);
  // Beside the conversation stands the rank, too.
  const { conversations, members } = model.room;
  expect(conversations.rows.at(-1)?.rank).toBe(members.find(from.nameId)?.rank ?? 0);
});

test('nobody is taken for a guest because the server leaves out their id', async () => {
  await room.receive('CHAT_MSG', { id: 1, from: { nickname: 'Dalia' }, text: 'Hi Nour' });
  expect(titles()).toEqual(['Master • Dalia']);
});

test('who waits at the door is nobody of those inside, also where the server leaves out their id', async () => {
  const requester = { nickname: 'dalia' };
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'd1', status: 'pending', requester });
  const [visitor] = model.room.doorRequests;
  expect(stripIsolateMarks(nameWithRole(visitor!))).toBe('Guest • dalia');
});
