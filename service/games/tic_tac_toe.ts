/*
 * Tic-tac-toe as functions that take a state and return a new one, without changing the old. The
 * state holds only the board and whose turn it is. Whether the game is won or drawn is worked out
 * from the board each time, and an empty list of movers tells the table that it has ended.
 */
import { integer } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { MoveOf, Rules, Seat } from './rules';

const LINES = [
  [0, 1, 2],
  [3, 4, 5],
  [6, 7, 8],
  [0, 3, 6],
  [1, 4, 7],
  [2, 5, 8],
  [0, 4, 8],
  [2, 4, 6],
];
const SYMBOLS = ['X', 'O'] as const;
const moves = { xo_move: { idx: integer(0, 8) } };

interface XoState {
  board: (Seat | null)[];
  turn: Seat;
}

const completes = (board: XoState['board'], seat: Seat) =>
  LINES.some((line) => line.every((cell) => board[cell] === seat));

/**
 * Seat 0 is a valid winner but falsy, so callers compare the result with undefined.
 */
const winner = ({ board }: XoState): Seat | undefined =>
  [0, 1].find((seat) => completes(board, seat));

const freeCells = ({ board }: XoState) =>
  board.flatMap((owner, cell) => (owner === null ? [cell] : []));

export const ticTacToe: Rules<XoState, MoveOf<typeof moves>> = {
  kind: 'xo',
  titleAr: 'إكس أو',
  titleEn: 'Tic-tac-toe',
  config: {},
  moves,
  outOfTurnError: 'NOT_YOUR_TURN',
  seating: () => ({ min: 2, max: 2 }),
  begin: () => ({ board: Array(9).fill(null), turn: 0 }),

  movers: (state) =>
    winner(state) === undefined && freeCells(state).length > 0 ? [state.turn] : [],

  play(state, { idx }, seat) {
    if (state.board[idx] !== null) throw new Refusal('CELL_TAKEN');
    // The board is copied by with(), and 1 - seat swaps seats 0 and 1.
    return { board: state.board.with(idx, seat), turn: 1 - seat };
  },

  suggest(state, seat, rollDie) {
    const free = freeCells(state);
    const winningCellFor = (who: Seat) =>
      free.find((cell) => completes(state.board.with(cell, who), who));
    // Wins if possible, otherwise blocks the opponent, otherwise takes a random free cell. It
    // needs ?? because cell 0 is a valid choice.
    const idx = winningCellFor(seat) ?? winningCellFor(1 - seat) ?? free[rollDie(free.length) - 1]!;
    return { type: 'xo_move', idx };
  },

  describe(state, ids) {
    const won = winner(state);
    const isDrawn = won === undefined && freeCells(state).length === 0;
    return {
      board: state.board.map((owner) => (owner === null ? '' : SYMBOLS[owner])),
      seats: { X: ids[0], O: ids[1] },
      turn: SYMBOLS[state.turn],
      winner: isDrawn ? 'draw' : won === undefined ? '' : SYMBOLS[won],
    };
  },
};
