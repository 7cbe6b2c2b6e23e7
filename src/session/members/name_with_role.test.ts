/*
 * Checks that a person gets the same role label in different kinds of notification, so that a
 * guest with a look-alike name is not taken for a member. Before each test, the app is put in the
 * background and three people are added to the member list. The tests then feed server messages
 * into the room and compare the notification titles, without the invisible isolate marks.
 */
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
  // A tier without a rank gives no label: the rank counts as 0 and the id is registered, so the
  // title is just "Sara".
  addMember(7, 'Sara', { tier: 1 });
  addMember(GUEST_ID, 'DaIia');
});

const titles = () => room.device.notifications.shown.map(({ title }) => stripIsolateMarks(title));

test.each([
  ['a guest with a similar name', { nameId: GUEST_ID, nickname: 'DaIia' }, 'Guest • DaIia'],
  ['Dalia', { nameId: 6, nickname: 'Dalia' }, 'Master • Dalia'],
  ['a registered member without a rank', { nameId: 7, nickname: 'Sara' }, 'Sara'],
  [
    'a guest with a rank elsewhere and a mark that most phones do not draw',
    { nameId: GUEST_ID + 1, nickname: 'سلطا\u0308ن', type: 10 },
    'Guest • سلطان',
  ],
])('all notifications name a person in the same way: %s', async (_, from, name) => {
  await room.receive('DM_MSG', { id: 1, from, to: NOUR, text: 'Hi' });
  await room.receive('CHAT_MSG', { id: 1, from, text: 'Hi Nour' });
  await room.receive('CALL_RING', { callId: name, from, media: 'audio' });
  await room.receive('CALL_EVENT', { callId: name, type: 'cancelled' });
  // One of the notifications is for the missed call.
  expect(titles()).toEqual([name, name, name, name]);
  // The conversation shows the rank, too.
  const { conversations, members } = model.room;
  // The last guest sends `type: 10` but is not in the member list, so the row must have rank 0.
  expect(conversations.rows.at(-1)?.rank).toBe(members.find(from.nameId)?.rank ?? 0);
});

test('a member is not mistaken for a guest if the server leaves out their id', async () => {
  await room.receive('CHAT_MSG', { id: 1, from: { nickname: 'Dalia' }, text: 'Hi Nour' });
  expect(titles()).toEqual(['Master • Dalia']);
});

// Unlike in the chat, the same name without an id must not borrow Dalia's rank here.
test('a guest at the door is not mistaken for a member if the server leaves out their id', async () => {
  const requester = { nickname: 'dalia' };
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'd1', status: 'pending', requester });
  const [visitor] = model.room.doorRequests;
  expect(stripIsolateMarks(nameWithRole(visitor!))).toBe('Guest • dalia');
});
