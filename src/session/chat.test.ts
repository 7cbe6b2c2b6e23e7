/*
 * Feeds CHAT_MSG frames into a connected TestRoom and checks the rows that reach
 * model.room.publicLines, then checks what chatOperations.sendChat reports for scripted server
 * answers. A fresh room is built before each test. Time moves through room.device.clock.advance,
 * so the windows for repeats and the wait for a reply are tested without real delays.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import { messageOf } from '../text/chat_message';
import { chatOperations } from './chat';
import { addMember, TestRoom } from './testing';

const SARA = { nameId: 8, nickname: 'Sara', type: 2 };
const VIDEO = 'https://media.example/a.mp4';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

test('a message carries what it says, and how its writer looks', async () => {
  // The message brings no icon, name colour, picture or account tier, so those expected values can
  // come only from this entry in the member list.
  addMember(8, 'Sara', { USicon: '12', UsColorTp: '3', USimage_url: 'sara.png', USclr_type: '4' });
  const style = { color: '#aa00bb', size: 40, bold: true };
  // The size of 40 comes out as 24px and the colour in upper case, while the "<" in the text is
  // escaped before the styling tags go around it.
  await room.receive('CHAT_MSG', { id: 'm1', from: SARA, text: '1 < 2', extra: { style } });
  expect(model.room.publicLines.rows[0]).toMatchObject({
    Pup_Name: 'Sara',
    Pup_Font: '#AA00BB',
    Pup_Icon: '12',
    Pup_Color: '2',
    Pup_Msg: "<font size='24px' color='#AA00BB'><B>1 &lt; 2</B></font>",
    Pup_Hma: '4',
    Pup_Type: 'chat',
    Pup_CLTP: '3',
    Pup_Img: 'sara.png',
    Pup_Tag: 'v2msg:m1',
  });
});

test.each([
  ['an image', { mediaKind: 'image', mediaUrl: 'a.png' }, { kind: 'image', url: 'a.png' }],
  [
    'a sticker with words',
    { mediaKind: 'video-sticker', mediaUrl: VIDEO, text: 'hey', extra: { stickerId: 's;1' } },
    { kind: 'sticker', url: VIDEO, id: 's;1' },
  ],
  ['a video of an old client', { legacyType: 'Video', mediaUrl: VIDEO }, { kind: 'video' }],
])('%s is drawn as one', async (_, message, media) => {
  await room.receive('CHAT_MSG', { id: 'm', from: SARA, ...message });
  expect(messageOf(model.room.publicLines.rows[0]!)?.media).toMatchObject(media);
});

// The last two columns are the milliseconds between both messages and the rows expected. 59,000 is
// still inside the 60,000 window for ids, while 1000 and 1500 lie on either side of the 1400 for
// messages without one.
test.each([
  ['the same id', { id: 'a', text: 'x' }, { id: 'a', text: 'x' }, 59_000, 1],
  ['two ids', { id: 'a', text: 'x' }, { id: 'b', text: 'x' }, 0, 2],
  ['the same words at once', { text: 'x  y' }, { text: 'x y' }, 1000, 1],
  ['the same words later', { text: 'x' }, { text: 'x' }, 1500, 2],
  ['the same words of another', { text: 'x' }, { text: 'x', from: { ...SARA, nameId: 9 } }, 0, 2],
  ['nothing', { text: ' ' }, { from: { nameId: 8 }, text: 'nobody' }, 0, 0],
])('%s', async (_, first, second, milliseconds, count) => {
  // The row is spread after SARA, so it can replace the sender, as the last two rows do.
  await room.receive('CHAT_MSG', { from: SARA, ...first });
  await room.device.clock.advance(milliseconds);
  await room.receive('CHAT_MSG', { from: SARA, ...second });
  expect(room.texts).toHaveLength(count);
});

test('the server tells who cleared the chat', async () => {
  const text = 'قام سارة بمسح النص';
  // No field names the actor here, so the name in the tag has to be cut out of the Arabic
  // sentence.
  await room.receive('CHAT_MSG', { kind: 'system', code: 'room_text_cleared', text });
  expect(model.room.publicLines.rows[0]).toMatchObject({
    Pup_Name: 'Public text cleared',
    Pup_Type: 'TextClear',
    Pup_Tag: `notice:sender=${encodeURIComponent('سارة')}`,
  });
});

test('whoever sends a message learns what became of it', async () => {
  const send = (text: string) => chatOperations.sendChat({ text, roomNo: '7' });
  expect(await send('  ')).toMatchObject({ status: 'done' });
  expect(room.server.dataOf('CHAT_SEND')).toEqual([]);

  room.server.answers.CHAT_SEND = () => ['CHAT_SEND_OK', {}];
  expect(await send(' Hi ')).toMatchObject({ status: 'done' });
  expect(room.server.dataOf('CHAT_SEND')).toEqual([{ roomNo: '7', text: 'Hi' }]);

  room.server.answers.CHAT_SEND = () => ['ERR', { code: 'MUTED', message: 'You are muted' }];
  expect(await send('Hi')).toEqual({ status: 'refused', reason: 'You are muted' });
  // A reply of the OK type still counts as a refusal if its data says ok: false, and the reason is
  // then derived from the code.
  room.server.answers.CHAT_SEND = () => ['CHAT_SEND_OK', { ok: false, code: 'OWNER_PROTECTED' }];
  expect(await send('Hi')).toEqual({
    status: 'refused',
    reason: 'لا يمكن تنفيذ الإجراء على مالك الغرفة',
  });

  delete room.server.answers.CHAT_SEND;
  // Not awaited yet: without a scripted answer the promise settles only once the clock has moved,
  // so awaiting it here would hang.
  const late = send('Hi');
  await room.device.clock.advance(12_000);
  expect(await late).toEqual({ status: 'unanswered' });
  room.disconnect();
  expect(await send('Hi')).toEqual({ status: 'notConnected' });
});
