import type { Fields, Read } from '../protocol/fields';

/** An even chance of each number from 1 to `sides`. */
export type Chance = (sides: number) => number;

/** What a player can do, by the name that clients call it, with its fields. */
type Moves = Record<string, Fields>;
export type MoveOf<M extends Moves> = {
  [Type in keyof M & string]: { type: Type } & Read<M[Type]>;
}[keyof M & string];

/** Players are their seats, from 0 on: who sits there, and whether at all, is the table's affair. */
export type Seat = number;

/**
 * One game: nothing but its rules, no clock, no network, no people. Every function gives a new
 * state and leaves the old one as it was.
 */
export interface Rules<State extends object, Move extends { type: string }> {
  /** Also the key under which clients find the state. */
  readonly kind: string;
  readonly titleAr: string;
  readonly titleEn: string;
  readonly config: Fields;
  readonly moves: Moves;
  /** What who may not move now is told. */
  readonly notNow: 'NOT_YOUR_TURN' | 'ALREADY_CHOSEN';
  /** Players gather, call themselves ready and may be joined by bots, rather than begin at once. */
  readonly isArranged?: boolean;

  seating(config: Record<string, unknown>): { min: number; max: number };
  begin(config: Record<string, unknown>, seats: number): State;
  /** Who may move now; nobody once the game is over. */
  movers(state: State, seats: number): Seat[];
  /** Throws a refusal for what is against the rules. `seat` is one of the movers. */
  play(state: State, move: Move, seat: Seat, chance: Chance): State;
  /**
   * What the service plays for bots, for the absent and for those who take too long; nothing while
   * nobody waits for them.
   */
  suggest?(state: State, seat: Seat, chance: Chance): Move | undefined;
  /** Whom the stakes go to. */
  winners?(state: State): Seat[];
  /** As clients read it; `ids` are the players' name ids by seat. */
  show(state: State, ids: number[]): object;
}
