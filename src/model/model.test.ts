import { autorun } from 'mobx';
import { expect, test } from 'vitest';
import { userNameHexFor } from './members';
import { model } from './model';

test.each([
  ['4', '', '#CA0404'],
  ['4', '2', '#FF33EB'],
  ['4', '6', '#CA0404'],
  ['10', '3', '#FFFFFF'],
  ['11', '', '#000000'],
  [' 4', '2', '#000000'],
  ['constructor', '', '#000000'],
  ['4', 'constructor', '#CA0404'],
])('a nickname of rank %j and colour type %j is %s', (rank, colorType, colour) => {
  expect(userNameHexFor(rank, colorType)).toBe(colour);
});

test('leaving a room forgets the room and keeps the user', () => {
  model.MyNickname = 'Sara';
  model.room.RoomNo = '12';
  model.room.PrvNextId = 2003;
  const left = model.room;
  model.resetRoom();
  left.MyRank = '10';

  expect(model.room).toMatchObject({ RoomNo: '', MyRank: '', PrvNextId: 2000 });
  expect(model.room.threads.rows.map((thread) => thread.PrvName)).toEqual(['All']);
  expect(model.MyNickname).toBe('Sara');
});

test('a table redraws its readers at a repaint, not at every change', () => {
  const seen: number[] = [];
  const stop = autorun(() => {
    seen.push(model.room.threads.watched().length);
  });
  const thread = model.room.threads.rows[0]!;
  model.room.threads.append({ ...thread, PrvName: 'Omar' });
  model.room.threads.append({ ...thread, PrvName: 'Lina' });
  expect(seen).toEqual([1]);
  model.room.threads.repaint();
  expect(seen).toEqual([1, 3]);
  stop();
});
