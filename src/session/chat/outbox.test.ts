/*
 * Sends private messages to a simulated server and compares two things: the client ids that the
 * server received, and the delivery states stored in the lines. Each test starts connected, and
 * replaces the server's answer to DM_SEND to cause silence, errors or success. Time passes only
 * when a test advances the clock, which triggers timeouts and retries. After a reconnection, the
 * tests call sendWaitingMessages themselves.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import type { PrivateMessage } from '../../model/lines';
import { model } from '../../model/model';
import { announceToScreenReader } from '../../ui/screen_reader';
import { persistedStay } from '../persistence/persisted_stay';
import { openRoomScreen } from '../room_screen';
import { TestRoom } from '../testing';
import { conversations } from './conversations';
import { resendMessage, sendPrivateMessage, sendWaitingMessages } from './outbox';
import { removePrivateLines } from './private_lines';
import { addPrivateMessage, peer } from './testing';

// Vitest moves this call above the imports, so the code under test also gets the mocked module,
// and its announcements can be counted.
vi.mock('../../ui/screen_reader');

let room: TestRoom;

beforeEach(async () => {
  // Forgets the calls made in earlier tests, which would otherwise count in the check for exactly
  // one announcement.
  vi.clearAllMocks();
  room = new TestRoom();
  await room.connect();
  // The server doesn't reply to one of the messages, but to all others.
  room.server.answers.DM_SEND = ({ data }) =>
    data?.text === 'lost' ? null : ['DM_SEND_OK', { id: 9 }];
});

/**
 * The line has to exist before the message is sent, because status updates find it by its client
 * id. The text doubles as that id, so the messages of a test need different texts. The receiver is
 * known only from the line, as sendPrivateMessage isn't given one.
 */
function send(text: string, to = peer('Sara', 8)): void {
  addPrivateMessage(to, { clientId: text, delivery: { state: 'waiting' } });
  sendPrivateMessage({ roomNo: '7', text, clientMsgId: text });
}

/**
 * Has one entry for each attempt, so a retried message appears several times.
 */
const sent = () => room.server.dataOf('DM_SEND').map((data) => data?.clientMsgId);
const states = () =>
  model.room.privateLines.rows.map((line) => (line as PrivateMessage).delivery?.state);

test('a message that never gets a reply does not block later messages', async () => {
  send('lost');
  send('next');
  await room.device.clock.advance(60_000);
  // The first message blocks the queue for three attempts. Then it is given up, and the next one
  // gets its turn.
  expect(sent()).toEqual(['lost', 'lost', 'lost', 'next']);
  expect(states()).toEqual(['unanswered', 'sent']);

  // The id 9 already belongs to "next", so the resent message gets a different one.
  room.server.answers.DM_SEND = () => ['DM_SEND_OK', { id: 10 }];
  resendMessage('lost');
  resendMessage('lost');
  await room.device.clock.advance(0);
  // Skips the four attempts checked above. Although resendMessage was called twice, there is only
  // one new attempt.
  expect(sent().slice(4)).toEqual(['lost']);
  expect(states()).toEqual(['sent', 'sent']);
});

test('a conversation that is not open is marked as unread when the app gives up on a message in it', async () => {
  // Leaves out the first row, so that the result covers Sara's and Omar's conversations, in this
  // order.
  const isMarked = () => model.room.conversations.rows.map(({ isUnread }) => isUnread).slice(1);
  await room.beginStay();
  room.server.answers.DM_SEND = () => null;
  send('one');
  // Omar's conversation stays open, so giving up on "two" happens in view of the user, and is
  // neither marked nor announced.
  conversations.open(peer('Omar', 9));
  send('two', peer('Omar', 9));
  // Messages are given up one after the other, so two of them need more time than one.
  await room.device.clock.advance(120_000);
  expect(isMarked()).toEqual([true, false]);
  expect(announceToScreenReader).toHaveBeenCalledExactlyOnceWith(
    `Sara\n${en.message_perhaps_not_sent}`,
  );
  conversations.open(peer('Sara', 8));
  conversations.markAsRead(model.room.openConversation!);
  expect(isMarked()).toEqual([false, false]);
});

test('a message counts as sent if the server echoes it, even without a reply', async () => {
  const closeScreen = openRoomScreen();
  send('lost');
  send('next');
  const from = { nameId: 5, nickname: 'Nour' };
  const to = { nameId: 8, nickname: 'Sara' };
  // The echo carries the client id, by which the line is found. It gets the id 8 and the state
  // "sent", and the queue moves on without the clock being advanced.
  await room.receive('DM_MSG', { id: 8, from, to, text: 'lost', clientMsgId: 'lost' });
  expect(sent()).toEqual(['lost', 'next']);
  expect(states()).toEqual(['sent', 'sent']);
  closeScreen();
});

test('the app does not give up on a message because of lost connections', async () => {
  send('lost');
  // Five interrupted attempts are more than the three after which a message without a reply is
  // given up, so the test would fail if lost connections counted.
  for (let lost = 0; lost < 5; lost++) {
    await room.device.clock.advance(1000);
    room.server.connection.fail();
    await room.connect();
    sendWaitingMessages();
  }
  // Now pings get no answer either, so the silence concerns the whole connection and not this
  // message, which ends as "waiting" instead of "unanswered".
  room.server.answers.PING = () => null;
  await room.device.clock.advance(60_000);
  expect(states()).toEqual(['waiting']);
});

test('a waiting message fails when the user is removed from the room', async () => {
  room.disconnect();
  send('first');
  await room.connect();
  // Connecting alone doesn't send the message. That takes a call of sendWaitingMessages.
  expect(states()).toEqual(['waiting']);
  await room.receive('ROOM_LEAVE', { reason: 'kicked' });
  // The state is "failed" and not "unanswered", since the message never left the app.
  expect(states()).toEqual(['failed']);
});

test('after the page was killed, waiting messages are sent once, and failed ones only if the user resends them', async () => {
  await room.beginStay();
  send('lost');
  await room.device.clock.advance(60_000);
  room.disconnect();
  send('first');
  send('second');
  await room.device.clock.advance(300);
  room.endPage();
  await room.startPage();
  expect(states()).toEqual(['unanswered', 'waiting', 'waiting']);
  await room.connect();
  sendWaitingMessages();
  await room.device.clock.advance(1000);
  // Skips the three attempts for "lost" made before the page ended. The restored messages go out
  // in their old order, once each.
  expect(sent().slice(3)).toEqual(['first', 'second']);
  expect(states()).toEqual(['unanswered', 'sent', 'sent']);

  // The answer set up for all tests ignores "lost", so it has to be replaced before the message is
  // resent.
  room.server.answers.DM_SEND = () => ['DM_SEND_OK', { id: 10 }];
  resendMessage('lost');
  await room.device.clock.advance(0);
  expect(sent().slice(5)).toEqual(['lost']);
  expect(states()).toEqual(['sent', 'sent', 'sent']);
});

test('messages are not resent automatically if another page had taken them over', async () => {
  room.disconnect();
  await room.beginStay();
  send('waiting');
  await room.device.clock.advance(300);
  // From here on, another page owns the stay, and could send the waiting message itself.
  room.device.instanceLocks.loseAll({ byForce: true });
  // In the other page, the user leaves the room.
  room.device.storage.encryptedArea('stays').content.clear();
  // Releases the locks, so that this page can take the stay back.
  room.device.instanceLocks.heldElsewhere.clear();
  await room.device.clock.advance(5000);
  await persistedStay.begin(true);
  await room.connect();
  sendWaitingMessages();
  await room.device.clock.advance(0);
  // This page can't tell whether the other one sent the message. Sending it again might deliver it
  // twice, so it becomes "unanswered", and the user decides.
  expect([sent(), states()]).toEqual([[], ['unanswered']]);
});

const NOUR = { nameId: 5, nickname: 'Nour' };
/**
 * Guests are told apart by small numbers: guest('Mona', 1) has the id 1_900_000_001.
 */
const guest = (nickname: string, number: number) => ({ nameId: 1_900_000_000 + number, nickname });
/**
 * Sends a complete member list, so anybody left out counts as absent. The user is added to each
 * list.
 */
const inRoom = (...members: object[]) =>
  room.receive('PRESENCE_STATE', { members: [NOUR, ...members] });
const receivers = () => room.server.dataOf('DM_SEND').map((data) => data?.toNameId);

test('after a server restart, unsent messages to a guest go to somebody with that name only if the user resends them', async () => {
  await inRoom(guest('Mona', 1), guest('Sami', 2));
  const mona = peer('Mona', guest('Mona', 1).nameId);
  for (const [place, text] of ['heard', 'unheard'].entries()) {
    // "heard" gets the id 10 and "unheard" 11, so the event below can confirm just the first.
    room.server.answers.DM_SEND = () => ['DM_SEND_OK', { id: 10 + place }];
    send(text, mona);
    // The reply has to arrive within the loop, before the next round replaces the answer.
    await room.device.clock.advance(0);
  }
  await room.receive('DM_CONTROL_EVENT', { action: 'delivered', ids: [10] });
  room.disconnect();
  send('secret', mona);
  await room.connect();
  sendWaitingMessages();
  await room.device.clock.advance(0);
  expect(sent()).toEqual(['heard', 'unheard']);
  // The member list hasn't arrived yet, so nobody counts as absent.
  expect(states().at(-1)).toBe('sending');
  // The two guests have swapped ids. Sending to Mona's old id would now reach Sami, and sending by
  // name might reach a stranger.
  await inRoom(guest('Mona', 2), guest('Sami', 1));
  await room.device.clock.advance(1000);
  expect(sent()).toEqual(['heard', 'unheard']);
  // She can't be distinguished from somebody else who took her name. A line above the unsent messages says so.
  expect(states()).toEqual(['delivered', undefined, 'unanswered', 'failed']);
  resendMessage('secret');
  await room.device.clock.advance(0);
  // Resending is the user's consent to write to whoever has the name now, so the message goes to
  // Mona's new id.
  expect(receivers().at(-1)).toBe(1_900_000_002);
  // The server has accepted the message for her old id, and would ignore it as a duplicate if it
  // had the same client id.
  resendMessage('unheard');
  await room.device.clock.advance(0);
  expect(room.server.dataOf('DM_SEND').at(-1)).toMatchObject({
    text: 'unheard',
    toNameId: 1_900_000_002,
    clientMsgId: expect.not.stringMatching('unheard'),
  });
  // The undefined state belongs to the line about the guest's return, which has no delivery field.
  // It stands directly after "heard", the last line that was neither unsent nor given up.
  expect(states()).toEqual(['delivered', undefined, 'sent', 'sent']);
});

test('a message that the user deletes before the member list arrives is not sent', async () => {
  const closeScreen = openRoomScreen();
  await inRoom(guest('Mona', 1));
  room.disconnect();
  send('first', peer('Mona', guest('Mona', 1).nameId));
  await room.connect();
  sendWaitingMessages();
  await room.device.clock.advance(0);
  // The state is already "sending", although nothing has reached the server: the message is held
  // back until the member list shows where the guest is.
  expect(states().at(-1)).toBe('sending');
  // The line's body is "Hi" and not "first", because send passes its text only to
  // sendPrivateMessage.
  removePrivateLines(({ body }) => body === 'Hi');
  await inRoom(guest('Mona', 1));
  await room.device.clock.advance(10_000);
  expect(sent()).toEqual([]);
  closeScreen();
});

test('a message to an absent guest waits for them, but does not go to somebody else with their name', async () => {
  // This member has the guest's name but the id 9, so a search by name alone would find the wrong
  // person.
  await inRoom({ ...guest('Cy', 1), nameId: 9 });
  const cy = peer('Cy', guest('Cy', 1).nameId);
  send('one', cy);
  await room.device.clock.advance(20_000);
  // After 20 seconds the message is "held": not sent to the namesake, but not given up either.
  expect([sent(), states()]).toEqual([[], ['held']]);
  // The guest was missing in the list for a while, but never left.
  await inRoom(guest('cy', 1));
  // The id is the same and the name differs only in case, so this is the awaited guest, and the
  // message goes out at the next retry.
  await room.device.clock.advance(15_000);
  expect(receivers()).toEqual([1_900_000_001]);

  await inRoom();
  send('two', cy);
  await room.device.clock.advance(120_000);
  expect(states().at(-1)).toBe('failed');
  await inRoom(guest('Cy', 4));
  await room.device.clock.advance(60_000);
  // Once the message has failed, the arrival of another Cy doesn't revive it. Only resendMessage
  // sends it to the new id.
  expect(sent()).toEqual(['one']);
  resendMessage('two');
  await room.device.clock.advance(0);
  expect(receivers().at(-1)).toBe(1_900_000_004);
});

test("new messages go to a guest's current id, even if an older message with the previous id arrives late", async () => {
  const closeScreen = openRoomScreen();
  await inRoom(guest('Cy', 2));
  await room.receive('DM_MSG', { id: 71, from: guest('Cy', 2), to: NOUR, text: 'Back' });
  await room.receive('DM_PULL_OK', {
    messages: [{ id: 70, from: guest('Cy', 1), to: NOUR, text: 'Hi' }],
  });
  // No id is given here, so the one stored for the conversation decides. The late message 70 must
  // not have set it back from 1_900_000_002 to 1_900_000_001.
  send('one', peer('Cy'));
  await room.device.clock.advance(0);
  expect(receivers()).toEqual([1_900_000_002]);
  expect(states().at(-1)).toBe('sent');
  closeScreen();
});

test.each([
  ['USER_NOT_FOUND', ['sent', 'sent'], ['first', 'first', 'first', 'second']],
  ['SERVER_BUSY', ['sent', 'sent'], ['first', 'first', 'first', 'second']],
  ['SERVER_ERROR', ['sent', 'sent'], ['first', 'first', 'first', 'second']],
  ['PRIVATE_REFUSED', ['failed', 'sent'], ['first', 'second']],
  ['ROOM_WRITE_LOCKED_BY_OWNER', ['failed', 'sent'], ['first', 'second']],
])(
  'a message is retried only after a temporary error: after %s the two messages are %j',
  async (code, becomes, tries) => {
    // A permanent error needs one refusal to fail the first message. A temporary one is given
    // twice, so that the third attempt succeeds.
    let refusals = becomes[0] === 'failed' ? 1 : 2;
    room.server.answers.DM_SEND = () => {
      refusals -= 1;
      // Starting from 2, the counter is 1 and 0 for the two refusals and -1 for the first success.
      // Starting from 1, only the first request is refused.
      return refusals >= 0 ? ['ERR', { code, message: 'No' }] : ['DM_SEND_OK', { id: 9 }];
    };
    send('first');
    send('second');
    await room.device.clock.advance(5000);
    expect([states(), sent()]).toEqual([becomes, tries]);
    // A failed message is sent now. One that was already sent keeps its state.
    resendMessage('first');
    await room.device.clock.advance(0);
    expect(states()).toEqual(['sent', 'sent']);
  },
);

test('a message rejected with an unknown code is retried once, and does not block later ones', async () => {
  const reason = 'She takes letters from friends only';
  room.server.answers.DM_SEND = ({ data }) =>
    data?.text === 'first' ? ['ERR', { code: 'E_17', message: reason }] : ['DM_SEND_OK', { id: 9 }];
  send('first');
  send('second');
  await room.device.clock.advance(1000);
  expect(sent()).toEqual(['first', 'first', 'second']);
  // The app has no text of its own for this code, so the line shows the server's message as the
  // reason.
  expect(model.room.privateLines.rows).toMatchObject([
    { delivery: { state: 'failed', reason } },
    { delivery: { state: 'sent' } },
  ]);
});

test.each([
  ['SESSION_EXPIRED', en.room_servers_awaited],
  ['SERVER_BUSY', en.refused_server_busy],
  ['RATE_LIMITED', en.message_too_fast],
])('a message that is retried after the error %s shows why it is waiting', async (code, reason) => {
  room.server.answers.DM_SEND = () => ['ERR', { code }];
  send('one');
  await room.device.clock.advance(0);
  // Without further time passing, the message is between two attempts: "held", with a reason that
  // explains the delay.
  expect(model.room.privateLines.rows).toMatchObject([{ delivery: { state: 'held', reason } }]);
});

test('the user is told to write more slowly only after the app has stopped retrying', async () => {
  room.server.answers.DM_SEND = () => ['ERR', { code: 'RATE_LIMIT' }];
  send('one');
  await room.device.clock.advance(120_000);
  // This reason comes with the final state "failed". While a message is still being retried, the
  // user sees message_too_fast instead.
  const delivery = { state: 'failed', reason: en.refused_too_fast };
  expect(model.room.privateLines.rows).toMatchObject([{ delivery }]);
});
