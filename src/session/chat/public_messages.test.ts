/*
 * Feeds server events into a simulated room and checks the rows that they leave in the shared
 * model, then checks what sendChat reports for different answers of the server. The first hook
 * connects a new TestRoom before each test, so the test bodies can deliver events at once. Cases
 * that depend on elapsed time move the room's simulated clock between two events instead of
 * waiting. Only the test with the long gap measures real time.
 */
import { beforeEach, expect, test } from 'vitest';
import { en } from '../../i18n/en';
import { model } from '../../model/model';
import { addMember, TestRoom } from '../testing';
import { sendChat } from './public_messages';

/**
 * The type is what the tests expect back as the sender's rank, 2. The id 8 matches the member
 * added in the first test.
 */
const SARA = { nameId: 8, nickname: 'Sara', type: 2 };
const VIDEO = 'https://media.example/a.mp4';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

test("a chat line contains the message, and the sender's rank, avatar and colors", async () => {
  // The message itself has only Sara's id, nickname and type, so the avatar, name color and tier
  // expected below have to come from this member entry.
  addMember(8, 'Sara', { avatarIcon: '12', nameColorType: '3', avatarUrl: 'sara.png', tier: 4 });
  // The style isn't taken over as sent: the color becomes upper case, and size 40 is expected as
  // 24px.
  const style = { color: '#aa00bb', size: 40, bold: true };
  // The body is HTML, so the "<" in the text must arrive there as "&lt;".
  await room.receive('CHAT_MSG', { id: 'm1', from: SARA, text: '1 < 2', extra: { style } });
  expect(model.room.publicLines.rows[0]).toMatchObject({
    kind: 'message',
    messageId: 'm1',
    sender: 'Sara',
    senderId: 8,
    look: { rank: 2, tier: 4, avatarIcon: '12', avatarUrl: 'sara.png', nameColorType: '3' },
    textColor: '#AA00BB',
    body: "<font size='24px' color='#AA00BB'><B>1 &lt; 2</B></font>",
    media: null,
    reply: null,
  });
});

// Each row has a title, the message's fields, and the expected body and media. An address that is
// used as media must vanish from the body: "Line(01)" precedes the video's URL and "Line(02)" the
// thumbnail's, and nothing is left as text. Both spellings, thumb_url and thumbUrl, are accepted,
// and the duration "900" becomes a number.
test.each([
  [
    'reads an image message',
    { mediaKind: 'image', mediaUrl: 'a.png' },
    '',
    { kind: 'photo', url: 'a.png' },
  ],
  [
    'reads a sticker with text',
    {
      mediaKind: 'video-sticker',
      mediaUrl: VIDEO,
      thumb_url: 't.png',
      text: 'hey',
      extra: { stickerId: 's;1', name: 'Wow', durationMs: '900' },
    },
    'hey',
    {
      kind: 'sticker',
      url: VIDEO,
      thumbnailUrl: 't.png',
      id: 's;1',
      title: 'Wow',
      durationMs: 900,
    },
  ],
  [
    'reads a sticker whose URLs are in the text',
    { mediaKind: 'video', legacyType: 'VideoP', text: `Line(01)${VIDEO} Line(02)t.png Line(03)` },
    '',
    { kind: 'sticker', url: VIDEO, thumbnailUrl: 't.png' },
  ],
  [
    'reads a sticker whose text is its URL',
    { mediaKind: 'video_sticker', text: ` ${VIDEO} `, thumbUrl: 't.png' },
    '',
    { kind: 'sticker', url: VIDEO, thumbnailUrl: 't.png' },
  ],
  [
    'shows a sticker without a URL as text',
    { mediaKind: 'video_sticker', text: 'No way.' },
    'No way.',
    null,
  ],
  [
    'reads a video from an older client',
    { legacyType: 'Video', mediaUrl: VIDEO },
    '',
    { kind: 'video' },
  ],
  ['shows the URL of an unknown kind of media as text', { mediaUrl: VIDEO }, VIDEO, null],
])('%s', async (_, message, body, media) => {
  await room.receive('CHAT_MSG', { id: 'm', from: SARA, ...message });
  // Matching against an array also checks its length, so exactly one line must have been added.
  expect(model.room.publicLines.rows).toMatchObject([{ kind: 'message', body, media }]);
});

// The number before the count is the time between the two messages. An id is still remembered
// after 59 s, whereas equal texts without ids are dropped after 1000 ms but kept after 1500 ms.
// Runs of spaces don't make texts different, and id 0 counts as no id; otherwise the second "y"
// message would be dropped as a repetition.
test.each([
  [
    'drops a message whose id has already arrived',
    { id: 'a', text: 'x' },
    { id: 'a', text: 'x' },
    59_000,
    1,
  ],
  [
    'keeps messages with the same text but different ids',
    { id: 'a', text: 'x' },
    { id: 'b', text: 'x' },
    0,
    2,
  ],
  [
    'keeps messages with different texts and no ids',
    { id: 0, text: 'x' },
    { id: 0, text: 'y' },
    0,
    2,
  ],
  [
    'drops a message without an id if the same text arrives again within a second',
    { text: 'x  y' },
    { text: 'x y' },
    1000,
    1,
  ],
  [
    'keeps a message without an id if the same text arrives again later',
    { text: 'x' },
    { text: 'x' },
    1500,
    2,
  ],
  [
    'keeps a message with the same text from another sender',
    { text: 'x' },
    { text: 'x', from: { ...SARA, nameId: 9 } },
    0,
    2,
  ],
  [
    'drops messages without text or sender',
    { text: ' ' },
    { from: { nameId: 8 }, text: 'nobody' },
    0,
    0,
  ],
])('%s', async (_, first, second, milliseconds, count) => {
  // The case is spread last so that it can replace the sender, for example with id 9 or with a
  // person who has no nickname.
  await room.receive('CHAT_MSG', { from: SARA, ...first });
  await room.device.clock.advance(milliseconds);
  await room.receive('CHAT_MSG', { from: SARA, ...second });
  expect(room.texts).toHaveLength(count);
});

test('after the chat was cleared, a line says who cleared it', async () => {
  // The sentence says that Sara cleared the text. Only her name is taken from it; the body is the
  // app's own translation.
  const text = 'قام سارة بمسح النص';
  await room.receive('CHAT_MSG', { kind: 'system', code: 'room_text_cleared', text });
  expect(model.room.publicLines.rows[0]).toMatchObject({
    kind: 'cleared',
    body: 'Public text cleared',
    actor: 'سارة',
  });
});

// Guards against cubic time, in which this text would block the page for 15 s.
test('a long gap in the sentence of a server does not delay the chat', async () => {
  // The gap consists of 4000 ideographic spaces, which count as white space in regular
  // expressions. No name follows the verb, so the actor stays empty.
  const text = `قام${'\u3000'.repeat(4000)}.`;
  // The simulated clock stands still during a computation, so only real time can reveal a slow
  // pattern.
  const start = performance.now();
  await room.receive('CHAT_MSG', { kind: 'system', code: 'room_text_cleared', text });
  expect(model.room.publicLines.rows).toMatchObject([{ kind: 'cleared', actor: '' }]);
  expect(performance.now() - start).toBeLessThan(5000);
});

// Markup and surplus spaces around the name are removed. A sentence without a name, or in English,
// stays an ordinary room event with its text unchanged.
test.each([
  ['Ali انضم للغرفة', { kind: 'arrival', actor: 'Ali' }],
  ['<B>Ali</B>  غادر الغرفة ', { kind: 'departure', actor: 'Ali' }],
  ['Ali انضم', { kind: 'arrival', actor: 'Ali' }],
  ['Ali غادر', { kind: 'departure', actor: 'Ali' }],
  ['انضم للغرفة', { kind: 'roomEvent', body: 'انضم للغرفة' }],
  ['Ali left', { kind: 'roomEvent', body: 'Ali left' }],
])('recognizes arrivals and departures in sentences from the server: %j', async (text, line) => {
  await room.receive('CHAT_MSG', { kind: 'system', text });
  expect(model.room.publicLines.rows).toMatchObject([line]);
});

// The limit is exclusive: a repetition after 4999 ms is dropped, but one after 5000 ms is shown.
// The time depends on the sentence, since the third is still dropped after 6999 ms and the last is
// shown again after just 1000 ms.
test.each([
  ['تم تحديث إعدادات الغرفة', 4999, 1],
  ['Room settings changed', 5000, 2],
  ['تم تفعيل صلاحياتك', 6999, 1],
  ['Sara was removed', 1000, 2],
])(
  'some room events are not repeated within a few seconds: %j, repeated after %i ms, adds %i lines',
  async (text, milliseconds, count) => {
    await room.receive('CHAT_MSG', { kind: 'system', text });
    await room.device.clock.advance(milliseconds);
    await room.receive('CHAT_MSG', { kind: 'system', text });
    expect(room.texts).toHaveLength(count);
  },
);

test('members cannot fake a line about a departure', async () => {
  const text = 'Ali غادر الغرفة';
  // The same sentence counts as a departure when the event has the kind "system". Here it has a
  // sender instead, so it must remain the text of Sara's announcement.
  await room.receive('CHAT_MSG', { id: 'm', from: SARA, text, messageType: 'public_notice' });
  expect(model.room.publicLines.rows).toMatchObject([
    { kind: 'announcement', actor: 'Sara', actorRank: 2, body: text, messageId: 'm' },
  ]);
});

test('an announcement shows its picture, with or without text', async () => {
  const announcement = {
    from: SARA,
    messageType: 'public_notice',
    mediaKind: 'image',
    mediaUrl: 'a.png',
  };
  // The ids differ so that the second announcement can't be taken for a repetition of the first.
  await room.receive('CHAT_MSG', { ...announcement, id: 'm1', text: 'Party' });
  await room.receive('CHAT_MSG', { ...announcement, id: 'm2' });
  const media = { kind: 'photo', url: 'a.png' };
  expect(model.room.publicLines.rows).toMatchObject([
    { kind: 'announcement', body: 'Party', media },
    { kind: 'announcement', body: '', media },
  ]);
});

test('sending a message resolves with the outcome', async () => {
  const send = (text: string) => sendChat({ text, roomNo: '7' });
  // Blank text counts as done without a request, which the empty list of sent data proves.
  expect(await send('  ')).toMatchObject({ status: 'done' });
  expect(room.server.dataOf('CHAT_SEND')).toEqual([]);

  room.server.answers.CHAT_SEND = () => ['CHAT_SEND_OK', {}];
  expect(await send(' Hi ')).toMatchObject({ status: 'done' });
  expect(room.server.dataOf('CHAT_SEND')).toEqual([{ roomNo: '7', text: 'Hi' }]);

  room.server.answers.CHAT_SEND = () => ['ERR', { code: 'MUTED', message: 'You are muted' }];
  expect(await send('Hi')).toMatchObject({ status: 'refused', reason: 'You are muted' });
  // A CHAT_SEND_OK event can still be a refusal if it contains ok: false. Without a message from
  // the server, the reason is the translation for the code.
  room.server.answers.CHAT_SEND = () => ['CHAT_SEND_OK', { ok: false, code: 'OWNER_PROTECTED' }];
  expect(await send('Hi')).toMatchObject({
    status: 'refused',
    reason: en.refused_owner_protected,
  });

  // With no answer set, the request stays open until its time runs out.
  delete room.server.answers.CHAT_SEND;
  // Not awaited yet, because the promise can't settle before the clock is advanced on the next
  // line.
  const late = send('Hi');
  await room.device.clock.advance(12_000);
  expect(await late).toEqual({ status: 'unanswered' });
  room.disconnect();
  expect(await send('Hi')).toEqual({ status: 'notConnected' });
});
