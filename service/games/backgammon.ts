/*
 * Implements backgammon as functions that take a state and return a new one, leaving the old one
 * unchanged. A roll fills `left` with the dice still to be played and `legal` with the steps
 * allowed at that moment; each move uses up one die and computes both again, until the turn passes
 * or a player has borne off everything. A requested move is merely looked up in `legal`, so the
 * rules about the bar, blocked points and the compulsory use of dice take effect where that list
 * is computed.
 */
import { integer, oneOf, optional } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { MoveOf, RollDie, Rules, Seat } from './rules';

const SIDES = ['A', 'B'] as const;
/**
 * BAR and OFF lie just outside the point indexes 0 to 23, so a step can be described with plain
 * numbers.
 */
const BAR = -1;
const OFF = 24;

const moves = {
  bg_roll: {},
  bg_move: { from: integer(BAR, 23), to: integer(0, OFF) },
  bg_pass: { reason: optional(oneOf('manual')) },
};

/**
 * A move with one die, from a point or the bar to a point or off the
 * board. Both players use the same numbering.
 */
interface Step {
  from: number;
  to: number;
  /**
   * Not implied by the other two fields: a rearmost checker on index 3 of the first side can be
   * borne off with a 4, a 5 or a 6.
   */
  die: number;
}

interface Position {
  /** The checkers on each point: positive for the first side, negative for the second. */
  points: number[];
  /**
   * Counts by seat, positive for both sides, unlike the signed points.
   */
  bar: [number, number];
}

interface BackgammonState extends Position {
  turn: Seat;
  phase: 'await_roll' | 'await_move' | 'ended';
  /**
   * The roll as thrown, which stays visible after the turn has passed. A double appears here as
   * two dice, but as four in `left`.
   */
  dice: number[];
  /** The dice that are still to be played. */
  left: number[];
  legal: Step[];
}

// The first side moves from point 24 down to 1 and off the board, the second in the opposite direction.
const sign = (seat: Seat) => (seat === 0 ? 1 : -1);
/**
 * A point holding -3 gives 3 for seat 1 and 0 for seat 0.
 */
const checkersOn = ({ points }: Position, seat: Seat, point: number) =>
  Math.max(0, points[point]! * sign(seat));
/** How many points a checker at this point has to move to leave the board. */
const distanceToOff = (seat: Seat, point: number) => (seat === 0 ? point + 1 : 24 - point);
const ownPoints = (position: Position, seat: Seat) =>
  position.points.flatMap((_, point) => (checkersOn(position, seat, point) ? [point] : []));

/** All steps that one die allows, regardless of the other dice. */
function stepsWith(position: Position, seat: Seat, die: number): Step[] {
  // One opposing checker can be hit; two or more block the point.
  const isOpen = (point: number) => checkersOn(position, 1 - seat, point) < 2;
  if (position.bar[seat]) {
    // A 1 enters at index 23 for seat 0 and at index 0 for seat 1. Returning here keeps the other
    // checkers still while one is on the bar.
    const to = seat === 0 ? 24 - die : die - 1;
    return isOpen(to) ? [{ from: BAR, to, die }] : [];
  }
  const points = ownPoints(position, seat);
  // Bearing off requires this to be at most 6. A checker of seat 0 on index 9 is 10 points away,
  // so it prevents bearing off for the whole side.
  const furthest = Math.max(...points.map((point) => distanceToOff(seat, point)));
  return points.flatMap((from) => {
    const pointsToGo = distanceToOff(seat, from);
    if (pointsToGo > die) {
      const to = from - die * sign(seat);
      return isOpen(to) ? [{ from, to, die }] : [];
    }
    // With a higher roll than needed, only the rearmost checker may be borne off.
    const canBearOff = furthest <= 6 && (pointsToGo === die || pointsToGo === furthest);
    return canBearOff ? [{ from, to: OFF, die }] : [];
  });
}

function applyStep({ points, bar }: Position, seat: Seat, { from, to }: Step): Position {
  const next = { points: [...points], bar: [...bar] as [number, number] };
  if (from === BAR) next.bar[seat]! -= 1;
  else next.points[from]! -= sign(seat);
  if (to === OFF) return next;
  // The hit checker must be removed before the arriving one is added, or 1 and -1 would cancel out
  // to an empty point.
  if (next.points[to] === -sign(seat)) {
    next.points[to] = 0;
    next.bar[1 - seat]! += 1;
  }
  next.points[to]! += sign(seat);
  return next;
}

/**
 * Removes a single occurrence, so the other dice of a double remain, and returns a copy.
 */
const without = (dice: number[], die: number) => dice.toSpliced(dice.indexOf(die), 1);

/** The maximum number of dice that can be played, in the best order. */
function countPlayable(
  position: Position,
  seat: Seat,
  dice: number[],
  cache = new Map<string, number>(),
): number {
  if (!dice.length) return 0;
  // The seat can be left out of the key because each cache serves one call of legalSteps, and thus
  // one seat.
  const key = `${position.points}|${position.bar}|${dice}`;
  const cached = cache.get(key);
  if (cached !== undefined) return cached;
  let maxPlayed = 0;
  for (const die of new Set(dice)) {
    for (const step of stepsWith(position, seat, die)) {
      const rest = countPlayable(applyStep(position, seat, step), seat, without(dice, die), cache);
      maxPlayed = Math.max(maxPlayed, 1 + rest);
      // Nothing can beat playing every die, so the search stops early.
      if (maxPlayed === dice.length) return maxPlayed;
    }
  }
  cache.set(key, maxPlayed);
  return maxPlayed;
}

/** As many dice as possible must be played. If only one can be, it must be the higher one. */
function legalSteps(position: Position, seat: Seat, dice: number[]): Step[] {
  const cache = new Map<string, number>();
  const maxPlayed = countPlayable(position, seat, dice, cache);
  // A step stays legal only if the dice left after it still allow maxPlayed - 1 further steps.
  // This rules out a first move that would waste a playable die.
  const steps = [...new Set(dice)].flatMap((die) =>
    stepsWith(position, seat, die).filter(
      (step) =>
        1 + countPlayable(applyStep(position, seat, step), seat, without(dice, die), cache) ===
        maxPlayed,
    ),
  );
  // If nothing can be played, `steps` is already empty and the filter below leaves it so. For a
  // double all dice are equal, and it removes nothing.
  if (maxPlayed > 1 || dice.length < 2) return steps;
  const highest = Math.max(...steps.map(({ die }) => die));
  return steps.filter(({ die }) => die === highest);
}

const hasBorneOffAll = (position: Position, seat: Seat) =>
  !position.bar[seat] && !ownPoints(position, seat).length;

function passTurn(state: BackgammonState): BackgammonState {
  return { ...state, turn: 1 - state.turn, phase: 'await_roll', left: [], legal: [] };
}

function rollDice(state: BackgammonState, rollDie: RollDie): BackgammonState {
  const dice = [rollDie(6), rollDie(6)];
  const left = dice[0] === dice[1] ? [...dice, ...dice] : dice;
  // The phase changes even if no step is legal. The turn then waits for bg_pass, whereas
  // moveChecker passes it on by itself.
  return { ...state, phase: 'await_move', dice, left, legal: legalSteps(state, state.turn, left) };
}

function moveChecker(state: BackgammonState, from: number, to: number): BackgammonState {
  const seat = state.turn;
  // If two dice would bear off the same checker, the one that comes first in `left` is used.
  const step = state.legal.find((legal) => legal.from === from && legal.to === to);
  if (!step) throw new Refusal('MOVE_NOT_LEGAL');
  const position = applyStep(state, seat, step);
  const left = without(state.left, step.die);
  const next = { ...state, ...position, left, legal: legalSteps(position, seat, left) };
  // Must come before the check for legal steps: a player without checkers has none, and the turn
  // would pass instead of ending the game.
  if (hasBorneOffAll(position, seat)) return { ...next, phase: 'ended', left: [], legal: [] };
  return next.legal.length ? next : passTurn(next);
}

export const backgammon: Rules<BackgammonState, MoveOf<typeof moves>> = {
  kind: 'bg',
  titleAr: 'طاولة الزهر',
  titleEn: 'Backgammon',
  config: {},
  moves,
  outOfTurnError: 'NOT_YOUR_TURN',
  seating: () => ({ min: 2, max: 2 }),

  begin() {
    const points = Array<number>(24).fill(0);
    // Each entry also places the mirrored checkers of the second side: two on 23 mean two of the
    // opponent's on 0. The counts add up to 15 per side.
    for (const [point, count] of [
      [23, 2],
      [12, 5],
      [7, 3],
      [5, 5],
    ] as const) {
      points[point] = count;
      points[23 - point] = -count;
    }
    return { points, bar: [0, 0], turn: 0, phase: 'await_roll', dice: [], left: [], legal: [] };
  },

  movers: ({ phase, turn }) => (phase === 'ended' ? [] : [turn]),

  play(state, move, _seat, rollDie) {
    const wanted = move.type === 'bg_roll' ? 'await_roll' : 'await_move';
    // An ended game matches neither phase, so every further move is refused here.
    if (state.phase !== wanted) throw new Refusal('MOVE_NOT_LEGAL');
    if (move.type === 'bg_roll') return rollDice(state, rollDie);
    if (move.type === 'bg_move') return moveChecker(state, move.from, move.to);
    if (state.legal.length) throw new Refusal('MOVE_POSSIBLE');
    return passTurn(state);
  },

  suggest({ phase, legal }, _seat, rollDie) {
    if (phase === 'await_roll') return { type: 'bg_roll' };
    if (!legal.length) return { type: 'bg_pass', reason: undefined };
    // The die counts from 1, the list from 0.
    const { from, to } = legal[rollDie(legal.length) - 1]!;
    return { type: 'bg_move', from, to };
  },

  winners: (state) => [0, 1].filter((seat) => hasBorneOffAll(state, seat)),

  describe(state, ids) {
    const [A, B] = state.bar;
    const winner = [0, 1].find((seat) => hasBorneOffAll(state, seat));
    return {
      points: state.points,
      bar: { A, B },
      dice: state.dice,
      moves: state.left,
      legal: state.legal.map(({ from, to, die }) => ({
        from: from === BAR ? 'bar' : from,
        to: to === OFF ? 'off' : to,
        die,
      })),
      seats: { A: ids[0], B: ids[1] },
      turn: SIDES[state.turn],
      phase: state.phase,
      winnerNameId: winner === undefined ? 0 : ids[winner],
    };
  },
};
