/*
 * Checks how a chat row becomes a drawable message and how its sender then looks. Rows from
 * publicLine, or a private one built by hand, go through messageOf, which fills reply, medium and
 * words from their columns. senderVisuals then combines such a message with a member row or the
 * shared model.
 */
import { afterEach, expect, test } from 'vitest';
import { newLineKey, type PrivateLine } from '../model/lines';
import type { MemberRow } from '../model/members';
import { model } from '../model/model';
import { chatFileTypeForSender, messageOf, senderVisuals } from './chat_message';
import { writeStickerBody } from './sticker_body';
import { writeTag } from './tags';
import { publicLine } from './testing';

// senderVisuals reads the other My fields only once the nickname has matched, so clearing it keeps
// them from affecting other tests.
afterEach(() => {
  model.MyNickname = '';
});

const text = (line: Parameters<typeof messageOf>[0]) =>
  messageOf(line)
    ?.body.runs.map((run) => run.text)
    .join('');

// An arrow reply needs a line break to end its quote and a name of at most 64 characters;
// otherwise the whole text stays the body, as with 65 here. A lone "%" isn't valid URI encoding
// and must survive as typed.
test.each([
  ["<kq-reply nick='O%27N' text=\"it's\"></kq-reply>hi", { nick: "O'N", text: "it's" }, 'hi'],
  ['<kq-reply nick="" text=""></kq-reply>hi', null, 'hi'],
  ['<kq-reply nick="%" text="100%"></kq-reply>hi', { nick: '%', text: '100%' }, 'hi'],
  [' ↪ Ali : <b>how</b> are you<BR/>fine\nok', { nick: 'Ali', text: 'how are you' }, 'fine\nok'],
  ['↪ Ali: how are you', null, '↪ Ali: how are you'],
  [`↪ ${'a'.repeat(65)}: q\nx`, null, `↪ ${'a'.repeat(65)}: q\nx`],
])('the reply in %j', (html, reply, body) => {
  const line = publicLine({ Pup_Msg: html });
  expect(messageOf(line)?.reply).toEqual(reply);
  expect(text(line)).toBe(body);
});

const URL = 'https://x.example/a b.mp4';

// Images and videos take their url from the picture column, so photo must then be empty. In the
// last row, "media:video" is only the value of a title and must not count.
test.each([
  ['chat', { media: 'image' }, { kind: 'image', url: URL }],
  ['chat', { legacy: 'photo' }, { kind: 'image', url: URL }],
  ['chat', { media: 'video', thumb: 'a b' }, { kind: 'video', url: URL, thumb: 'a b' }],
  ['chat', { title: 'media:video' }, null],
] as const)('the medium of a %s with %j', (type, tag, media) => {
  const line = publicLine({ Pup_Type: type, Pup_Img: URL, Pup_Tag: writeTag(tag), Pup_Msg: 'hi' });
  expect(messageOf(line)).toMatchObject({ media, photo: media ? '' : URL });
  expect(text(line)).toBe('hi');
});

// The thumb in the body wins, and the tag's fills in when the body has none.
test.each([
  [writeStickerBody(URL, 'thumb', '<b>hi</b>'), { url: URL, thumb: 'thumb' }, 'hi'],
  [writeStickerBody(URL, ''), { url: URL, thumb: 'tagged' }, ''],
  ['https://x.example/a.mp4', { url: 'https://x.example/a.mp4', thumb: 'tagged' }, ''],
  ['only words', { url: '', thumb: 'tagged' }, 'only words'],
])('the sticker in %j', (body, sticker, words) => {
  const tag = writeTag({ media: 'video_sticker', thumb: 'tagged', sticker: '7', title: 'Wow' });
  const line = publicLine({ Pup_Type: 'VideoP', Pup_Msg: body, Pup_Tag: tag, Pup_Img: 'me.png' });
  const media = { kind: 'sticker', id: '7', title: 'Wow', ...sticker };
  expect(messageOf(line)).toMatchObject({ media, photo: 'me.png' });
  expect(text(line)).toBe(words);
});

test('a private line is read like a public one, once until it changes', () => {
  const line: PrivateLine = {
    key: newLineKey(),
    Pri_id: '2000',
    Pri_Name: ' <b>Ali ',
    Pri_Font: '',
    Pri_Icon: '3',
    Pri_Color: '0',
    Pri_Msg: 'hi',
    Pri_Time: '1:05 PM',
    Pri_Type: 'chat',
    Pri_Hma: '07',
    Pri_CLTP: '',
    Pri_Img: '',
    Pri_Tag: '5',
  };
  const first = messageOf(line);
  expect(first).toMatchObject({ sender: '<b>Ali', tier: '7', badge: '5', time: '1:05 PM' });
  // This compares identity: a second read must return the remembered object, but editing the same
  // row in place must cause a new reading.
  expect(messageOf(line)).toBe(first);
  line.Pri_Msg = 'edited';
  expect(text(line)).toBe('edited');
});

test('a tier is a number from 1 to 7', () => {
  expect(['07', ' 1 ', '8', '-1', 'NULL', 'x'].map(chatFileTypeForSender)).toEqual([
    '7',
    '1',
    '0',
    '0',
    '0',
    '0',
  ]);
});

test('a sender looks as the member does now, and as the message left them when they are gone', () => {
  const message = messageOf(publicLine({ Pup_Icon: '4', Pup_Img: 'old.png' }))!;
  const member = { USicon: '9', USimage_url: 'new.png', UStype: '4', UsColorTp: '3' };
  expect(senderVisuals(message, member as MemberRow)).toEqual({
    icon: '9',
    photo: 'new.png',
    rank: '4',
    nameColor: '#00FF00',
  });
  const left = { icon: '4', photo: 'old.png', rank: '0', nameColor: '#000000' };
  expect(senderVisuals(message, undefined)).toEqual(left);
  // Without a member row, a match with the user's own nickname takes the rank from the model,
  // while an empty MyImageUrl falls back to the message's photo.
  Object.assign(model, { MyNickname: 'SARA ', MyType: '9', MyColorTp: '', MyImageUrl: '' });
  expect(senderVisuals(message, undefined)).toMatchObject({ photo: 'old.png', rank: '9' });
});
