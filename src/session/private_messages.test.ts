/*
 * Checks private messages from the server's event to the conversation line, the notification and
 * the acknowledgement, and back out when sending. Each test starts with a new connected room and
 * an open screen, then feeds in events and compares what the screen, the device and the server
 * got. Calling room.connect() again within a test stands for a reconnection.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { newLineKey, type PrivateLine } from '../model/lines';
import { model } from '../model/model';
import { privateMessageOperations } from './private_messages';
import { addMember, TestRoom, TestScreen } from './testing';

const SARA = { nameId: 8, nickname: 'Sara' };
const SELF = { nameId: 5, nickname: 'Nour' };
const FROM_SARA = { id: 70, from: SARA, to: SELF, text: 'Hi <b>you</b>' };

let room: TestRoom;
let screen: TestScreen;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
  screen = new TestScreen();
});

afterEach(() => screen.close());

/**
 * Joins the id lists of the requests in order: [70] followed by [70, 71] reads as [70, 70, 71].
 */
const acknowledged = () => room.server.dataOf('DM_ACK').flatMap((data) => data?.ids);
const notified = () =>
  room.device.notifications.shown.map(({ title, body }) => `${title}: ${body}`);

test('a message reaches its conversation, the user and, as received, the server', async () => {
  addMember(8, 'Sara', { USicon: '12', UsColorTp: '3' });
  await room.receive('DM_MSG', FROM_SARA);
  expect(screen.privateLines).toMatchObject([
    { peerNickname: 'Sara', senderName: 'Sara', icon: '12', colorType: '3', preview: 'Hi you' },
  ]);
  expect(notified()).toEqual(['Sara: Hi you']);
  expect(acknowledged()).toEqual([70]);
});

// Message 70 is known by its id, so it adds no line and no notification. It is acknowledged again
// all the same, since the server goes on offering it until an acknowledgement arrives.
test('offered again over a new connection, it makes no second line', async () => {
  await room.receive('DM_MSG', FROM_SARA);
  await room.connect();
  await room.receive('DM_PULL_OK', { messages: [FROM_SARA, { ...FROM_SARA, id: 71 }] });
  expect(screen.privateLines.map(({ tag }) => tag)).toEqual(['dm:70', 'dm:71']);
  expect(notified()).toHaveLength(2);
  expect(acknowledged()).toEqual([70, 70, 71]);
});

// Without a screen the message is announced but not acknowledged, so the server offers it again.
// The second pull then adds the line and acknowledges it, while the remembered id keeps the phone
// from ringing twice.
test('what comes before the screen opens waits for it, and rings once', async () => {
  screen.close();
  room.server.answers.DM_PULL = () => ['DM_PULL_OK', { messages: [FROM_SARA] }];
  await privateMessageOperations.pullPrivateMessages();
  await room.device.clock.advance(0);
  expect(acknowledged()).toEqual([]);
  screen = new TestScreen();
  void privateMessageOperations.pullPrivateMessages();
  await room.device.clock.advance(100);
  expect(screen.privateLines).toHaveLength(1);
  expect(acknowledged()).toEqual([70]);
  expect(notified()).toHaveLength(1);
});

test('the echo of an own message finds its line, also after a reconnection', async () => {
  // The line written here has no server id yet, hence 0; the echo must fill in 80 rather than add
  // a line.
  screen.written.set('dm-5-1', 0);
  await room.connect();
  const echo = { id: 80, from: SELF, to: SARA, text: 'Hi', clientMsgId: 'dm-5-1' };
  await room.receive('DM_MSG', echo);
  expect(screen.written.get('dm-5-1')).toBe(80);
  expect(screen.privateLines).toEqual([]);

  // The id has to be new: 80 would be dropped as repeated before its client id was looked at. No
  // line here has this client id, so one is added.
  await room.receive('DM_MSG', { ...echo, id: 81, clientMsgId: 'of another device' });
  expect(screen.privateLines).toMatchObject([{ peerNickname: 'Sara', senderName: 'Nour' }]);
  expect([...notified(), ...acknowledged()]).toEqual([]);
});

test('somebody of the same name can write to the user', async () => {
  // Id 9 differs from the user's 5, which settles that the message is not their own; nicknames are
  // compared only when the sender's id is missing.
  await room.receive('DM_MSG', { ...FROM_SARA, from: { nameId: 9, nickname: 'nour' } });
  expect(screen.privateLines).toMatchObject([{ peerNickname: 'nour', senderName: 'nour' }]);
});

test('in the open conversation a message is read at once and rings only in the background', async () => {
  addMember(8, 'Sara');
  model.room.PrvOpenName = 'sara';
  // The ids reported as read are collected from the rows of the open conversation, not from the
  // arriving message, so the row must be there first.
  model.room.openConversation.append(privateLine('dm:70', 'Hi'));
  await room.receive('DM_MSG', FROM_SARA);
  expect(room.server.dataOf('DM_CONTROL')).toEqual([
    { action: 'read', peerNameId: 8, roomNo: '7', ids: [70] },
  ]);
  expect(notified()).toEqual([]);
  model.AppForeground = false;
  // Id 70 would stay silent even in the background: it was remembered as announced before the
  // check for an open conversation.
  await room.receive('DM_MSG', { ...FROM_SARA, id: 71 });
  expect(notified()).toHaveLength(1);
});

// The id must match as a whole, so 1 leaves dm:12 alone. Id 3 matches no line, and then text and
// sender decide, but only for the line without an id: "Hi" from SARA removes it despite the markup
// and the capitals, while Ali's name removes nothing.
test.each([
  [{ dmId: 1 }, ['dm:12', '']],
  [{ dmId: 3, messageHtml: 'Hi', senderNick: 'SARA' }, ['dm:1', 'dm:12']],
  [{ dmId: 3, messageHtml: 'Hi', senderNick: 'Ali' }, ['dm:1', 'dm:12', '']],
])('taking back %j leaves %j', async (deletion, left) => {
  for (const tag of ['dm:1', 'dm:12', '']) {
    model.room.privateLines.append(privateLine(tag, '<b>Hi</b>'));
  }
  await room.receive('CHAT_CONTROL_EVENT', { action: 'delete_private', ...deletion });
  expect(model.room.privateLines.rows.map(({ Pri_Tag }) => Pri_Tag)).toEqual(left);
});

test('a message that was not sent says why', async () => {
  const message = { text: 'Hi', roomNo: '7', clientMsgId: 'dm-5-2' };
  room.server.answers.DM_SEND = () => ['ERR', { code: 'PRIVATE_REFUSED', message: 'No messages' }];
  expect(await privateMessageOperations.sendPrivateMessage({ ...message, toNameId: 8 })).toEqual({
    status: 'refused',
    reason: 'No messages',
  });
  // The server would still answer "No messages"; the other reason shows that id 0 is refused
  // before a request is made.
  expect(await privateMessageOperations.sendPrivateMessage({ ...message, toNameId: 0 })).toEqual({
    status: 'refused',
    reason: 'This user is no longer available',
  });
});

function privateLine(Pri_Tag: string, Pri_Msg: string): PrivateLine {
  // The sender is Sara in every line, which the cases for taking back rely on. The cast hides the
  // fields left out here, so code that reads more of them gets undefined.
  const line = { key: newLineKey(), Pri_id: '2000', Pri_Name: 'Sara', Pri_Msg, Pri_Tag };
  return line as PrivateLine;
}
