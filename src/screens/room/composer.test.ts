/*
 * Runs a real Composer against a test room and checks what reaches the server, what stays in the
 * drafts and which rows the private chat shows. Before each test the room is connected and the
 * composer's reaction is started, so that unsent texts can flow from the model back to the field.
 * Replies and timeouts are reached by advancing the device clock. The confirmation dialog and the
 * photo picker are mocked, so a test that needs an answer from them must supply it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PrivateMessage } from '../../model/lines';
import { model } from '../../model/model';
import { reply } from '../../platform/fake/network';
import { deleteChatMessage } from '../../session/chat/chat_control';
import { conversations } from '../../session/chat/conversations';
import { bindMessageId } from '../../session/chat/delivery';
import { sendWaitingMessages } from '../../session/chat/outbox';
import { addPrivateMessage, peer } from '../../session/chat/testing';
import { Scope } from '../../session/scope';
import { TestRoom } from '../../session/testing';
import { personalSettings } from '../../settings/personal_settings';
import { plainTextLine } from '../../text/plain_text';
import { confirm } from '../../ui/confirm';
import { pendingTasks } from '../../ui/pending_tasks';
import { Composer, normalizeOutboundText } from './composer';
import { clearLocalTimeline, closeConversation, removeLocalMessage } from './local_edits';
import { pickPhoto } from './pick_photo';

vi.mock('../../ui/confirm');
vi.mock('./pick_photo');

const sara = peer('Sara', 8);

let room: TestRoom;
let composer: Composer;
let scope: Scope;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
  composer = new Composer();
  scope = new Scope();
  // The room must exist by now, because the reaction runs once immediately and reads model.room.
  composer.startObserving(scope);
});

afterEach(() => scope.end());

/**
 * Advancing the clock by 0 lets the asynchronous part of sending finish, so an answer configured
 * on the server has been handled before the caller checks anything.
 */
async function send(text: string) {
  composer.text = text;
  composer.send();
  await room.device.clock.advance(0);
}

const sent = () => room.server.dataOf('CHAT_SEND').map((data) => data?.text);

// In the first case, the line breaks become \n, trimming removes the outer ones, and the remaining
// run of four shrinks to two. The spaces beside the inner breaks stay.
test.each([
  [' \n hello \r\n\r\n\r\n\r\n there\r ', 'hello \n\n there'],
  ['a\rb', 'a\nb'],
  [' \n ', ''],
])('the typed text %j is normalized to %j', (typed, text) => {
  expect(normalizeOutboundText(typed)).toBe(text);
});

// The composer looks for ", OMAR," in the uppercased text with ", " put before it. "Omar,coming?"
// therefore already counts as a mention, while "SARA OMAR," doesn't, because there the name is
// only the end of a longer one.
test.each([
  ['', 'OMAR,'],
  ['Coming?', 'OMAR, Coming?'],
  [' coming?', 'OMAR, coming?'],
  ['Omar,coming?', 'Omar,coming?'],
  ['SARA, OMAR, coming?', 'SARA, OMAR, coming?'],
  ['SARA OMAR,', 'OMAR, SARA OMAR,'],
])('mentioning Omar changes the text %j to %j', (written, text) => {
  composer.startReplyTo('Sara', 'Hello');
  composer.text = written;
  composer.addMention('OMAR');
  expect(composer).toMatchObject({ text, replyName: 'Sara' });
});

test('truncates a quote without splitting an emoji', async () => {
  room.server.answers.CHAT_SEND = () => ['CHAT_SEND_OK'];
  // The emoji takes 5 UTF-16 units, so the text passes the quote limit of 72 and a plain cut would
  // fall inside the emoji, after its second unit. The whole emoji must go instead.
  composer.startReplyTo('Sara', `${'x'.repeat(70)}👩‍🚀 :)`);
  await send('Yes');
  expect(room.server.dataOf('CHAT_SEND')[0]?.extra).toMatchObject({
    replyTo: { text: `${'x'.repeat(70)}…` },
  });
});

test('sends the text style with every message, but the quote only with the reply', async () => {
  // The color is sent in upper case and without its last two digits.
  personalSettings.textColor = '#c0392bDD';
  room.server.answers.CHAT_SEND = () => ['CHAT_SEND_OK'];
  composer.startReplyTo('Sara', `<b>${'x'.repeat(70)}:12. and so on</b>`);
  await send('Yes');
  await send('And no');
  const [first, second] = room.server.dataOf('CHAT_SEND').map((data) => data?.extra);
  expect(first).toMatchObject({
    style: { color: '#C0392B', size: 18, bold: false, italic: false },
    replyTo: { name: 'Sara', text: `${'x'.repeat(70)} …` },
  });
  // The reply is cleared from the draft as soon as the first message is sent, so the second has
  // nothing to quote.
  expect(second).not.toHaveProperty('replyTo');
  expect(composer.text).toBe('');
});

test('sends the codes of picked smiles unchanged, but breaks up typed text that looks like a smile code', async () => {
  room.server.answers.CHAT_SEND = () => ['CHAT_SEND_OK'];
  composer.text = 'Total:120. at 10:30. hello:7.:8.';
  // Only 7 is recorded as picked. The helper then assigns the same text again, which keeps the
  // record because the text isn't empty. Sending empties the text and the record with it, so the
  // later ":7." is treated as typed.
  composer.rememberPickedSmile(7);
  await send(composer.text);
  await send('Flat:7.');
  expect(sent()).toEqual(['Total:\u200c120. at 10:\u200c30. hello:7.:8.', 'Flat:\u200c7.']);
});

test.each(['', 'Sara'])(
  'a message that is too long is not sent and stays in the field (private peer: "%s")',
  async (name) => {
    if (name) conversations.open(peer(name));
    // One character over the limit of 4000. The length is checked before the field is emptied, so
    // the text survives.
    const text = 'س'.repeat(4001);
    await send(text);
    expect(composer.text).toBe(text);
    expect(model.room.privateLines.rows.filter(({ kind }) => kind === 'message')).toEqual([]);
    expect(sent()).toEqual([]);
  },
);

test("the request to delete a private message contains the user's name exactly as the server writes it", async () => {
  room.server.answers.CHAT_CONTROL = () => ['CHAT_CONTROL_OK', {}];
  // The tags are part of the nickname here, and must still be in the senderNick of the request.
  const members = [{ nameId: 5, nickname: '<b>Nour</b>' }];
  await room.receive('PRESENCE_STATE', { members });
  conversations.open(sara);
  await send('Hi');
  await deleteChatMessage(model.room.privateLines.rows.at(-1) as PrivateMessage);
  expect(room.server.dataOf('CHAT_CONTROL')).toMatchObject([{ senderNick: '<b>Nour</b>' }]);
});

test('keeps a separate draft for each conversation', () => {
  composer.text = 'for all';
  conversations.open(sara);
  expect(composer.text).toBe('');
  composer.text = 'for you alone';
  composer.startReplyTo('Sara', 'a secret');
  conversations.openPublicChat();
  // The reply belongs to the draft just like the text, so the quote from the private conversation
  // must not show up in the public chat.
  expect([composer.text, composer.isReplying]).toEqual(['for all', false]);
  conversations.open(sara);
  expect([composer.text, composer.replyText]).toEqual(['for you alone', 'a secret']);
});

// The second case configures no answer, so only the passing of time can end the wait. In each case
// the failed text goes back to the unsaid list as a new object, which the composer no longer
// regards as pending and so restores with its reply.
test.each([
  ['rejected', () => (room.server.answers.CHAT_SEND = () => ['ERR', { code: 'MUTED' }]), 0],
  ['sent but never confirmed', () => {}, 60_000],
  ['written while offline', () => room.disconnect(), 0],
])(
  'a message that is %s returns to the field and is not sent again',
  async (_how, prepare, wait) => {
    prepare();
    composer.startReplyTo('Sara', 'Coming?');
    await send('Yes');
    await room.device.clock.advance(wait);
    expect(composer.text).toBe('Yes');
    expect(composer.replyName).toBe('Sara');
    // An upper limit rather than an exact count, because a message written offline may not reach
    // the server at all.
    expect(sent().length).toBeLessThanOrEqual(1);
  },
);

const echo = (text: string) =>
  room.receive('CHAT_MSG', { from: { nameId: 5, nickname: 'Nour' }, text });

test('a message that appears in the chat counts as sent, even if the reply to it is lost', async () => {
  await send('Hello');
  await echo('Hello');
  await room.device.clock.advance(60_000);
  expect(composer.text).toBe('');
});

test.each([
  ['not edited', 'Hello', ''],
  ['edited', 'Hello, Sara', 'Hello, Sara'],
])(
  'a message that was returned to the text field disappears there if it was sent after all, unless edited (%s)',
  async (_how, typed, left) => {
    await send('Hello');
    // By now the wait for a reply has ended and the text is back in the field, but the composer
    // still listens for a late echo. When that comes, it empties the public draft only if the
    // draft still equals the sent text.
    await room.device.clock.advance(12_000);
    expect(composer.text).toBe('Hello');
    composer.text = typed;
    await echo('Hello');
    expect(composer.text).toBe(left);
  },
);

test('a message in transit returns to the text field if the page closes before the reply arrives', async () => {
  await room.beginStay();
  await send('Hello');
  await room.device.clock.advance(1000);
  // Stops the first composer's reaction, so that only the new composer can take the text.
  scope.end();
  room.endPage();
  await room.startPage();
  // A new composer has no pending texts of its own. It therefore treats the entry left in the
  // unsaid list as returned, although that is still marked as under way.
  composer = new Composer();
  scope = new Scope();
  composer.startObserving(scope);
  expect([composer.text, model.room.unsaid]).toEqual(['Hello', []]);
});

test('an unsent public message returns only to the field of the public chat, and never replaces another text', async () => {
  room.server.answers.CHAT_SEND = () => ['ERR', { code: 'MUTED' }];
  // Passes the text directly, so the field is free for another text while this one is in transit.
  composer.send('for everybody');
  composer.text = 'already typing';
  conversations.open(sara);
  await room.device.clock.advance(0);
  expect(composer.text).toBe('');
  conversations.openPublicChat();
  expect(composer.text).toBe('already typing');
  // Emptying the field triggers the reaction synchronously, so the next line can already read the
  // returned text.
  composer.text = '';
  expect(composer.text).toBe('for everybody');
});

test('a private message shows why it was not sent, until the server confirms that it was', async () => {
  const line = () => model.room.privateLines.rows.at(-1) as PrivateMessage;
  conversations.open(sara);
  room.server.answers.DM_SEND = () => ['ERR', { code: 'PRIVATE_REFUSED', message: 'Not to you' }];
  await send('Hello?');
  expect(line().delivery).toEqual({ state: 'failed', reason: 'Not to you' });
  bindMessageId(line().clientId, 9);
  expect(line()).toMatchObject({ messageId: 9, delivery: { state: 'sent' } });
});

test('sends a photo to the conversation in which it was picked, unless the user has continued in another room or page', async () => {
  await room.beginStay();
  const { clock, network } = room.device;
  // Preparing the photo takes 5000 ms and the upload another 1000 ms, so the task must end at
  // exactly 6000 ms.
  const makePhoto = async () => {
    await new Promise<void>((resolve) => clock.after(5000, resolve));
    return new Blob(['photo']);
  };
  vi.mocked(pickPhoto).mockResolvedValue(makePhoto);
  network.onHttp = async () => {
    await new Promise<void>((resolve) => clock.after(1000, resolve));
    return reply('uploadsRoom/a.jpg');
  };
  room.server.answers.DM_SEND = () => ['DM_SEND_OK'];
  model.room.ownRank = 6;
  conversations.open(sara);
  void composer.sendPhoto();
  await clock.advance(0);
  expect(pendingTasks.isAny).toBe(true);
  // The peer was noted before the photo was picked, so switching to the public chat must not
  // redirect the photo.
  conversations.openPublicChat();
  await clock.advance(5999);
  expect(pendingTasks.isAny).toBe(true);
  await clock.advance(1);
  expect(pendingTasks.isAny).toBe(false);
  expect(room.server.dataOf('DM_SEND')).toMatchObject([
    { toNameId: 8, mediaUrl: 'uploadsRoom/a.jpg' },
  ]);
  expect(model.room.privateLines.rows.at(-1)).toMatchObject({
    media: { kind: 'photo', url: 'uploadsRoom/a.jpg' },
    delivery: { state: 'sent' },
  });

  conversations.open(sara);
  const { length } = model.room.privateLines.rows;
  void composer.sendPhoto();
  await clock.advance(0);
  // The page loses its hold on the room while the photo is being prepared. A row is added only
  // after the upload and the check for the active page, so the count must not change.
  room.device.instanceLocks.loseAll();
  await clock.advance(6000);
  expect(model.room.privateLines.rows).toHaveLength(length);

  void composer.sendPhoto();
  await clock.advance(0);
  // After the upload, sendPhoto compares model.room with the room it started in, and gives up if
  // they differ.
  model.resetRoom();
  model.room.number = '8';
  model.room.ownRank = 6;
  await clock.advance(6000);
  expect(sent()).toEqual([]);
});

const texts = () => model.room.privateLines.rows.map((line) => plainTextLine(line.body));

test('deletes only the chosen message, and clears only the open conversation', async () => {
  for (const name of ['Sara', 'Omar']) {
    addPrivateMessage(name, { body: 'one' });
    addPrivateMessage(name, { body: 'two' });
  }
  const [first] = model.room.privateLines.rows;
  await removeLocalMessage(first as PrivateMessage, 'Delete for me');
  expect(texts()).toEqual(['two', 'one', 'two']);
  conversations.open(peer('Omar'));
  // The mocked confirm has no answer yet and returns undefined, which counts as a refusal.
  await clearLocalTimeline();
  expect(texts()).toEqual(['two', 'one', 'two']);
  vi.mocked(confirm).mockResolvedValue(true);
  await clearLocalTimeline();
  expect(texts()).toEqual(['two', 'Text cleared']);
});

test('asks before closing a conversation with unread messages, but not if all were read', async () => {
  // Drops the calls and the answer left by earlier tests, which would spoil the call counts below.
  vi.mocked(confirm).mockReset().mockResolvedValue(false);
  conversations.open(sara);
  await clearLocalTimeline();
  addPrivateMessage('Sara', { body: 'seen' });
  conversations.markAsRead(model.room.openConversation!);
  await closeConversation(model.room.openConversation!);
  expect(texts()).toEqual([]);
  expect(confirm).not.toHaveBeenCalled();

  // Leaves Sara's conversation closed, so that the next message stays unread.
  conversations.openInbox();
  addPrivateMessage('Sara', { body: 'not seen' });
  const [unread] = model.room.conversations.rows.filter(({ isPrivate }) => isPrivate);
  await closeConversation(unread!);
  expect(confirm).toHaveBeenCalledOnce();
  expect(texts()).toEqual(['not seen']);
});

test('deletes a message that is waiting for the connection only if the user confirms it', async () => {
  vi.mocked(confirm).mockResolvedValue(true);
  conversations.open(sara);
  room.disconnect();
  await send('one');
  await send('two');
  // Even with consent, clearing keeps the messages that still wait to be sent, and puts its notice
  // before them.
  await clearLocalTimeline();
  vi.mocked(confirm).mockResolvedValue(false);
  // Skips the "Text cleared" row, to get the waiting message "one".
  const [, first] = model.room.privateLines.rows;
  await removeLocalMessage(first as PrivateMessage, 'Delete for me');
  await closeConversation(model.room.openConversation!);
  expect(texts()).toEqual(['Text cleared', 'one', 'two']);

  vi.mocked(confirm).mockResolvedValue(true);
  await removeLocalMessage(first as PrivateMessage, 'Delete for me');
  room.server.answers.DM_SEND = () => ['DM_SEND_OK', { id: 9 }];
  await room.connect();
  sendWaitingMessages();
  await room.device.clock.advance(0);
  expect(room.server.dataOf('DM_SEND')).toMatchObject([{ text: 'two' }]);
  // Once "two" is delivered nothing is waiting, so closing must not ask again.
  vi.mocked(confirm).mockReset();
  await closeConversation(model.room.openConversation!);
  expect(texts()).toEqual([]);
  expect(confirm).not.toHaveBeenCalled();
});
