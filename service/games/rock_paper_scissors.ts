/*
 * Collects one hidden choice from each of two seats and scores the round as soon as the second
 * arrives. A seat may move while its own choice is missing, so the players can choose in either
 * order. Scoring clears both choices, which opens the next round for both seats, and keeps the
 * revealed pair in `last`.
 */
import { oneOf } from '../protocol/fields';
import type { MoveOf, Rules, Seat } from './rules';

const CHOICES = ['rock', 'paper', 'scissors'] as const;
type Choice = (typeof CHOICES)[number];
/**
 * Maps each choice to the one it defeats.
 */
const BEATS: Record<Choice, Choice> = { rock: 'scissors', paper: 'rock', scissors: 'paper' };
const moves = { rps_choose: { choice: oneOf(...CHOICES) } };

interface RpsState {
  round: number;
  /** The choices in the current round, which are hidden until both players have chosen. */
  choices: [Choice | undefined, Choice | undefined];
  wins: [number, number];
  ties: number;
  last?: { choices: [Choice, Choice]; winner?: Seat };
}

/** Rock, paper, scissors for two players, with any number of rounds. */
export const rockPaperScissors: Rules<RpsState, MoveOf<typeof moves>> = {
  kind: 'rps',
  titleAr: 'حجر ورق مقص',
  titleEn: 'Rock Paper Scissors',
  config: {},
  moves,
  outOfTurnError: 'ALREADY_CHOSEN',
  seating: () => ({ min: 2, max: 2 }),
  begin: () => ({ round: 1, choices: [undefined, undefined], wins: [0, 0], ties: 0 }),
  // Once a seat has chosen it drops out of this list, so a choice can't be changed within the
  // round.
  movers: ({ choices }) => [0, 1].filter((seat) => !choices[seat]),

  play(state, { choice }, seat) {
    const [a, b] = seat === 0 ? [choice, state.choices[1]] : [state.choices[0], choice];
    if (!a || !b) return { ...state, choices: [a, b] };
    // After the tie is ruled out, seat 1 wins whenever seat 0 doesn't: rock against paper gives
    // `BEATS.rock`, which is scissors and not paper, so the winner is 1.
    const winner = a === b ? undefined : BEATS[a] === b ? 0 : 1;
    return {
      round: state.round + 1,
      choices: [undefined, undefined],
      wins: [state.wins[0] + Number(winner === 0), state.wins[1] + Number(winner === 1)],
      ties: state.ties + Number(winner === undefined),
      last: { choices: [a, b], ...(winner !== undefined && { winner }) },
    };
  },

  suggest({ choices }, _seat, rollDie) {
    // With no choice made yet there is no suggestion, so an idle table doesn't play rounds by
    // itself.
    const isAwaited = choices.some(Boolean);
    return isAwaited ? { type: 'rps_choose', choice: CHOICES[rollDie(3) - 1]! } : undefined;
  },

  // While a round is open, `chosen` tells who has chosen but not what. The choices appear in
  // `result` after scoring, where a tie has 0 as its winner. The test must compare with undefined,
  // because seat 0 is falsy too.
  describe: ({ round, choices, wins: [A, B], ties, last }, ids) => ({
    round,
    chosen: ids.filter((_, seat) => choices[seat]),
    score: { A, B, ties },
    result: last && {
      a: last.choices[0],
      b: last.choices[1],
      winnerNameId: last.winner === undefined ? 0 : ids[last.winner],
    },
  }),
};
