/*
 * Checks how a game move ends when table events arrive around its answer. The user's own move
 * event settles it as done, while other events leave it to end unanswered or refused.
 */
import { expect, test } from 'vitest';
import { TestRoom } from '../testing';
import { playMove } from './games';

test('a move that the table has seen is done, also without an answer', async () => {
  const room = new TestRoom();
  await room.connect();
  const move = playMove('7', { type: 'ludo_roll' });
  // Lets the move get under way before the event arrives.
  await room.device.clock.advance(0);
  await room.receive('GAME_EVENT', { type: 'move', gameId: '7', actor: { nameId: 5 } });
  expect(await move).toMatchObject({ status: 'done' });
});

test.each([
  ['somebody joins', { type: 'join' }],
  ['another player moves', { type: 'move', actor: { nameId: 9 } }],
  ['the server does not say who moves', { type: 'move' }],
])('while %s, the own move keeps its own answer', async (_, event) => {
  const room = new TestRoom();
  await room.connect();
  const roll = async () => {
    const move = playMove('7', { type: 'ludo_roll' });
    await room.device.clock.advance(0);
    await room.receive('GAME_EVENT', { ...event, gameId: '7' });
    // No answer is set up yet, so this wait is what ends the move as unanswered.
    await room.device.clock.advance(12_000);
    return move;
  };
  expect(await roll()).toMatchObject({ status: 'unanswered' });
  // The event is sent ahead of the refusal, which must still decide the outcome.
  room.server.answers.GAME_ACTION = () => {
    void room.receive('GAME_EVENT', { ...event, gameId: '7' });
    return ['ERR', { code: 'NOT_YOUR_TURN' }];
  };
  expect(await roll()).toMatchObject({ status: 'refused' });
});
