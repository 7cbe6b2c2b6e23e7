/*
 * Keeps a range and a short history of draws, and lets any seat draw at any time. The range is
 * checked once at the start, and each draw then adds one number to the history, without turns, a
 * winner or an end.
 */
import { integer, optional } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { MoveOf, Rules } from './rules';

const MAX_DRAWS = 30;
const moves = { rng_draw: {} };
const bound = optional(integer(-1_000_000, 1_000_000));

interface RngState {
  min: number;
  max: number;
  /** The oldest draw first. */
  draws: number[];
}

/** Draws random numbers for everybody at the table. */
export const numberDraw: Rules<RngState, MoveOf<typeof moves>> = {
  kind: 'rng',
  titleAr: 'سحب رقم',
  titleEn: 'Number draw',
  config: { min: bound, max: bound },
  moves,
  outOfTurnError: 'NOT_YOUR_TURN',
  seating: () => ({ min: 1, max: 50 }),

  begin(config) {
    const { min = 1, max = 100 } = config as { min?: number; max?: number };
    // A single given bound is checked against the other's default: a `min` of 200 alone is
    // refused, because `max` is then 100.
    if (min > max) throw new Refusal('BAD_REQUEST', 'min: above max');
    return { min, max, draws: [] };
  },

  movers: (_state, seats) => Array.from({ length: seats }, (_, seat) => seat),

  play({ min, max, draws }, _move, _seat, rollDie) {
    // Both bounds can be drawn. For 5 to 8 the die has 4 sides, and a roll of 3 gives 4 + 3 = 7.
    const value = min - 1 + rollDie(max - min + 1);
    return { min, max, draws: [...draws, value].slice(-MAX_DRAWS) };
  },

  describe: ({ min, max, draws }) => ({
    min,
    max,
    last: draws.length ? { value: draws.at(-1) } : undefined,
    history: draws.map((value) => ({ value })),
  }),
};
