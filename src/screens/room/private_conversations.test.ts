/*
 * Tests the private conversations against a connected test room, through the same calls the screen
 * makes. Incoming messages are fed in with a helper, and the results are read from the
 * conversations, from the shared model or from the requests the test server received. Since the
 * model and the settings are shared, each test starts with a new room and with badges unmuted.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../../model/model';
import type { IncomingPrivateLine } from '../../session/room_screen';
import { addMember, TestRoom } from '../../session/testing';
import { GeneralSetCtrl } from '../../settings/general_set_ctrl';
import { PrivateConversations } from './private_conversations';

let room: TestRoom;
let conversations: PrivateConversations;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
  GeneralSetCtrl.current.mutePmBadges = false;
  conversations = new PrivateConversations();
});

function write(peerNickname: string, line: Partial<IncomingPrivateLine> = {}) {
  conversations.appendPrivateLocal({
    peerNickname,
    senderName: peerNickname,
    body: 'Hi',
    preview: 'Hi',
    textColor: '#000000',
    colorType: '',
    fileType: '0',
    icon: '7',
    imageUrl: '',
    tag: '',
    entryType: 'chat',
    ...line,
  });
}

const list = () => conversations.watched().map(({ PrvID, PrvName }) => `${PrvID} ${PrvName}`);
/**
 * A greeting has its text in Pri_Name and an empty Pri_Msg, so the fallback makes it appear as
 * 'Hello' here.
 */
const shown = () => model.room.openConversation.rows.map((line) => line.Pri_Msg || line.Pri_Name);

test.each<[string, Partial<IncomingPrivateLine>, () => void, number]>([
  ['from somebody', {}, () => {}, 1],
  ['of the user', { senderName: 'Nour' }, () => {}, 0],
  ['in the open conversation', {}, () => conversations.OpenPrvt('sara', '0'), 0],
  [
    'while badges are muted',
    {},
    () => Object.assign(GeneralSetCtrl.current, { mutePmBadges: true }),
    0,
  ],
])('a message %s leaves that much unread', (_which, line, before, unread) => {
  before();
  write(' Sara ', line);
  // Counting returns 0 while badges are muted. Unmuting first proves that the message was stored
  // as read, not merely hidden from the count.
  GeneralSetCtrl.current.mutePmBadges = false;
  expect(conversations.privateInboxCount()).toBe(unread);
  expect(conversations.hasUnreadPrivateWith('SARA')).toBe(unread > 0);
});

test('each conversation keeps its place and its messages while another is open', () => {
  write('Sara', { body: 'one' });
  write('Omar', { body: 'two' });
  conversations.OpenPrvt('sara', '0');
  // Omar's conversation isn't open, so this line goes only into the store of all private lines.
  // Opening Omar later refills the screen from there, which gives 'two' and 'three'.
  write('Omar', { body: 'three' });
  expect(shown()).toEqual(['one']);
  conversations.OpenPrvt('Omar', '0');
  expect(shown()).toEqual(['two', 'three']);
  conversations.OpenPrvt('Lina', '3');
  expect(shown()).toEqual(['Hello']);
  expect(list()).toEqual(['2000 Sara', '2001 Omar', '2002 Lina']);

  // Closing a conversation that isn't on screen must leave the open one alone, so Lina stays.
  conversations.closePrivateByName('sara');
  expect(conversations.currentPrivatePeer()).toBe('Lina');
  conversations.closeCurrentPrivateSession();
  expect(conversations.isPrivateConversation()).toBe(false);
  expect(list()).toEqual(['2001 Omar']);
});

test('a member called "All" is a member like any other', () => {
  conversations.OpenPrvt('All', '0');
  write('all');
  expect(conversations.currentPrivatePeer()).toBe('All');
  expect(list()).toEqual(['2000 All']);
  conversations.closePrivateByName('All');
  // The row left over stands for the public room. Rows are told apart by PrvType, so closing a
  // member called "All" doesn't remove it.
  expect(model.room.threads.rows).toHaveLength(1);
});

test('the peer hears when the conversation opens and closes, once each', async () => {
  addMember(8, 'Sara');
  room.server.answers.DM_CONTROL = () => ['DM_CONTROL_OK'];
  conversations.OpenPrvt('Sara', '0');
  // Trimmed and compared as a nickname, this is the peer already open, so the call returns before
  // telling anybody.
  conversations.OpenPrvt('sara ', '0');
  conversations.goPublic();
  conversations.goPublic();
  await room.device.clock.advance(0);
  const told = room.server.dataOf('DM_CONTROL').map((data) => data?.action);
  expect(told).toEqual(['open', 'close']);
});

test('a status replaces the one before and touches no other message', () => {
  write('Sara', { tag: 'client:a' });
  write('Sara', { tag: 'dm:17' });
  expect(conversations.bindPrivateServerMessageId('a', 7)).toBe(true);
  // Binding the same id again succeeds and still leaves a single dm entry in the tag.
  expect(conversations.bindPrivateServerMessageId('a', 7)).toBe(true);
  expect(conversations.bindPrivateServerMessageId('b', 8)).toBe(false);
  conversations.updatePrivateMessageStatuses([7], 'delivered');
  // The status is stored in lower case and replaces 'delivered'. Ids are compared whole, so 7
  // doesn't touch the line tagged dm:17.
  conversations.updatePrivateMessageStatuses([7], 'READ');
  expect(model.room.privateLines.rows.map((line) => line.Pri_Tag)).toEqual([
    'client:a;dm:7;dmstatus:read',
    'dm:17',
  ]);
});
