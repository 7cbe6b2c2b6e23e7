/*
 * Plays a dice race for two to four seats, alone or in two teams, as pure steps from one state to
 * the next. A turn alternates between two phases: a roll stores the dice and the tokens that may
 * move, then a move uses both and either grants another roll or passes the turn. Positions are
 * stored relative to each seat's own start and are converted to shared ring cells when captures
 * are checked. The game ends on the move that brings home the last token of the seat or, in teams,
 * of both partners.
 */
import { integer, oneOf, optional } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { MoveOf, Rules, Seat } from './rules';

const YARD = -1;
const RING_CELLS = 52;
const HOME = 57;
/**
 * Shared ring cells, not positions relative to a seat. They include the four starts 0, 13, 26 and
 * 39, so a token that leaves the yard can't capture or be captured there.
 */
const SAFE_CELLS = new Set([0, 8, 13, 21, 26, 34, 39, 47]);
const MODES = ['classic', 'team2v2', 'coins'] as const;
const MAX_STAKE = 100_000;

const moves = { ludo_roll: {}, ludo_move: { tokenIndex: integer(0, 3) } };

interface LudoState {
  mode: (typeof MODES)[number];
  /**
   * The positions of each seat's four tokens: -1 in the yard, 0 to 51 on the ring, counted from the seat's
   * own start, 52 to 56 in its lane, 57 at home.
   */
  tokens: number[][];
  turn: Seat;
  phase: 'await_roll' | 'await_move' | 'ended';
  /** The last roll, 0 before the first. */
  dice: number;
  /** How many sixes were rolled in a row. */
  sixes: number;
  /** The indexes of the tokens that can move with this roll. */
  legal: number[];
  last?: { type: 'roll' | 'turn' | 'move' | 'capture' | 'token_home'; roll: number };
}

/**
 * Partners sit opposite each other: seats 0 and 2 form team 0, seats 1 and 3 form team 1.
 */
const teamOf = (seat: Seat) => seat % 2;
const isFinished = (tokens: number[]) => tokens.every((token) => token === HOME);
/**
 * The result includes the seat itself. Outside team mode it is the seat alone, so win and capture
 * checks need no separate case.
 */
const teammatesOf = ({ mode, tokens }: LudoState, seat: Seat): Seat[] =>
  [...tokens.keys()].filter((other) =>
    mode === 'team2v2' ? teamOf(other) === teamOf(seat) : other === seat,
  );
const hasWon = (state: LudoState, seat: Seat) =>
  teammatesOf(state, seat).every((other) => isFinished(state.tokens[other]!));

const positionAfter = (token: number, dice: number) => (token === YARD ? 0 : token + dice);
/**
 * Starts lie 13 cells apart. For seat 1, position 45 becomes (45 + 13) % 52 = 6. Tokens in the
 * yard, the lane or at home have no ring cell, so they can't meet an opponent.
 */
const ringCell = (seat: Seat, token: number): number | undefined =>
  token >= 0 && token < RING_CELLS ? (token + 13 * seat) % RING_CELLS : undefined;

/**
 * A token leaves the yard with a six, and it must reach home exactly: from 55 a two is legal, but
 * a three would give 58 and is not.
 */
function legalTokens(tokens: number[], dice: number): number[] {
  return [...tokens.keys()].filter((index) => {
    const token = tokens[index]!;
    return token === YARD ? dice === 6 : token + dice <= HOME;
  });
}

/** Passes the turn to the next seat that hasn't finished: in teams, one partner may finish before the other. */
function passTurn(state: LudoState): LudoState {
  let turn = state.turn;
  // The loop ends only if some seat is unfinished, so a win must be handled before the turn is
  // passed.
  do turn = (turn + 1) % state.tokens.length;
  while (isFinished(state.tokens[turn]!));
  return { ...state, turn, phase: 'await_roll', sixes: 0, legal: [] };
}

/**
 * The phase stays `await_roll` when a six leaves nothing to move, so the same seat rolls again and
 * its count of sixes is kept.
 */
function applyRoll(state: LudoState, dice: number): LudoState {
  const sixes = dice === 6 ? state.sixes + 1 : 0;
  const legal = legalTokens(state.tokens[state.turn]!, dice);
  const next: LudoState = { ...state, dice, sixes, legal, last: { type: 'roll', roll: dice } };
  if (legal.length && sixes < 3) return { ...next, phase: 'await_move' };
  // Nothing can move, but a six still earns another roll. The third six in a row ends the turn.
  if (dice === 6 && sixes < 3) return next;
  // Passing the turn clears `legal`, so the third six can't be used for a move. The dice value
  // stays for clients to show.
  return { ...passTurn(next), last: { type: 'turn', roll: dice } };
}

/** The token's cell on the ring if captures are possible there, otherwise undefined. */
function capturableCell(seat: Seat, token: number): number | undefined {
  const cell = ringCell(seat, token);
  return cell === undefined || SAFE_CELLS.has(cell) ? undefined : cell;
}

/**
 * Expects the position after the move, and looks at the other tokens as they stand before it.
 */
function capturesAt(state: LudoState, seat: Seat, token: number): boolean {
  const cell = capturableCell(seat, token);
  const friends = teammatesOf(state, seat);
  return (
    cell !== undefined &&
    state.tokens.some(
      (tokens, other) =>
        !friends.includes(other) && tokens.some((theirs) => ringCell(other, theirs) === cell),
    )
  );
}

function moveToken(state: LudoState, index: number): LudoState {
  const { turn: seat, dice } = state;
  // `legal` comes from the last roll, so this check also guarantees that the new position doesn't
  // go beyond home.
  if (!state.legal.includes(index)) throw new Refusal('MOVE_NOT_LEGAL');
  const token = positionAfter(state.tokens[seat]![index]!, dice);
  const hasCaptured = capturesAt(state, seat, token);
  const cell = capturableCell(seat, token);
  const friends = teammatesOf(state, seat);
  // Every opposing token on the cell returns to the yard, even if several stand there. `with` and
  // `map` build new arrays, which leaves the old state unchanged.
  const tokens = state.tokens.map((theirs, other) => {
    if (other === seat) return theirs.with(index, token);
    if (!hasCaptured || friends.includes(other)) return theirs;
    return theirs.map((each) => (ringCell(other, each) === cell ? YARD : each));
  });
  const type = hasCaptured ? 'capture' : token === HOME ? 'token_home' : 'move';
  const next: LudoState = { ...state, tokens, legal: [], last: { type, roll: dice } };
  // Returns without passing the turn, because `describe` reads the winner from `turn`.
  if (hasWon(next, seat)) return { ...next, phase: 'ended' };
  // A seat that has just finished gets no extra throw, even after a six, since it has no token
  // left to move. In teams its partner plays on.
  const hasAnotherThrow = (dice === 6 || hasCaptured) && !isFinished(tokens[seat]!);
  return hasAnotherThrow ? { ...next, phase: 'await_roll' } : passTurn(next);
}

export const ludo: Rules<LudoState, MoveOf<typeof moves>> = {
  kind: 'ludo',
  titleAr: 'لودو',
  titleEn: 'Ludo',
  config: {
    mode: optional(oneOf(...MODES)),
    maxPlayers: optional(integer(2, 4)),
    bots: optional(integer(0, 3)),
    stake: optional(integer(0, MAX_STAKE)),
  },
  moves,
  outOfTurnError: 'NOT_YOUR_TURN',
  hasLobby: true,

  // Teams need all four seats, whatever `maxPlayers` says.
  seating: ({ mode, maxPlayers }) =>
    mode === 'team2v2' ? { min: 4, max: 4 } : { min: 2, max: Number(maxPlayers ?? 4) },

  begin: ({ mode }, seats) => ({
    mode: (mode as LudoState['mode'] | undefined) ?? 'classic',
    tokens: Array.from({ length: seats }, () => Array(4).fill(YARD)),
    turn: 0,
    phase: 'await_roll',
    dice: 0,
    sixes: 0,
    legal: [],
  }),

  movers: ({ phase, turn }) => (phase === 'ended' ? [] : [turn]),

  play(state, move, _seat, rollDie) {
    const wanted = move.type === 'ludo_roll' ? 'await_roll' : 'await_move';
    // Keeps a player from rolling twice to get a better number, or from moving without a roll.
    if (state.phase !== wanted) throw new Refusal('MOVE_NOT_LEGAL');
    return move.type === 'ludo_roll'
      ? applyRoll(state, rollDie(6))
      : moveToken(state, move.tokenIndex);
  },

  /** Prefers a capture, then the token that is furthest ahead. A token in the yard counts like one at 50. */
  suggest(state, seat) {
    if (state.phase === 'await_roll') return { type: 'ludo_roll' };
    const scoreOf = (index: number) => {
      const token = state.tokens[seat]![index]!;
      const isCapture = capturesAt(state, seat, positionAfter(token, state.dice));
      return (isCapture ? 100 : 0) + (token === YARD ? 50 : token);
    };
    // In `await_move` the list has at least one entry. A capture adds 100, more than any position:
    // a capture from 3 scores 103 and beats a plain move from 51.
    const [tokenIndex] = state.legal.toSorted((a, b) => scoreOf(b) - scoreOf(a));
    return { type: 'ludo_move', tokenIndex: tokenIndex! };
  },

  // In teams both partners are returned, not just the one who made the last move.
  winners: (state) => [...state.tokens.keys()].filter((seat) => hasWon(state, seat)),

  describe(state, ids) {
    const { mode, tokens, turn, phase, dice, legal, last } = state;
    // Relies on `ids` being in seat order, as the index of an id selects its value.
    const byId = <T>(values: T[]) =>
      Object.fromEntries(ids.map((id, seat) => [id, values[seat]] as const));
    const hasEnded = phase === 'ended';
    const progress = (team: number) => {
      const members = ids.filter((_, seat) => teamOf(seat) === team);
      const home = tokens.flatMap((theirs, seat) =>
        teamOf(seat) === team ? theirs.filter((token) => token === HOME) : [],
      );
      return { homeTokens: home.length, totalTokens: 8, players: members };
    };
    return {
      mode,
      tokens: byId(tokens),
      turnIdx: turn,
      phase,
      dice,
      last,
      legal: legal.map((tokenIndex) => ({ tokenIndex })),
      winnerNameId: hasEnded ? ids[turn] : 0,
      ...(mode === 'team2v2' && {
        teams: byId(ids.map((_, seat) => teamOf(seat))),
        teamProgress: { 0: progress(0), 1: progress(1) },
        winnerTeam: hasEnded ? teamOf(turn) : undefined,
      }),
    };
  },
};
