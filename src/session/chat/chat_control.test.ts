/*
 * Covers both directions of chat control: CHAT_CONTROL_EVENT frames that delete, clear or announce
 * in the public chat, and the CHAT_CONTROL requests behind the user's own actions. Tests of events
 * put lines into model.room.publicLines where needed, deliver a frame and check what is shown
 * afterwards. The last test joins both directions, since there an event settles a request that got
 * no reply.
 */
import { beforeEach, expect, test } from 'vitest';
import { UNKNOWN_LOOK } from '../../model/look';
import { model } from '../../model/model';
import { publicMessage } from '../../text/testing';
import { addMember, TestRoom } from '../testing';
import { clearPublicChat, deleteChatMessage, sendAnnouncement } from './chat_control';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

// The last column lists the ids of the lines that stay, out of '', '1' and '12', which all say
// "Hi". Deleting '1' must leave '12', so ids are compared whole. Matching by text ignores markup
// and the letter case of the sender: "<i>Hi</i>" from "sara" removes a line of Sara's.
test.each([
  ['by its exact id', { messageId: '1' }, ['', '12']],
  [
    'by its text if its line has no id, but never a line with another id',
    { messageId: '3', messageHtml: 'Hi' },
    ['1', '12'],
  ],
  [
    'by its text if the event contains no id, but only the newest match',
    { messageHtml: '<i>Hi</i>', senderNick: 'sara' },
    ['', '1'],
  ],
  [
    'by its text only if the sender matches, too',
    { messageHtml: 'Hi', senderNick: 'Ali' },
    ['', '1', '12'],
  ],
  ['only by its id if the event does not contain its text', { messageId: '3' }, ['', '1', '12']],
])('a message is deleted %s', async (_, deletion, left) => {
  // The order matters: '12' is appended last, which makes it the newest match when the event has
  // no id.
  for (const id of ['', '1', '12']) {
    model.room.publicLines.append(publicMessage({ body: 'Hi', messageId: id }));
  }
  await room.receive('CHAT_CONTROL_EVENT', { action: 'delete_public', ...deletion });
  expect(model.room.publicLines.rows).toMatchObject(left.map((messageId) => ({ messageId })));
});

// The numbers are the rank of whoever deletes and the count of lines left. Rank 9 cannot remove an
// owner's line, rank 10 can.
test.each([
  [
    'from somebody who was an owner when they wrote it cannot be deleted by others',
    { look: { ...UNKNOWN_LOOK, rank: 10 } },
    9,
    1,
  ],
  [
    'from somebody who has since become an owner cannot be deleted by others',
    { sender: 'Omar' },
    9,
    1,
  ],
  ['from an owner can be deleted by an owner', { look: { ...UNKNOWN_LOOK, rank: 10 } }, 10, 0],
  ['from anybody else can be deleted', {}, 1, 0],
])("only owners can delete an owner's messages: a message %s", async (_, line, rank, count) => {
  // Omar is an owner in the member list, which is what protects his line in the second case. In
  // the first case, the rank stored in the line's own look does.
  addMember(9, 'Omar', { isOwner: true });
  model.room.publicLines.append(publicMessage({ body: 'Hi', messageId: '1', ...line }));
  const actor = { type: String(rank) };
  await room.receive('CHAT_CONTROL_EVENT', { action: 'delete_public', messageId: '1', actor });
  expect(room.texts).toHaveLength(count);
});

// The flag arrives as the word 'yes' and must still count as set.
test.each([
  [{ action: 'clear_public' }, []],
  [{ action: 'clear_public', preserveTimeline: 'yes' }, ['Hi']],
])(
  'clearing the chat removes its lines, unless the server wants to keep them: %j leaves %j',
  async (event, left) => {
    model.room.publicLines.append(publicMessage({ body: 'Hi' }));
    await room.receive('CHAT_CONTROL_EVENT', event);
    expect(room.texts).toEqual(left);
  },
);

// Rank 1 gets no line at all, and rank 2 is enough to see it. The text stays escaped in the line,
// as "&amp;".
test.each([
  [1, ''],
  [2, 'Admins only • Ali: Meet &amp; greet'],
])('only admins see announcements to admins: rank %i sees %j', async (rank, line) => {
  model.room.ownRank = rank;
  const event = { action: 'announce_public', text: 'Meet &amp; greet', adminsOnly: '1' };
  await room.receive('CHAT_CONTROL_EVENT', { ...event, actor: { nickname: 'Ali' } });
  expect(room.texts.join()).toBe(line);
  // Not every kind of row has this field, so its presence is checked before it is read.
  const toAdmins = model.room.publicLines.rows.map((row) => 'forAdmins' in row && row.forAdmins);
  expect(toAdmins).toEqual(line ? [true] : []);
});

test("a request to delete a message contains its id, its text and the sender's name", async () => {
  // An error reply ends each request at once, so the test can go on to compare what was sent.
  room.server.answers.CHAT_CONTROL = () => ['ERR', { code: 'FORBIDDEN' }];
  const line = publicMessage({ messageId: 'm1', body: 'Hi' });
  expect(await deleteChatMessage(line)).toMatchObject({ status: 'refused' });
  // Turns the public line into a private one: the text id is taken out, and a conversation and a
  // numeric id are put in. The request must then use the private scope and send the id as dmId
  // instead of messageId.
  const { messageId: _, ...rest } = line;
  await deleteChatMessage({
    ...rest,
    conversationId: 2000,
    messageId: 12,
    clientId: 'c',
    delivery: null,
    isUnseen: false,
    isReadTold: false,
  });
  const sharedFields = { roomNo: '7', messageHtml: 'Hi', senderNick: 'Sara' };
  expect(room.server.dataOf('CHAT_CONTROL')).toEqual([
    { ...sharedFields, action: 'delete_public', scope: 'public', messageId: 'm1' },
    { ...sharedFields, action: 'delete_private', scope: 'private', dmId: 12 },
  ]);
});

test('announcing something or clearing the chat succeeds if an event confirms it, even without a reply', async () => {
  // No answer is scripted, so both promises stay open and are awaited only after the events have
  // arrived.
  const announcing = sendAnnouncement({ text: 'Hi <3', adminsOnly: false, popup: false });
  const clearing = clearPublicChat();
  // Lets both requests go out before their data is compared, without moving the time.
  await room.device.clock.advance(0);
  // The event repeats the text in its escaped form, which is also how the request sent it: "Hi <3"
  // became "Hi &lt;3".
  const announced = { action: 'announce_public', text: 'Hi &lt;3', messageId: 'm1' };
  expect(room.server.dataOf('CHAT_CONTROL')).toMatchObject([{ text: announced.text }, {}]);
  await room.receive('CHAT_CONTROL_EVENT', announced);
  await room.receive('CHAT_CONTROL_EVENT', { action: 'clear_public' });
  const outcomes = await Promise.all([announcing, clearing]);
  expect(outcomes).toMatchObject([{ status: 'done' }, { status: 'done' }]);
});
