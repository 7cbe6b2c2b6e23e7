import { beforeEach, expect, test } from 'vitest';
import type { PrivateMessage } from '../../model/lines';
import { model } from '../../model/model';
import { keptStay } from '../kept/kept_stay';
import { openRoomScreen } from '../room_screen';
import { TestRoom } from '../testing';
import { sendAgain, sendPrivateMessage, sendWaitingMessages } from './outbox';
import { peer, write } from './testing';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
  // The server swallows one text, and knows the others.
  room.server.answers.DM_SEND = ({ data }) =>
    data?.text === 'lost' ? null : ['DM_SEND_OK', { id: 9 }];
});

function send(text: string): void {
  write(peer('Sara', 8), { clientId: text, delivery: { state: 'waiting' } });
  sendPrivateMessage({ toNameId: 8, roomNo: '7', text, clientMsgId: text });
}

const sent = () => room.server.dataOf('DM_SEND').map((data) => data?.clientMsgId);
const states = () =>
  model.room.privateLines.rows.map((line) => (line as PrivateMessage).delivery?.state);

test('a message that a living server never answers lets the next ones go on', async () => {
  send('lost');
  send('next');
  await room.device.clock.advance(60_000);
  expect(sent()).toEqual(['lost', 'lost', 'lost', 'next']);
  expect(states()).toEqual(['unanswered', 'sent']);

  room.server.answers.DM_SEND = () => ['DM_SEND_OK', { id: 10 }];
  sendAgain('lost');
  sendAgain('lost');
  await room.device.clock.advance(0);
  expect(sent().slice(4)).toEqual(['lost']);
  expect(states()).toEqual(['sent', 'sent']);
});

test('the echo of a message is its answer', async () => {
  const closeScreen = openRoomScreen();
  send('lost');
  send('next');
  const from = { nameId: 5, nickname: 'Nour' };
  const to = { nameId: 8, nickname: 'Sara' };
  await room.receive('DM_MSG', { id: 8, from, to, text: 'lost', clientMsgId: 'lost' });
  expect(sent()).toEqual(['lost', 'next']);
  expect(states()).toEqual(['sent', 'sent']);
  closeScreen();
});

test('connections that break, or are dead without a word, are no reason to give up', async () => {
  send('lost');
  for (let lost = 0; lost < 5; lost++) {
    await room.device.clock.advance(1000);
    room.server.connection.fail();
    await room.connect();
    sendWaitingMessages();
  }
  room.server.answers.PING = () => null;
  await room.device.clock.advance(60_000);
  expect(states()).toEqual(['waiting']);
});

test('what waited when the page ended goes out afterwards, once, and can still be given up', async () => {
  await room.keepStay();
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
  expect(sent().slice(3)).toEqual(['first', 'second']);
  expect(states()).toEqual(['unanswered', 'sent', 'sent']);

  room.server.answers.DM_SEND = () => ['DM_SEND_OK', { id: 10 }];
  sendAgain('lost');
  await room.device.clock.advance(0);
  expect(sent().slice(5)).toEqual(['lost']);
  expect(states()).toEqual(['sent', 'sent', 'sent']);
});

test('what waited here is not sent once more when it went on, and ended, in another page', async () => {
  room.disconnect();
  await room.keepStay();
  send('waiting');
  await room.device.clock.advance(300);
  room.device.copies.takeAll({ byForce: true });
  // There, the user leaves the room.
  room.device.boxes.secretBox('stays').content.clear();
  room.device.copies.elsewhere.clear();
  await room.device.clock.advance(5000);
  await keptStay.begin(true);
  await room.connect();
  sendWaitingMessages();
  await room.device.clock.advance(0);
  expect([sent(), states()]).toEqual([[], ['unanswered']]);
});
