import { expect, test } from 'vitest';
import { TestRoom } from '../testing';
import { playMove } from './games';

test('a move that the table has seen is done, also without an answer', async () => {
  const room = new TestRoom();
  await room.connect();
  const move = playMove('7', { type: 'ludo_roll' });
  await room.device.clock.advance(0);
  await room.receive('GAME_EVENT', { type: 'move', gameId: '7' });
  expect(await move).toMatchObject({ status: 'done' });
});

test('who joins the table meanwhile does not make a refused move one that was done', async () => {
  const room = new TestRoom();
  await room.connect();
  room.server.answers.GAME_ACTION = () => {
    void room.receive('GAME_EVENT', { type: 'join', gameId: '7' });
    return ['ERR', { code: 'NOT_YOUR_TURN' }];
  };
  const move = playMove('7', { type: 'ludo_roll' });
  await room.device.clock.advance(0);
  expect(await move).toMatchObject({ status: 'refused' });
});
