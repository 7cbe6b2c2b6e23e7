/*
 * Checks the rules and the timing of `LudoGame` with a fake clock and scripted dice. A test queues
 * results in `throws`, rolls, and advances the clock by the exact sum of the delays that the game
 * uses: 42 ms per face shown, 420 before each action of the computer, 90 per step, 120 for leaving
 * the yard or moving in the home lane, and 900 when no move is possible. Changing a delay in the
 * game means changing these sums. Many tests set `progress` directly to skip the opening.
 */
import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../../../platform/fake/fake_platform';
import { setPlatform } from '../../../platform/platform';
import { stripIsolateMarks } from '../../../text/bidi';
import { isLudoInProgress, LudoGame, newLudo } from './ludo_game';
import { gameStatusText, playerStatusText } from './player_texts';

let device: FakePlatform;
/**
 * The results of the next rolls, oldest first; once it is empty, every roll gives 1. Tests may
 * assign a new array, because the die reads the variable at each roll.
 */
let throws: number[];
let game: LudoGame;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
  throws = [];
  game = newGame(2);
});

function newGame(players: number): LudoGame {
  // Each roll shows fourteen random numbers before the result.
  let shown = 0;
  return new LudoGame(newLudo('hard', players), () => {
    // A roll calls the die 15 times: `shown` runs from 1 to 14 for the faces, then wraps to 0 for
    // the result. A roll cut off halfway would put this counter out of step.
    shown = (shown + 1) % 15;
    return shown === 0 ? (throws.shift() ?? 1) : 3;
  });
}

const advance = (milliseconds: number) => device.clock.advance(milliseconds);
const progress = (player: number) => game.players[player]!.tokens.map((token) => token.progress);

/**
 * Expects an empty queue, since the value is added at its end. The clock stops at the moment the
 * roll settles, after 14 * 42 = 588 ms.
 */
async function roll(value: number) {
  throws.push(value);
  game.roll();
  await advance(14 * 42);
}

test('a six brings a token into play and earns another roll; if no move is possible, the turn ends', async () => {
  await roll(6);
  game.move(game.players[0]!.tokens[2]!);
  await advance(120);
  expect(progress(0)).toEqual([-1, -1, 0, -1]);
  expect(game).toMatchObject({ turn: 0, canRoll: true });
  game.restart();
  await roll(5);
  expect(game.turn).toBe(0);
  // A 5 can't bring a token out of the yard, so the turn passes after the 900 ms in which the user
  // sees the roll.
  await advance(900);
  expect(game.turn).toBe(1);
});

test("the third six in a row ends any player's turn, but sixes from earlier turns don't count", async () => {
  const [own, other] = game.players.map(({ tokens }) => tokens[0]!);
  const throwAndMove = async (value: number) => {
    await roll(value);
    game.move(own!);
    await advance(6 * 90);
  };
  // The computer's only token in play is too close to home to move by 3.
  other!.progress = 55;
  // The first six only brings the token to 0, so it ends on 0 + 6 + 1 = 7.
  for (const value of [6, 6, 1]) await throwAndMove(value);
  expect([own!.progress, game.turn]).toEqual([7, 1]);
  throws = [3];
  await advance(420 + 14 * 42 + 420);
  await throwAndMove(6);
  expect(game).toMatchObject({ turn: 0, canRoll: true });
  await throwAndMove(6);
  // The third six passes the turn as soon as the roll settles, so the token stays on 7 + 6 + 6 =
  // 19.
  await roll(6);
  expect([own!.progress, game.turn]).toEqual([19, 1]);
  throws = [6, 6, 6];
  // Both moves take 120 ms because they leave the yard: a token there scores 50, more than the one
  // just brought to 0. The third six ends the turn without a move.
  await advance(3 * (420 + 14 * 42) + 2 * (420 + 120));
  expect(game.turn).toBe(0);
});

test("a token that ends its move on an opponent's tokens captures them, and the player rolls again", async () => {
  const [own, other] = [game.players[0]!.tokens[0]!, game.players[1]!.tokens];
  own.progress = 20;
  // Green starts 26 cells further along the ring, so it is on cell 23 after 49 steps.
  other[0]!.progress = 49;
  other[1]!.progress = 49;
  await roll(3);
  game.move(own);
  // A second tap during the move does nothing.
  game.move(own);
  expect(own.progress).toBe(21);
  await advance(3 * 90);
  expect(progress(1)).toEqual([-1, -1, -1, -1]);
  expect(game).toMatchObject({ turn: 0, canRoll: true });
  // The capture restarted the 30-second limit. With nothing rolled there is no move to make for
  // the user, so the turn just passes.
  await advance(30_000);
  expect(game.turn).toBe(1);
});

test('a move that starts just before the time limit is completed before the turn ends', async () => {
  game.players[0]!.tokens[0]!.progress = 3;
  await roll(5);
  // The move lasts 5 * 90 = 450 ms and ends at 30,150 ms, past the limit, so it must cancel the
  // timer when it starts.
  await advance(29_700);
  game.move(game.players[0]!.tokens[0]!);
  await advance(5 * 90);
  expect([progress(0)[0], game.turn]).toEqual([8, 1]);
});

test.each([
  [3, [0, 2, 3]],
  [4, [0, 1, 2, 3]],
])(
  'in a game with %s players, the computer plays for everybody except the user',
  async (count, places) => {
    game = newGame(count);
    expect(game.players.map(({ corner }) => corner)).toEqual(places);
    const turns: number[] = [];
    await roll(1);
    // Nobody gets a six, so each computer turn lasts 420 + 588 + 420 = 1,428 ms. Checking every
    // 100 ms can't miss one, and 4 seconds per player cover a full round.
    for (let step = 0; step < 40 * count; step += 1) {
      await advance(100);
      if (turns.at(-1) !== game.turn) turns.push(game.turn);
    }
    // `keys()` gives positions in `players`, not corners: with three players the turns are 0, 1,
    // 2, 0.
    expect(turns.slice(0, count + 1)).toEqual([...places.keys(), 0]);
  },
);

test('restarting or winning the game cancels all moves that are still pending', async () => {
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
  // The last token is already home, but the winner is set only when the move ends 120 ms later.
  expect(stripIsolateMarks(gameStatusText(game))).toBe('Your turn');
  await advance(120);
  expect(game.winner?.isBot).toBe(false);
  await advance(60_000);
  expect(game.turn).toBe(0);
  expect(stripIsolateMarks(gameStatusText(game))).toBe('Winner: You');
  expect(game.players.map((player) => playerStatusText(game, player))).toEqual(['Over', 'Over']);
});

test('the game pauses while its page is hidden, and continues from the same state', async () => {
  const stop = game.run();
  game.players[0]!.tokens[0]!.progress = 3;
  await roll(5);
  await advance(29_000);
  stop();
  await advance(60_000);
  expect(game).toMatchObject({ turn: 0, thrown: 5 });

  // After returning, the user has the full time again. This time they leave during the move.
  const stopAgain = game.run();
  await advance(29_000);
  game.move(game.players[0]!.tokens[0]!);
  await advance(90);
  stopAgain();
  await advance(60_000);
  expect([progress(0)[0], game.turn]).toEqual([5, 0]);

  const last = game.run();
  // The old page closes only after the new one has opened.
  stopAgain();
  // One step was pending when the page closed. It starts again with its full 90 ms, so the three
  // remaining steps and the landing take 4 * 90 ms.
  await advance(4 * 90);
  expect([progress(0)[0], game.turn, game.isRolling]).toEqual([8, 1, false]);
  last();
  await advance(60_000);
  expect([game.turn, game.isRolling]).toEqual([1, false]);
  game.run();
  await advance(420);
  expect(game.isRolling).toBe(true);
});

test('the computer prefers bringing a token home to bringing a new one into play', async () => {
  for (const [index, at] of [-1, -1, -1, 51].entries()) {
    game.players[1]!.tokens[index]!.progress = at;
  }
  throws = [1, 6, 6];
  game.roll();
  await advance(14 * 42 + 900);
  // The fourth token scores 51 against 50 for one in the yard, and 51 + 6 = 57 brings it home.
  await advance(420 + 14 * 42 + 420 + 6 * 90);
  expect(progress(1)).toEqual([-1, -1, -1, 57]);
  await advance(420 + 14 * 42 + 420);
  expect(progress(1)).toEqual([0, -1, -1, 57]);
});

test("a saved game continues from its last step, whether it is the user's or the computer's turn", async () => {
  await roll(6);
  expect(isLudoInProgress(game)).toBe(false);
  game.move(game.players[0]!.tokens[0]!);
  expect(game.snapshot).toBeNull();
  await advance(120);
  expect(isLudoInProgress(game)).toBe(true);
  await roll(4);
  // The new die always gives 2, so the 4 can only come from the snapshot.
  game = new LudoGame(game.snapshot!, () => 2);
  expect(game).toMatchObject({ turn: 0, thrown: 4, dice: 4 });
  game.move(game.players[0]!.tokens[0]!);
  await advance(4 * 90);
  expect([progress(0), game.turn]).toEqual([[4, -1, -1, -1], 1]);
  game = new LudoGame(game.snapshot!, () => 2);
  // The constructor schedules the computer's roll itself, without a call to `run`. A 2 moves
  // nothing out of the yard, so the turn returns to the user.
  await advance(420 + 14 * 42 + 420);
  expect(game).toMatchObject({ turn: 0, canRoll: true });
});
