/*
 * Tests the games on two levels: the rules alone, by feeding states and fixed dice into them, and
 * whole tables, with seats, stakes and waiting times. Random games use a seeded generator, so a
 * failure can be repeated. Every test gets a fresh room and a purse in which all balances start at
 * zero, which makes the sum of all balances show whether stakes are still held. Tables are told
 * the time through tick, so waiting is simulated by passing a later time instead of sleeping.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { Refusal } from '../protocol/refusal';
import type { Member } from '../rooms/member';
import { Room } from '../rooms/room';
import { backgammon } from './backgammon';
import { type AnyRules, gameKinds } from './kinds';
import { ludo } from './ludo';
import type { RollDie } from './rules';
import { Stakes } from './stakes';
import { Table } from './table';
import { ticTacToe } from './tic_tac_toe';

const GAMES = 1000;
/**
 * The wheel and the random draw are cut off after this many moves, since the loop can't rely on
 * them to reach an end.
 */
const ENDLESS_MOVES = 60;

/** A random number generator that returns the same sequence in every run. */
function seeded(seed: number): RollDie {
  let state = seed;
  return (sides) => {
    // The product stays far below 2^53, so it is exact. The seed must not be 0, or the state would
    // remain 0 and every roll would be 1. Otherwise the quotient lies between 0 and 1, and the
    // result between 1 and `sides`.
    state = (state * 48_271) % 2_147_483_647;
    return 1 + Math.floor((state / 2_147_483_647) * sides);
  };
}

/**
 * Keeps balances without checking whether somebody can afford a payment, so they may become
 * negative. While two stakes of 10 are held, the total is -20; after a payout or refund it is back
 * at 0.
 */
class Purse {
  readonly coins = new Map<number, number>();
  pay(nameId: number, coins: number) {
    this.deposit(nameId, -coins);
  }
  deposit(nameId: number, coins: number) {
    this.coins.set(nameId, (this.coins.get(nameId) ?? 0) + coins);
  }
  get total() {
    return [...this.coins.values()].reduce((sum, coins) => sum + coins, 0);
  }
}

let room: Room;
let purse: Purse;

beforeEach(() => {
  room = new Room({ number: '1', networkId: '1', nameAr: '', nameEn: '', staff: [] });
  purse = new Purse();
});

function addMember(nameId: number): Member {
  // Has just the two fields that these tests need. The cast hides the missing ones from the type
  // checker, so code that starts to use another field of a member fails only at run time.
  const member = { nameId, nickname: `P${nameId}` } as Member;
  room.members.set(nameId, member);
  return member;
}

/**
 * Seats people with the name IDs 1, 2 and so on, then the bots. In games with a lobby everybody
 * then reports ready, which has to come last because the game starts as soon as nobody is left to
 * wait for.
 */
function tableOf(rules: AnyRules, config: Record<string, unknown>, people: number): Table {
  const table = new Table('1', room, rules, config, purse);
  for (let nameId = 1; nameId <= people; nameId += 1) table.sit(addMember(nameId));
  for (let bots = Number(config.bots ?? 0); bots > 0; bots -= 1) table.addBot();
  if (rules.hasLobby) {
    for (let nameId = 1; nameId <= people; nameId += 1) {
      table.act(nameId, { type: `${rules.kind}_ready`, ready: true }, seeded(1));
    }
  }
  return table;
}

// biome-ignore lint/suspicious/noExplicitAny: parsed without types, like in a client.
const stateOf = (table: Table): any => JSON.parse(JSON.stringify(table)).state;

/**
 * The fields that randomMove reads, across several games. A state has just those that its own game
 * uses; `board`, for instance, is read for tic-tac-toe alone.
 */
interface Played {
  phase: string;
  legal: unknown[];
  board: (number | null)[];
}

/** A random legal move. */
function randomMove(kind: string, state: Played, rollDie: RollDie): { type: string } {
  // Needs a non-empty list: the die yields 1 to the number of options, hence the subtraction.
  const any = <T>(options: T[]) => options[rollDie(options.length) - 1]!;
  if (kind === 'wheel') return { type: 'wheel_spin' };
  if (kind === 'rng') return { type: 'rng_draw' };
  if (kind === 'xo') {
    const free = state.board.flatMap((owner, idx) => (owner === null ? [idx] : []));
    return { type: 'xo_move', idx: any(free) } as { type: string };
  }
  if (state.phase === 'await_roll') return { type: `${kind}_roll` };
  // For Ludo, `legal` holds token indexes; for backgammon, it holds steps.
  if (kind === 'ludo') return { type: 'ludo_move', tokenIndex: any(state.legal) } as never;
  // Backgammon can wait for a move when none is legal. Passing is then the one thing its rules
  // accept.
  return state.legal.length
    ? { ...(any(state.legal) as object), type: 'bg_move' }
    : { type: 'bg_pass' };
}

test.each([
  ['ludo', { mode: 'classic' }, 2],
  ['ludo', { mode: 'coins' }, 3],
  ['ludo', { mode: 'team2v2' }, 4],
  ['xo', {}, 2],
  ['bg', {}, 2],
  ['wheel', {}, 3],
  ['rng', { min: 5, max: 9 }, 2],
])(
  'a thousand random games of %s with %j never get stuck, and pay out exactly what was staked',
  (kind, config, players) => {
    const rules = gameKinds.find((known) => known.kind === kind)!;
    const isEndless = kind === 'wheel' || kind === 'rng';
    for (let game = 1; game <= GAMES; game += 1) {
      const rollDie = seeded(game);
      let state = rules.begin(config, players);
      for (let moves = 0; ; moves += 1) {
        const [mover] = rules.movers(state, players);
        // No mover means that the game is over.
        if (mover === undefined || (isEndless && moves === ENDLESS_MOVES)) break;
        // Turns a game that goes round in circles into a failure that names its seed, instead of a
        // test that hangs.
        if (moves > 20_000) throw new Error(`Game ${game} does not end`);
        state = rules.play(state, randomMove(kind, state as Played, rollDie), mover, rollDie);
      }
      const stakes = new Stakes(purse, 7);
      // Name IDs start at 0 here so that they match the seat numbers in `winners`.
      for (let nameId = 0; nameId < players; nameId += 1) stakes.take(nameId);
      expect(purse.total).toBe(-7 * players);
      stakes.settle(rules.winners?.(state) ?? []);
      // Returns the stakes of games without a winner. After a payout it must do nothing, or the
      // total would rise above zero.
      stakes.refund();
      expect(purse.total).toBe(0);
    }
  },
  60_000,
);

test('a thousand rounds of rock, paper, scissors are all counted', () => {
  const table = tableOf(gameKinds.find(({ kind }) => kind === 'rps')!, {}, 2);
  const rollDie = seeded(3);
  const choose = (who: number) =>
    table.act(
      who,
      { type: 'rps_choose', choice: ['rock', 'paper', 'scissors'][rollDie(3) - 1] },
      rollDie,
    );
  for (let round = 1; round <= GAMES; round += 1) {
    choose(1);
    // The first player's choice stands until the second has chosen, which completes the round.
    expect(() => choose(1)).toThrow(new Refusal('ALREADY_CHOSEN'));
    choose(2);
  }
  const { round, score } = stateOf(table).rps;
  // `round` is the number of the round being played, starting at 1, so it is one ahead of the
  // finished ones.
  expect(round).toBe(GAMES + 1);
  expect(score.A + score.B + score.ties).toBe(GAMES);
  // Each outcome should occur in about a third of the rounds, or 333 times. The limit of 250
  // leaves room for chance but exposes an outcome that is counted wrongly.
  expect(Math.min(score.A, score.B, score.ties)).toBeGreaterThan(GAMES / 4);
});

describe('illegal moves', () => {
  // Checks the error code and also that the serialized table is the same as before, so a move that
  // is refused halfway through, after changing something, fails the test.
  const refuses = (table: Table, who: number, action: Record<string, unknown>, code: string) => {
    const before = JSON.stringify(table);
    expect(() => table.act(who, action, seeded(1))).toThrow(expect.objectContaining({ code }));
    expect(JSON.stringify(table)).toBe(before);
  };

  test('tic-tac-toe rejects illegal moves without changing the game', () => {
    const alone = tableOf(ticTacToe, {}, 1);
    refuses(alone, 1, { type: 'xo_move', idx: 0 }, 'NEED_2_PLAYERS');
    const table = tableOf(ticTacToe, {}, 2);
    // Member 9 watches without a seat, while 8 below is unknown to the table. The two get
    // different refusals.
    table.watch(addMember(9));
    refuses(table, 2, { type: 'xo_move', idx: 0 }, 'NOT_YOUR_TURN');
    refuses(table, 9, { type: 'xo_move', idx: 0 }, 'SPECTATOR');
    refuses(table, 8, { type: 'xo_move', idx: 0 }, 'NOT_AT_TABLE');
    // The cells are numbered 0 to 8, so 9 already fails as a field, before the rules of the game
    // are consulted.
    refuses(table, 1, { type: 'xo_move', idx: 9 }, 'BAD_REQUEST');
    refuses(table, 1, { type: 'ludo_roll' }, 'BAD_REQUEST');
    refuses(table, 2, { type: 'xo_reset' }, 'NOT_ALLOWED');
    // Leaves the first player one cell short of the top row, and on turn again after four moves.
    // The next attempt is therefore refused because of the taken cell and not because of the turn.
    for (const [who, idx] of [
      [1, 0],
      [2, 3],
      [1, 1],
      [2, 4],
    ] as const) {
      table.act(who, { type: 'xo_move', idx }, seeded(1));
    }
    refuses(table, 1, { type: 'xo_move', idx: 0 }, 'CELL_TAKEN');
    table.act(1, { type: 'xo_move', idx: 2 }, seeded(1));
    expect(stateOf(table).xo.winner).toBe('X');
    refuses(table, 2, { type: 'xo_move', idx: 5 }, 'NOT_ACTIVE');
    table.act(2, { type: 'xo_reset' }, seeded(1));
    // join() writes null as an empty string, so an empty result means that no cell is taken.
    expect(stateOf(table).xo.board.join('')).toBe('');
  });

  test('Ludo rejects illegal moves without changing the game', () => {
    const table = tableOf(ludo, {}, 2);
    refuses(table, 1, { type: 'ludo_move', tokenIndex: 0 }, 'MOVE_NOT_LEGAL');
    refuses(table, 1, { type: 'ludo_move', tokenIndex: 4 }, 'BAD_REQUEST');
    refuses(table, 2, { type: 'ludo_roll' }, 'NOT_YOUR_TURN');
    // With a six a token can leave the yard, so the turn stays and the game waits for a move. That
    // is why a second roll is refused.
    table.act(1, { type: 'ludo_roll' }, () => 6);
    refuses(table, 1, { type: 'ludo_roll' }, 'MOVE_NOT_LEGAL');
  });
});

describe('Ludo', () => {
  type State = Parameters<typeof ludo.play>[0];
  // Starts from a fresh game and replaces selected fields. The number of players follows from the
  // given tokens, and is 2 without them.
  const state = (change: Partial<State>): State => ({
    ...ludo.begin({}, change.tokens?.length ?? 2),
    ...change,
  });
  const roll = (from: State, dice: number) =>
    ludo.play(from, { type: 'ludo_roll' }, from.turn, () => dice);
  const moves = (from: State, tokenIndex: number) =>
    ludo.play(from, { type: 'ludo_move', tokenIndex }, from.turn, () => 1);

  test('only a six brings a token out of the yard, and a six earns another roll', () => {
    expect(roll(state({}), 5)).toMatchObject({ turn: 1, phase: 'await_roll' });
    const left = moves(roll(state({}), 6), 2);
    // -1 is the yard and 0 the first cell on the track. The empty object leaves the other seat's
    // tokens unchecked.
    expect(left).toMatchObject({ turn: 0, phase: 'await_roll', tokens: [[-1, -1, 0, -1], {}] });
  });

  test('the third six in a row ends the turn', () => {
    expect(roll(state({ sixes: 2 }), 6)).toMatchObject({ turn: 1, sixes: 0, legal: [] });
  });

  test('a token can reach home only with the exact number', () => {
    const tokens = [
      [55, 57, 57, 50],
      [0, -1, -1, -1],
    ];
    // Home is position 57. A 3 would take the token on 55 to 58, so only the one on 50 can move.
    expect(roll(state({ tokens }), 3).legal).toEqual([3]);
    const home = moves(roll(state({ tokens }), 2), 0);
    // The turn goes to seat 1: reaching home with a 2 earns no further roll.
    expect(home).toMatchObject({ turn: 1, last: { type: 'token_home' } });
  });

  test('a token that lands on opponents sends them all back to the yard, except on a safe cell', () => {
    // Seat 1 starts 13 cells further along the ring, so position 7 of seat 1 is position 20 of seat 0.
    const tokens = [
      [18, 19, -1, -1],
      [7, 7, 8, -1],
    ];
    // 18 + 2 = 20, where both tokens on position 7 of seat 1 stand. Its third token, on position
    // 8, is one cell further and stays. The capture earns another roll, so the turn remains with
    // seat 0.
    const captured = moves(roll(state({ tokens }), 2), 0);
    expect(captured).toMatchObject({ turn: 0, last: { type: 'capture' } });
    expect(captured.tokens[1]).toEqual([-1, -1, 8, -1]);
    // 19 + 2 = 21, which is position 8 of seat 1. This is a safe cell, so both tokens share it.
    expect(moves(roll(state({ tokens }), 2), 1).tokens[1]).toEqual([7, 7, 8, -1]);
  });

  test('partners do not capture each other, and win together', () => {
    const home = [57, 57, 57, 57];
    const tokens = [
      [57, 57, 57, 55],
      [3, -1, -1, -1],
      [56, 57, 57, 57],
      [0, 0, 0, 0],
    ];
    // Seat 0 brings its last token home, 55 + 2 = 57, but the game goes on because its partner in
    // seat 2 still has a token on 56.
    const first = moves(roll(state({ mode: 'team2v2', tokens }), 2), 3);
    expect(first).toMatchObject({ phase: 'await_roll', turn: 1 });
    // Hands the turn directly to seat 2, skipping seat 1, so that a 1 finishes the team's last
    // token.
    const last = moves(roll({ ...first, turn: 2 }, 1), 0);
    expect(last).toMatchObject({ phase: 'ended', tokens: [home, {}, home, {}] });
    expect(ludo.winners?.(last)).toEqual([0, 2]);
  });
});

describe('backgammon', () => {
  type State = Parameters<typeof backgammon.play>[0];
  // Both arguments take positive counts by point index; the opponent's are negated here. Unless
  // changed afterwards, seat 0 is to move.
  const position = (
    ownCheckers: Record<number, number>,
    opponentCheckers: Record<number, number>,
  ): State => {
    const points = Array<number>(24).fill(0);
    for (const [point, count] of Object.entries(ownCheckers)) points[Number(point)] = count;
    for (const [point, count] of Object.entries(opponentCheckers)) points[Number(point)] = -count;
    return { ...backgammon.begin({}, 2), points };
  };
  const rollDice = (from: State, ...dice: number[]) => {
    const left = [...dice];
    return backgammon.play(from, { type: 'bg_roll' }, from.turn, () => left.shift()!);
  };
  // Writes a step as from>to:die, where -1 is the bar and 24 is off the board.
  const steps = ({ legal }: State) => legal.map(({ from, to, die }) => `${from}>${to}:${die}`);

  test('a checker on the bar must enter before other checkers move, and waits while its points are blocked', () => {
    const waiting = { ...position({ 5: 2 }, { 23: 2, 20: 1 }), bar: [1, 0] as [number, number] };
    // A 1 would enter at index 23, which two opposing checkers block. A 4 enters at 20, where a
    // single one can be hit. The checkers on 5 get no step yet, although the 1 would suit them.
    expect(steps(rollDice(waiting, 1, 4))).toEqual(['-1>20:4']);
    const blocked = rollDice(waiting, 1, 1);
    expect(blocked).toMatchObject({ phase: 'await_move', legal: [] });
    const passed = backgammon.play(blocked, { type: 'bg_pass', reason: 'manual' }, 0, () => 1);
    expect(passed).toMatchObject({ turn: 1, phase: 'await_roll' });
  });

  test('both dice must be played if possible, otherwise the higher one', () => {
    // In the first position, the 2 is blocked. In the second, either die can be played, but not both.
    const one = position({ 10: 1 }, { 3: 2, 8: 2, 5: 0 });
    expect(steps(rollDice(one, 2, 5))).toEqual(['10>5:5']);
    const either = position({ 10: 1 }, { 3: 2 });
    // 10 to 8 leaves a 5 that leads to the blocked 3, and 10 to 5 leaves a 2 that leads there as
    // well. Just one die can be played, so it has to be the 5.
    expect(steps(rollDice(either, 2, 5))).toEqual(['10>5:5']);
  });

  test('with a higher roll than needed, only the rearmost checker may be borne off', () => {
    const home = position({ 3: 1, 1: 1 }, { 23: 1 });
    // The checker on 1 could also leave with a 6, but only after the one on 3, which is further
    // back.
    expect(steps(rollDice(home, 6, 6))).toEqual(['3>24:6']);
    const early = position({ 3: 1, 9: 1 }, { 23: 1 });
    // The 4 fits the checker on 3 exactly, but the one on 9 is still outside the last six points,
    // so nothing may be borne off.
    expect(steps(rollDice(early, 4, 4))).toEqual(['9>5:4']);
  });
});

describe('the people at a table', () => {
  test('a game in which the service moves for all players pays the winner only once', () => {
    const table = tableOf(ludo, { stake: 10, bots: 1 }, 2);
    // Hands the moves of both people to the service, so the loop below can finish the game with
    // ticks alone.
    for (const nameId of [1, 2]) table.act(nameId, { type: 'ludo_auto' }, seeded(1));
    const rollDie = seeded(5);
    while (table.status === 'active') table.tick(Date.now(), rollDie);
    const { winnerNameId, payouts, economyStatus } = stateOf(table).ludo;
    // Must have no effect after the stakes were settled or refunded; the total of zero confirms
    // it.
    table.refundStakes();
    expect(purse.total).toBe(0);
    // Bots have negative IDs and pay no stake. If a person wins, they get both stakes, 2 × 10 =
    // 20; if the bot wins, each person gets their 10 back.
    const isPersonal = winnerNameId > 0;
    expect(economyStatus).toBe(isPersonal ? 'settled' : 'refunded');
    expect(payouts).toEqual(isPersonal ? { [winnerNameId]: 20 } : { 1: 10, 2: 10 });
  });

  const secondsFromNow = (seconds: number) => Date.now() + seconds * 1000;

  test('the service moves immediately for bots, and after a delay for absent or slow players', () => {
    const table = tableOf(ludo, { bots: 1, stake: 10 }, 1);
    const turn = () => stateOf(table).ludo.seats[stateOf(table).ludo.turnIdx];
    // The die always shows 5, so no token ever leaves the yard and each move of the service simply
    // passes the turn. tick returns false as long as there is nothing to do.
    expect(table.tick(secondsFromNow(1), () => 5)).toBe(false);
    expect(table.tick(secondsFromNow(61), () => 5)).toBe(true);
    expect(turn()).toBe(-1);
    expect(table.tick(secondsFromNow(0), () => 5)).toBe(true);
    expect(turn()).toBe(1);
    const gone = room.members.get(1)!;
    room.members.delete(1);
    // This tick reports a change because the absence is noticed, not because of a move. The move
    // follows at 6 seconds, long before the 60 that a present player gets.
    expect(table.tick(secondsFromNow(1), () => 5)).toBe(true);
    expect(table.describeFor(1)).toMatchObject({ myRole: 'player', myOffline: true });
    expect(table.tick(secondsFromNow(6), () => 5)).toBe(true);
    expect(turn()).toBe(-1);
    table.tick(secondsFromNow(130), () => 5);
    expect(table.describeFor(1)).toMatchObject({ myRole: 'player', myOffline: true });
    room.members.set(1, gone);
    table.sit(gone);
    expect(table.describeFor(1)).toMatchObject({ myOffline: false });
    // The stake remains held through the whole absence.
    expect(purse.total).toBe(-10);
    table.leave(1);
    expect(table.describeFor(1)).toMatchObject({ myRole: '' });
    expect(table.isDeserted).toBe(true);
    table.refundStakes();
    expect(purse.total).toBe(0);
  });

  test('a slow player does not lose their turn because of a short absence', () => {
    const table = tableOf(ludo, {}, 2);
    room.members.delete(1);
    table.tick(secondsFromNow(20), () => 5);
    addMember(1);
    // The player is back before the service has moved, so the shorter delay for absent players no
    // longer applies.
    table.tick(secondsFromNow(21), () => 5);
    expect(stateOf(table).ludo.turnIdx).toBe(0);
  });

  test('a player who returns to the room counts as present at the table, even before opening the game', () => {
    const table = new Table('1', room, ludo, {}, purse);
    const owner = addMember(1);
    table.sit(owner);
    room.members.delete(1);
    table.tick(secondsFromNow(0), () => 5);
    // Puts the member back into the room without calling sit. The next tick has to notice the
    // return, or the seat would count as abandoned by second 130.
    room.members.set(1, owner);
    table.tick(secondsFromNow(3), () => 5);
    expect(table.describeFor(1)).toMatchObject({ myOffline: false });
    table.tick(secondsFromNow(130), () => 5);
    expect(table.isDeserted).toBe(false);
  });

  test('a player can leave a running game and return to their seat, but gains no extra time for the move', () => {
    const table = tableOf(ludo, {}, 2);
    // Only Date is faked, and set to 59 seconds after the start. The final tick, 2 seconds later,
    // is thus at 61: it moves only if leaving and returning did not restart the waiting time.
    vi.useFakeTimers({ toFake: ['Date'], now: secondsFromNow(59) });
    onTestFinished(() => void vi.useRealTimers());
    table.leave(1);
    expect(table.describeFor(1)).toMatchObject({ myRole: 'player', myOffline: true });
    table.sit(room.members.get(1)!);
    expect(table.describeFor(1)).toMatchObject({ myRole: 'player', myOffline: false });
    expect(table.tick(secondsFromNow(2), () => 5)).toBe(true);
  });

  test('the service moves for players who keep others waiting at the wheel or in rock, paper, scissors', () => {
    const rulesOf = (wanted: string) => gameKinds.find(({ kind }) => kind === wanted)!;
    const wheel = tableOf(rulesOf('wheel'), {}, 1);
    // Nobody else is waiting at the table, so the service does not spin for a lone player.
    expect(wheel.tick(secondsFromNow(61), seeded(1))).toBe(false);
    wheel.sit(addMember(2));
    expect(wheel.tick(secondsFromNow(59), seeded(1))).toBe(false);
    expect(wheel.tick(secondsFromNow(61), seeded(1))).toBe(true);
    expect(stateOf(wheel).wheel).toMatchObject({ spins: 1, turnNameId: 2 });

    const rounds = tableOf(rulesOf('rps'), {}, 2);
    // As long as neither has chosen, nobody is being kept waiting. After the choice of player 2,
    // the service chooses for player 1 and the round is completed.
    expect(rounds.tick(secondsFromNow(61), seeded(1))).toBe(false);
    rounds.act(2, { type: 'rps_choose', choice: 'rock' }, seeded(1));
    expect(rounds.tick(secondsFromNow(61), seeded(1))).toBe(true);
    expect(stateOf(rounds).rps).toMatchObject({ round: 2, result: { b: 'rock' } });
    expect(rounds.tick(secondsFromNow(61), seeded(1))).toBe(false);
  });

  test('an open-ended game is closed if nobody has played for half an hour', () => {
    const wheel = tableOf(gameKinds.find(({ kind }) => kind === 'wheel')!, {}, 2);
    // The service spins for the slow player, but this must not count as activity: otherwise the
    // table would have been idle for just 101 seconds at 1801.
    expect(wheel.tick(secondsFromNow(1700), seeded(1))).toBe(true);
    expect(wheel.isOutdated(secondsFromNow(1700))).toBe(false);
    expect(wheel.isOutdated(secondsFromNow(1801))).toBe(true);
  });

  test('a game starts when the only player who was not ready leaves', () => {
    const table = new Table('1', room, ludo, {}, purse);
    for (const nameId of [1, 2, 3]) table.sit(addMember(nameId));
    for (const nameId of [1, 2]) {
      table.act(nameId, { type: 'ludo_ready', ready: true }, seeded(1));
    }
    expect(table.status).toBe('lobby');
    // Readiness has to be checked again when somebody leaves, since nobody else will send another
    // ready message.
    table.leave(3);
    expect(table.status).toBe('active');
  });

  test('a player who leaves before the start gets the stake back', () => {
    const table = new Table('1', room, ludo, { stake: 30 }, purse);
    table.sit(addMember(1));
    table.sit(addMember(2));
    table.leave(2);
    // The entry with 0 shows that player 2 paid and was refunded; without a payment there would be
    // no entry at all.
    expect([...purse.coins]).toEqual([
      [1, -30],
      [2, 0],
    ]);
  });
});
