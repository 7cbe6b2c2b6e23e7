/*
 * Checks how private conversations are created, opened, marked as read, trimmed and deleted, and
 * how delivery states reach single messages. Each test starts in a new, connected test room, puts
 * messages in with addPrivateMessage, and acts through the conversations object or the delivery
 * functions. The results are mostly read from the shared room model, and in one test from what the
 * test server has received.
 */
import { beforeEach, expect, test } from 'vitest';
import type { PrivateMessage } from '../../model/lines';
import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { addMember, TestRoom } from '../testing';
import { followPeers } from './conversation_peers';
import { conversations } from './conversations';
import { bindMessageId, isKnownToServer, markDelivered, updateDelivery } from './delivery';
import { addPrivateMessage, peer } from './testing';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.beginStay();
  await room.connect();
  // The settings object is shared by all tests here, and some of them turn this on.
  personalSettings.mutePmBadges = false;
});

/**
 * Ids count up from 2000 in a new room, so the expected texts also show the order of creation.
 */
const list = () => conversations.all.map(({ id, peerNickname }) => `${id} ${peerNickname}`);
const shown = () =>
  model.room.privateLines.rows
    .filter((line) => line.conversationId === model.room.openConversationId)
    .map((line) => line.body);

test.each<[string, Partial<PrivateMessage>, () => void, number]>([
  ['from somebody else marks the conversation as unread', {}, () => {}, 1],
  [
    'from the user does not mark the conversation as unread',
    { delivery: { state: 'sent' } },
    () => {},
    0,
  ],
  [
    'in the open conversation does not mark it as unread',
    {},
    () => conversations.open(peer('sara')),
    0,
  ],
  [
    'does not show the conversation as unread if badges are disabled',
    {},
    () => Object.assign(personalSettings, { mutePmBadges: true }),
    0,
  ],
])('a private message %s', (_which, line, before, unread) => {
  // Has to run before the message arrives, because appendMessage decides on arrival whether the
  // message counts as seen.
  before();
  // The spaces and the capital must not matter: in the row that opens "sara", a second
  // conversation would be counted as unread.
  addPrivateMessage(' Sara ', line);
  expect(conversations.unreadCount()).toBe(unread);
});

test('conversations keep their position and messages while another conversation is open', () => {
  addPrivateMessage('Sara', { body: 'one' });
  addPrivateMessage('Omar', { body: 'two' });
  conversations.open(peer('sara'));
  addPrivateMessage('Omar', { body: 'three' });
  expect(shown()).toEqual(['one']);
  conversations.open(peer('Omar'));
  expect(shown()).toEqual(['two', 'three']);
  // Lina has written nothing, so opening creates her conversation, and its only line is the
  // greeting.
  conversations.open(peer('Lina'));
  expect(shown()).toEqual(['Hello']);
  expect(list()).toEqual(['2000 Sara', '2001 Omar', '2002 Lina']);

  conversations.deleteConversation(conversations.all[0]!);
  expect(model.room.openPeerNickname).toBe('Lina');
  // Deleting the conversation on screen switches to the public chat first, so no peer is open
  // afterwards.
  conversations.deleteConversation(model.room.openConversation!);
  expect(model.room.openPeerNickname).toBe('');
  expect(list()).toEqual(['2001 Omar']);
});

test("a flood of messages from one peer removes only that peer's old messages", () => {
  addPrivateMessage('Sara', { body: 'from Sara' });
  addPrivateMessage('Omar', { delivery: { state: 'waiting' }, body: 'still to go out' });
  addPrivateMessage('Omar', { delivery: { state: 'unanswered' }, body: 'up to the user' });
  // Together these bodies exceed five million characters, which forces old lines out of Omar's
  // conversation.
  for (let i = 1; i <= 50; i++) addPrivateMessage('Omar', { body: `${i} ${'x'.repeat(100_000)}` });
  // Cuts the long bodies down to their number, while 15 characters are just enough for "still to
  // go out".
  const left = model.room.privateLines.rows.map(({ body }) => body.slice(0, 15).split(' x')[0]);
  expect(left.slice(0, 3)).toEqual(['from Sara', 'still to go out', 'up to the user']);
  expect(left.at(-1)).toBe('50');
  // Without any removal there would be 53 lines, so at least six of the numbered ones must be
  // gone.
  expect(left.length).toBeLessThan(48);
});

test('somebody else who takes a known nickname gets a separate conversation', () => {
  const [first, second] = [peer('Sara', 8), peer('Sara', 9)];
  addPrivateMessage(first, { body: 'from the first' });
  conversations.open(first);
  addPrivateMessage(second, { body: 'from the second' });
  expect(shown()).toEqual(['from the first']);
  // The second Sara has another id, so her message is unread although a conversation with the same
  // nickname is open.
  expect(conversations.unreadCount()).toBe(1);
  conversations.open(second);
  expect(shown()).toEqual(['from the second']);
  expect(model.room.openConversation?.peerNameId).toBe(9);
});

test.each([false, true])(
  'a conversation is unread until the user opens it or sees it in the list (badges disabled: %s)',
  (isMuted) => {
    personalSettings.mutePmBadges = isMuted;
    // Reads the flag itself, since unreadCount() leaves out everything while badges are disabled.
    const unread = () => conversations.all.filter(({ isUnread }) => isUnread).length;
    addPrivateMessage('Sara');
    addPrivateMessage('Omar');
    addPrivateMessage('Hana');
    conversations.openInbox();
    expect(unread()).toBe(3);
    conversations.open(peer('Sara'));
    conversations.openPublicChat();
    expect(unread()).toBe(2);
    conversations.openInbox();
    const [, omar] = conversations.all;
    // Only notes the id. The flag is cleared when openPublicChat leaves the list, and Hana, who
    // was not noted, stays unread. It must follow openInbox, which empties the notes.
    conversations.markSeenInList(omar!.id);
    conversations.openPublicChat();
    expect(unread()).toBe(1);
  },
);

test("a conversation shows the peer's current nickname, even if it was opened with another name", () => {
  addMember(8, 'Sara');
  conversations.open(peer('The manager', 8));
  expect(model.room.openPeerNickname).toBe('Sara');
});

test('a private conversation with a member called "All" works like any other', () => {
  conversations.open(peer('All'));
  addPrivateMessage('all');
  expect(model.room.openPeerNickname).toBe('All');
  expect(list()).toEqual(['2000 All']);
  conversations.deleteConversation(model.room.openConversation!);
  // The remaining entry is the one for the public room, which the deletion must not take for the
  // member's.
  expect(model.room.conversations.rows).toHaveLength(1);
});

test('the peer is notified once when the conversation is opened, and once when it is closed', async () => {
  room.server.answers.DM_CONTROL = () => ['DM_CONTROL_OK'];
  conversations.open(peer('Sara', 8));
  // The member list can cover the conversation.
  model.room.isMembersDrawerOpen = true;
  // The conversation is already open, so the peer isn't told again, but the drawer still has to
  // close.
  conversations.open(peer('Sara', 8));
  expect(model.room.isMembersDrawerOpen).toBe(false);
  conversations.openPublicChat();
  conversations.openPublicChat();
  // The notices are sent without being awaited, so they need a chance to reach the server before
  // its data is read.
  await room.device.clock.advance(0);
  const actions = room.server.dataOf('DM_CONTROL').map((data) => data?.action);
  expect(actions).toEqual(['open', 'close']);
});

test('a new delivery status changes only the message that it belongs to', () => {
  addPrivateMessage('Sara', { clientId: 'a', delivery: { state: 'sending' } });
  addPrivateMessage('Sara', { messageId: 17, delivery: { state: 'sent' } });
  addPrivateMessage('Sara', { messageId: 7 });
  const [, other, theirs] = model.room.privateLines.rows;
  expect(bindMessageId('b', 8)).toBe(false);
  // The user's message gets the same id as the one received from Sara, so the updates below must
  // tell own messages from received ones.
  expect(bindMessageId('a', 7)).toBe(true);
  markDelivered([7], 'delivered');
  markDelivered([7], 'read');
  expect(bindMessageId('a', 7)).toBe(true);
  // A failure that is reported late must not replace "read".
  updateDelivery('a', { state: 'failed', reason: 'late' });
  const { rows } = model.room.privateLines;
  expect(rows[0]).toMatchObject({ messageId: 7, delivery: { state: 'read' } });
  // Compares the objects themselves, so even an equal copy of an untouched line would fail.
  expect([rows[1] === other, rows[2] === theirs]).toEqual([true, true]);
});

test('if a restarted server reuses a message id, the id belongs to the newer message', () => {
  for (const clientId of ['old', 'new']) {
    addPrivateMessage('Sara', { clientId, messageId: 7, delivery: { state: 'sent' } });
  }
  markDelivered([7], 'read');
  const own = model.room.privateLines.rows as readonly PrivateMessage[];
  expect(own.map(({ delivery }) => delivery?.state)).toEqual(['sent', 'read']);
  // The older message still holds id 7, but the server now means the newer one by it.
  expect(own.map(isKnownToServer)).toEqual([false, true]);
});

test('a peer who has left keeps the name and avatar that they last had in the room', async () => {
  followPeers();
  addPrivateMessage(peer('Sara', 8));
  const sara = addMember(8, 'Sara', { avatarUrl: 'old.png' });
  model.room.members.change(sara, { nickname: 'Sara Ali', avatarUrl: 'new.png' });
  // The new name and avatar must reach the conversation before the member list is emptied, since
  // followPeers takes them from there.
  await room.device.clock.advance(100);
  model.room.members.clear();
  // Gives followPeers time to react to the empty list, which must not undo the last values.
  await room.device.clock.advance(100);
  expect(conversations.all).toMatchObject([{ peerNickname: 'Sara Ali', avatarUrl: 'new.png' }]);
});
