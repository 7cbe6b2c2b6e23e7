/*
 * Checks typing indicators in both directions: incoming `TYPING` events and messages set or clear
 * what `isTypingInRoom` and `isTypingPrivately` return, and `sendTyping` reports the user's own
 * typing to the server. The room is connected before each test, and its fake clock is advanced by
 * hand to reach exact time limits.
 */
import { beforeEach, expect, test } from 'vitest';
import { addMember, TestRoom } from '../testing';
import { isTypingInRoom, isTypingPrivately, sendTyping } from './typing';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

test('a member is shown as typing until a few seconds after the last typing event', async () => {
  await room.receive('TYPING', { fromNameId: '8' });
  await room.device.clock.advance(2000);
  await room.receive('TYPING', { fromNameId: 8, scope: 'room' });
  // The second event restarts the period: this is 5399 ms after the first event but 3399 ms after
  // the second, and the indicator ends at 3400.
  await room.device.clock.advance(3399);
  expect(isTypingInRoom(8)).toBe(true);
  await room.device.clock.advance(1);
  expect(isTypingInRoom(8)).toBe(false);
});

// The scope is matched in any case, and a private event without a recipient counts as meant for
// the user, whose id is 5.
test.each([
  [{ fromNameId: 8, scope: 'dm', toNameId: 5 }, true],
  [{ fromNameId: 8, scope: 'DM' }, true],
  [{ fromNameId: 8, scope: 'dm', toNameId: 9 }, false],
])(
  'shows the typing indicator of a private chat only to its recipient: %j is read as %j',
  async (event, expected) => {
    await room.receive('TYPING', event);
    expect(isTypingPrivately(8)).toBe(expected);
    expect(isTypingInRoom(8)).toBe(false);
  },
);

test('a member whose message arrives is no longer shown as typing', async () => {
  addMember(8, 'Sara');
  const from = { nameId: 8, nickname: 'Sara' };
  await room.receive('TYPING', { fromNameId: 8 });
  await room.receive('TYPING', { fromNameId: 8, scope: 'dm' });
  await room.receive('CHAT_MSG', { id: 1, from, text: 'Hello' });
  expect([isTypingInRoom(8), isTypingPrivately(8)]).toEqual([false, true]);
  await room.receive('DM_MSG', { id: 2, from, to: { nameId: 5 }, text: 'Hello' });
  expect(isTypingPrivately(8)).toBe(false);
});

test('typing is reported at intervals, separately for the room and for each peer', async () => {
  addMember(8, 'Sara');
  const sara = { peerNameId: 8, peerNickname: 'Sara', avatarIcon: '0' };
  // The calls happen at 0, 500 and 1300 ms. The second round falls within the interval and sends
  // nothing. Id 9 was never added as a member, and no report for it is expected.
  for (const milliseconds of [500, 800, 0]) {
    sendTyping();
    sendTyping(sara);
    sendTyping({ ...sara, peerNameId: 9 });
    await room.device.clock.advance(milliseconds);
  }
  const [toRoom, toSara] = [
    { scope: 'room', roomNo: '7' },
    { scope: 'dm', toNameId: 8 },
  ];
  expect(room.server.dataOf('TYPING')).toEqual([toRoom, toSara, toRoom, toSara]);
});
