import { autorun } from 'mobx';
import { expect, test } from 'vitest';
import { rankColor } from './members';
import { model } from './model';

test.each([
  [4, '', '#CA0404'],
  [4, '2', '#FF33EB'],
  [4, '6', '#CA0404'],
  [10, '3', '#FFFFFF'],
  [11, '', '#000000'],
  [4, 'constructor', '#CA0404'],
])('a nickname of rank %i and colour type %j is %s', (rank, colorType, colour) => {
  expect(rankColor(rank, colorType)).toBe(colour);
});

test('leaving a room forgets the room and keeps the user', () => {
  model.ownNickname = 'Sara';
  model.room.number = '12';
  model.room.nextConversationId = 2003;
  const left = model.room;
  model.resetRoom();
  left.ownRank = 10;

  expect(model.room).toMatchObject({ number: '', ownRank: 0, nextConversationId: 2000 });
  expect(model.room.conversations.rows.map((conversation) => conversation.peerNickname)).toEqual([
    'All',
  ]);
  expect(model.ownNickname).toBe('Sara');
});

test('a table redraws its readers at a repaint, not at every change', () => {
  const seen: number[] = [];
  const stop = autorun(() => {
    seen.push(model.room.conversations.watched().length);
  });
  const conversation = model.room.conversations.rows[0]!;
  model.room.conversations.append({ ...conversation, peerNickname: 'Omar' });
  model.room.conversations.append({ ...conversation, peerNickname: 'Lina' });
  expect(seen).toEqual([1]);
  model.room.conversations.repaint();
  expect(seen).toEqual([1, 3]);
  stop();
});
