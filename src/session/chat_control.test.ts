import { beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import { publicLine } from '../text/testing';
import { chatControlOperations } from './chat_control';
import { addMember, TestRoom } from './testing';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

test.each([
  ['by its whole id', { messageId: '1' }, ['12', '']],
  [
    'by its id, never another of the same words',
    { messageId: '3', messageHtml: 'Hi' },
    ['1', '12'],
  ],
  [
    'by its words where nothing has an id',
    { messageHtml: '<i>Hi</i>', senderNick: 'sara' },
    ['1', '12'],
  ],
  ['not by the words of another', { messageHtml: 'Hi', senderNick: 'Ali' }, ['1', '12', '']],
  ['unless it is unknown', { messageId: '3' }, ['1', '12', '']],
])('a message is deleted %s', async (_, deletion, left) => {
  for (const id of ['1', '12', '']) {
    model.room.publicLines.append(publicLine({ Pup_Msg: 'Hi', Pup_Tag: id && `v2msg:${id}` }));
  }
  await room.receive('CHAT_CONTROL_EVENT', { action: 'delete_public', ...deletion });
  const ids = model.room.publicLines.rows.map(({ Pup_Tag }) => Pup_Tag.replace('v2msg:', ''));
  expect(ids).toEqual(left);
});

test.each([
  ['an owner of that time', { Pup_Color: '10' }, 9, 1],
  ['an owner of today', { Pup_Name: 'Omar' }, 9, 1],
  ['an owner, by an owner', { Pup_Color: '10' }, 10, 0],
  ['anybody else', {}, 1, 0],
])('what %s wrote', async (_, line, rank, count) => {
  addMember(9, 'Omar', { UsOnwer: '1' });
  model.room.publicLines.append(publicLine({ Pup_Msg: 'Hi', Pup_Tag: 'v2msg:1', ...line }));
  const actor = { type: String(rank) };
  await room.receive('CHAT_CONTROL_EVENT', { action: 'delete_public', messageId: '1', actor });
  expect(room.texts).toHaveLength(count);
});

test.each([
  [{ action: 'clear_public' }, []],
  [{ action: 'clear_public', preserveTimeline: 'yes' }, ['Hi']],
])('%j leaves %j', async (event, left) => {
  model.room.publicLines.append(publicLine({ Pup_Msg: 'Hi' }));
  await room.receive('CHAT_CONTROL_EVENT', event);
  expect(room.texts).toEqual(left);
});

test.each([
  ['1', ''],
  ['2', 'Admins only من Ali: Meet &amp; greet'],
])('rank %s reads of an announcement to admins: %j', async (rank, line) => {
  model.room.selfAuthority = { rank };
  const event = { action: 'announce_public', text: 'Meet &amp; greet', adminsOnly: '1' };
  await room.receive('CHAT_CONTROL_EVENT', { ...event, actor: { nickname: 'Ali' } });
  expect(room.texts.join()).toBe(line);
});

test('a deletion names the message as its line does', async () => {
  room.server.answers.CHAT_CONTROL = () => ['ERR', { code: 'FORBIDDEN' }];
  const deletion = { scope: 'private', tag: 'client:c;dm:12', messageHtml: 'Hi' } as const;
  expect(await chatControlOperations.deleteChatMessage({ ...deletion, senderNick: '' })).toBe(
    false,
  );
  expect(room.server.dataOf('CHAT_CONTROL')).toEqual([
    { roomNo: '7', action: 'delete_private', scope: 'private', messageHtml: 'Hi', dmId: 12 },
  ]);
});
