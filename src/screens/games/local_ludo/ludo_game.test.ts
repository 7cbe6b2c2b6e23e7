import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../../../platform/fake/fake_platform';
import { setPlatform } from '../../../platform/platform';
import { stripIsolateMarks } from '../../../text/bidi';
import { isLudoUnderWay, LudoGame, newLudo } from './ludo_game';
import { standOf, statusOf } from './player_words';

let device: FakePlatform;
let throws: number[];
let game: LudoGame;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
  throws = [];
  game = newGame(2);
});

function newGame(players: number): LudoGame {
  // Each throw shows fourteen faces before its own.
  let shown = 0;
  return new LudoGame(newLudo('hard', players), () => {
    shown = (shown + 1) % 15;
    return shown === 0 ? (throws.shift() ?? 1) : 3;
  });
}

const advance = (milliseconds: number) => device.clock.advance(milliseconds);
const progress = (player: number) => game.players[player]!.tokens.map((token) => token.progress);

async function roll(value: number) {
  throws.push(value);
  game.roll();
  await advance(14 * 42);
}

test('a six leaves the yard and earns another throw; without a move the turn passes', async () => {
  await roll(6);
  game.move(game.players[0]!.tokens[2]!);
  await advance(120);
  expect(progress(0)).toEqual([-1, -1, 0, -1]);
  expect(game).toMatchObject({ turn: 0, canRoll: true });
  game.restart();
  await roll(5);
  expect(game.turn).toBe(0);
  await advance(900);
  expect(game.turn).toBe(1);
});

test('the third six in a row costs the turn, whoever throws it, but not one of a later turn', async () => {
  const [own, other] = game.players.map(({ tokens }) => tokens[0]!);
  const throwAndMove = async (value: number) => {
    await roll(value);
    game.move(own!);
    await advance(6 * 90);
  };
  // The phone moves nothing with its threes.
  other!.progress = 55;
  for (const value of [6, 6, 1]) await throwAndMove(value);
  expect([own!.progress, game.turn]).toEqual([7, 1]);
  throws = [3];
  await advance(420 + 14 * 42 + 420);
  await throwAndMove(6);
  expect(game).toMatchObject({ turn: 0, canRoll: true });
  await throwAndMove(6);
  await roll(6);
  expect([own!.progress, game.turn]).toEqual([19, 1]);
  throws = [6, 6, 6];
  await advance(3 * (420 + 14 * 42) + 2 * (420 + 120));
  expect(game.turn).toBe(0);
});

test('a token walks cell by cell, captures where it lands and earns a throw', async () => {
  const [own, other] = [game.players[0]!.tokens[0]!, game.players[1]!.tokens];
  own.progress = 20;
  // Green starts 26 cells on: 49 steps bring it to cell 23.
  other[0]!.progress = 49;
  other[1]!.progress = 49;
  await roll(3);
  game.move(own);
  // A second tap on the way does nothing.
  game.move(own);
  expect(own.progress).toBe(21);
  await advance(3 * 90);
  expect(progress(1)).toEqual([-1, -1, -1, -1]);
  expect(game).toMatchObject({ turn: 0, canRoll: true });
  await advance(30_000);
  expect(game.turn).toBe(1);
});

test('a move in the last moment is the last of the turn', async () => {
  game.players[0]!.tokens[0]!.progress = 3;
  await roll(5);
  await advance(29_700);
  game.move(game.players[0]!.tokens[0]!);
  await advance(5 * 90);
  expect([progress(0)[0], game.turn]).toEqual([8, 1]);
});

test.each([
  [3, [0, 2, 3]],
  [4, [0, 1, 2, 3]],
])('of %s players the phone plays all but one, each in its turn', async (count, places) => {
  game = newGame(count);
  expect(game.players.map(({ place }) => place)).toEqual(places);
  const turns: number[] = [];
  await roll(1);
  for (let step = 0; step < 40 * count; step += 1) {
    await advance(100);
    if (turns.at(-1) !== game.turn) turns.push(game.turn);
  }
  expect(turns.slice(0, count + 1)).toEqual([...places.keys(), 0]);
});

test('nothing of a game that was restarted or won happens any more', async () => {
  game.players[0]!.tokens[0]!.progress = 3;
  await roll(4);
  game.move(game.players[0]!.tokens[0]!);
  game.restart();
  await advance(60_000);
  expect(progress(0)).toEqual([-1, -1, -1, -1]);
  expect(game).toMatchObject({ turn: 0, isMoving: false });

  for (const token of game.players[0]!.tokens) token.progress = 57;
  game.players[0]!.tokens[0]!.progress = 55;
  await roll(2);
  game.move(game.players[0]!.tokens[0]!);
  expect(stripIsolateMarks(standOf(game))).toBe('Your turn');
  await advance(120);
  expect(game.winner?.isBot).toBe(false);
  await advance(60_000);
  expect(game.turn).toBe(0);
  expect(stripIsolateMarks(standOf(game))).toBe('Winner: You');
  expect(game.players.map((player) => statusOf(game, player))).toEqual(['Over', 'Over']);
});

test('a game waits while nobody looks, and goes on where it stood', async () => {
  const stop = game.play();
  game.players[0]!.tokens[0]!.progress = 3;
  await roll(5);
  await advance(29_000);
  stop();
  await advance(60_000);
  expect(game).toMatchObject({ turn: 0, thrown: 5 });

  // Whoever comes back has the whole time for their move. This one leaves while the token walks.
  const stopAgain = game.play();
  await advance(29_000);
  game.move(game.players[0]!.tokens[0]!);
  await advance(90);
  stopAgain();
  await advance(60_000);
  expect([progress(0)[0], game.turn]).toEqual([5, 0]);

  const last = game.play();
  // The page that the user has left goes after the new one has come.
  stopAgain();
  await advance(4 * 90);
  expect([progress(0)[0], game.turn, game.isRolling]).toEqual([8, 1, false]);
  last();
  await advance(60_000);
  expect([game.turn, game.isRolling]).toEqual([1, false]);
  game.play();
  await advance(420);
  expect(game.isRolling).toBe(true);
});

test('the phone brings a token home rather than start another', async () => {
  for (const [index, at] of [-1, -1, -1, 51].entries()) {
    game.players[1]!.tokens[index]!.progress = at;
  }
  throws = [1, 6, 6];
  game.roll();
  await advance(14 * 42 + 900);
  await advance(420 + 14 * 42 + 420 + 6 * 90);
  expect(progress(1)).toEqual([-1, -1, -1, 57]);
  await advance(420 + 14 * 42 + 420);
  expect(progress(1)).toEqual([0, -1, -1, 57]);
});

test('a game that was kept goes on from its last step, whoever has the turn', async () => {
  await roll(6);
  expect(isLudoUnderWay(game)).toBe(false);
  game.move(game.players[0]!.tokens[0]!);
  expect(game.stand).toBeNull();
  await advance(120);
  expect(isLudoUnderWay(game)).toBe(true);
  await roll(4);
  game = new LudoGame(game.stand!, () => 2);
  expect(game).toMatchObject({ turn: 0, thrown: 4, dice: 4 });
  game.move(game.players[0]!.tokens[0]!);
  await advance(4 * 90);
  expect([progress(0), game.turn]).toEqual([[4, -1, -1, -1], 1]);
  game = new LudoGame(game.stand!, () => 2);
  await advance(420 + 14 * 42 + 420);
  expect(game).toMatchObject({ turn: 0, canRoll: true });
});
