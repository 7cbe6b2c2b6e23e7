/*
 * A wheel whose state is just the number of spins and the last result; the count also decides
 * whose turn it is.
 */
import { flag, optional } from '../protocol/fields';
import type { MoveOf, Rules } from './rules';

const SEGMENTS = ['🎁', '⭐', '🍀', '🔥', '💎', '🎵', '🌙', '☕', '🍉', '👑', '🚀', '😂'];
const moves = { wheel_spin: {} };

interface WheelState {
  spins: number;
  last?: string;
}

/** A wheel that players take turns spinning. */
export const wheel: Rules<WheelState, MoveOf<typeof moves>> = {
  kind: 'wheel',
  titleAr: 'عجلة الحظ',
  titleEn: 'Wheel',
  config: { turnBased: optional(flag) },
  moves,
  outOfTurnError: 'NOT_YOUR_TURN',
  seating: () => ({ min: 1, max: 12 }),
  begin: () => ({ spins: 0 }),
  // With 3 seats, spin count 4 gives seat 1. There is a mover after every spin, so the game never
  // ends by itself.
  movers: ({ spins }, seats) => [spins % seats],
  play: ({ spins }, _move, _seat, rollDie) => ({
    spins: spins + 1,
    last: SEGMENTS[rollDie(SEGMENTS.length) - 1]!,
  }),
  suggest: () => ({ type: 'wheel_spin' }),
  // Without players the index is NaN, and turnNameId falls back to 0.
  describe: ({ spins, last }, ids) => ({
    spins,
    last: last && { label: last },
    turnNameId: ids[spins % ids.length] ?? 0,
    segments: SEGMENTS,
  }),
};
