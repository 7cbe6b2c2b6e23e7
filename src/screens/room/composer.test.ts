import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { model } from '../../model/model';
import { reply } from '../../platform/fake/network';
import { Scope } from '../../session/scope';
import { addMember, TestRoom } from '../../session/testing';
import { GeneralSetCtrl } from '../../settings/general_set_ctrl';
import { plainLine } from '../../text/functions';
import { tagValue } from '../../text/tags';
import { CustomImagePicker } from '../../ui/custom_image_picker';
import { Composer, normalizeOutboundText } from './composer';
import { clearLocalTimeline, removeLocalMessage } from './local_edits';
import { uploadedAddress, uploadRoomPhoto } from './photo_upload';
import { PrivateConversations } from './private_conversations';

let room: TestRoom;
let conversations: PrivateConversations;
let composer: Composer;
let scope: Scope;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
  conversations = new PrivateConversations();
  composer = new Composer(conversations);
  scope = new Scope();
  composer.open(scope);
});

afterEach(() => scope.end());

async function send(text: string) {
  composer.messageInput = text;
  composer.onSendMessage();
  await room.device.clock.advance(0);
}

const sent = () => room.server.dataOf('CHAT_SEND').map((data) => data?.text);

test.each([
  [' \n hello \r\n\r\n\r\n\r\n there\r ', 'hello \n\n there'],
  ['a\rb', 'a\nb'],
  [' \n ', ''],
])('%j goes out as %j', (typed, text) => {
  expect(normalizeOutboundText(typed)).toBe(text);
});

test('a message carries the style, and the answered text once', async () => {
  GeneralSetCtrl.current.textColor = '#c0392bDD';
  room.server.answers.CHAT_SEND = () => ['CHAT_SEND_OK'];
  composer.startReplyTo(' Sara ', `<b>${'x'.repeat(300)}</b>`);
  await send('Yes');
  await send('And no');
  const [first, second] = room.server.dataOf('CHAT_SEND').map((data) => data?.extra);
  expect(first).toMatchObject({
    style: { color: '#C0392B', size: 18, bold: false, italic: false },
    replyTo: { name: 'Sara', text: `${'x'.repeat(72)}…` },
  });
  expect(second).not.toHaveProperty('replyTo');
  expect(composer.messageInput).toBe('');
});

test('what is being written to one member waits there, not in the public chat', () => {
  composer.messageInput = 'for all';
  conversations.OpenPrvt('Sara', '1');
  expect(composer.messageInput).toBe('');
  composer.messageInput = 'for you alone';
  composer.startReplyTo('Sara', 'a secret');
  conversations.goPublic();
  expect([composer.messageInput, composer.hasActiveReply]).toEqual(['for all', false]);
  conversations.OpenPrvt('Sara', '1');
  expect([composer.messageInput, composer.replyPreviewText]).toEqual(['for you alone', 'a secret']);
});

test.each([
  ['refused', () => (room.server.answers.CHAT_SEND = () => ['ERR', { code: 'MUTED' }]), 0],
  ['without an answer', () => {}, 60_000],
  ['without a connection', () => room.disconnect(), 0],
])('a text that is %s comes back and is not sent again', async (_how, prepare, wait) => {
  prepare();
  composer.startReplyTo('Sara', 'Coming?');
  await send('Yes');
  await room.device.clock.advance(wait);
  expect(composer.messageInput).toBe('Yes');
  expect(composer.replyTargetNick).toBe('Sara');
  expect(sent().length).toBeLessThanOrEqual(1);
});

test('a returned text takes no place from another, and never gets into a private conversation', async () => {
  room.server.answers.CHAT_SEND = () => ['ERR', { code: 'MUTED' }];
  composer.onSendMessage('for everybody');
  composer.messageInput = 'already typing';
  conversations.OpenPrvt('Sara', '0');
  await room.device.clock.advance(0);
  expect(composer.messageInput).toBe('');
  conversations.goPublic();
  expect(composer.messageInput).toBe('already typing');
  composer.messageInput = '';
  expect(composer.messageInput).toBe('for everybody');
});

test('a private message that was not sent says why, until its echo proves it wrong', async () => {
  conversations.OpenPrvt('Sara', '0');
  await send('Are you there?');
  const [line] = model.room.openConversation.rows.slice(-1);
  expect(tagValue(line!.Pri_Tag, 'notSent')).toBe('This user is no longer available');

  addMember(8, 'Sara');
  room.server.answers.DM_SEND = () => ['ERR', { message: 'Not now' }];
  await send('Hello?');
  const second = model.room.openConversation.rows.at(-1)!;
  expect(tagValue(second.Pri_Tag, 'notSent')).toBe('Not now');
  conversations.bindPrivateServerMessageId(tagValue(second.Pri_Tag, 'client'), 9);
  expect(tagValue(second.Pri_Tag, 'notSent')).toBe('');
});

test('a photo goes where the user was when they picked it, and into no other room', async () => {
  const { clock, network } = room.device;
  vi.spyOn(CustomImagePicker, 'openGallery').mockResolvedValue(new Blob(['photo']));
  network.onHttp = async () => {
    await new Promise<void>((resolve) => clock.after(1000, resolve));
    return reply('uploadsRoom/a.jpg');
  };
  room.server.answers.DM_SEND = () => ['DM_SEND_OK'];
  addMember(8, 'Sara');
  model.room.MyRank = '6';
  conversations.OpenPrvt('Sara', '0');
  void composer.sendPhotoMessage();
  await clock.advance(0);
  expect(composer.photoUploadBusy).toBe(true);
  conversations.goPublic();
  await clock.advance(1000);
  expect(composer.photoUploadBusy).toBe(false);
  expect(room.server.dataOf('DM_SEND')).toMatchObject([
    { toNameId: 8, mediaUrl: 'uploadsRoom/a.jpg' },
  ]);
  expect(model.room.privateLines.rows.at(-1)).toMatchObject({ Pri_Img: 'uploadsRoom/a.jpg' });

  void composer.sendPhotoMessage();
  await clock.advance(0);
  model.resetRoom();
  model.room.RoomNo = '8';
  model.room.MyRank = '6';
  await clock.advance(1000);
  expect(sent()).toEqual([]);
});

test('what is cleared or removed here is gone from the conversation on screen alone', async () => {
  for (const peer of ['Sara', 'Omar']) {
    conversations.OpenPrvt(peer, '0');
    await send('one');
    await send('two');
  }
  const texts = () => model.room.privateLines.rows.map((line) => plainLine(line.Pri_Msg));
  removeLocalMessage(model.room.openConversation.rows[1]!.key);
  expect(texts()).toEqual(['one', 'two', 'two']);
  clearLocalTimeline();
  expect(texts()).toEqual(['one', 'two']);
  expect(model.room.openConversation.rows.map((line) => line.Pri_Name)).toEqual(['تم مسح النص']);
});

test.each([
  ['SFILE00uploadsRoom/a.jpegSFILE01', 'uploadsRoom/a.jpeg'],
  ['ERROR000ERROR01SFILE00/a.jpgSFILE01', '/a.jpg'],
  ['ERROR00too largeERROR01SFILE00a.jpgSFILE01', null],
  ['<p>Look: https://files.example/a?b=1</p>', 'https://files.example/a?b=1'],
  ['saved as /uploadsRoom/b.png.', '/uploadsRoom/b.png.'],
  ['c.png', 'c.png'],
  ['<h1>Service unavailable</h1>', null],
  ['Database error', null],
  ['SFILE00not savedSFILE01', null],
  ['', null],
])('the answer %j to an upload means %j', (answer, address) => {
  expect(uploadedAddress(answer)).toBe(address);
});

test('a photo of 1 MiB goes to the server, a larger one does not, and a silent server ends it', async () => {
  const { network, clock } = room.device;
  network.onHttp = () => reply('uploadsRoom/a.jpg');
  const largest = new Blob([new Uint8Array(1_048_576)]);
  expect(await uploadRoomPhoto(largest)).toEqual({ url: 'uploadsRoom/a.jpg' });
  expect(await uploadRoomPhoto(new Blob([largest, 'x']))).toEqual({
    failure: 'photo_send_too_large',
  });
  network.onHttp = () => new Promise(() => {});
  const upload = uploadRoomPhoto(new Blob(['x']));
  await clock.advance(0);
  await clock.advance(60_000);
  expect(await upload).toEqual({ failure: 'photo_send_failed' });
});
