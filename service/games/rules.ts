import type { Fields, Read } from '../protocol/fields';

/** Returns a random number from 1 to `sides`, each with the same probability. */
export type RollDie = (sides: number) => number;

/** The fields of each move in a game, by the move's name in requests. */
type Moves = Record<string, Fields>;
export type MoveOf<M extends Moves> = {
  [Type in keyof M & string]: { type: Type } & Read<M[Type]>;
}[keyof M & string];

/** The index of a player, from 0. Only the table knows who sits there, if anybody; the rules don't. */
export type Seat = number;

/**
 * The rules of one game, without timers, network or people. Each function returns a new state and
 * leaves the old one unchanged.
 */
export interface Rules<State extends object, Move extends { type: string }> {
  /** The id of the game. Clients find its state under this key. */
  readonly kind: string;
  readonly titleAr: string;
  readonly titleEn: string;
  readonly config: Fields;
  readonly moves: Moves;
  /** The error code for a player who tries to move out of turn. */
  readonly outOfTurnError: 'NOT_YOUR_TURN' | 'ALREADY_CHOSEN';
  /**
   * Whether players first gather in a lobby, report that they are ready and can add bots.
   * Other games start immediately.
   */
  readonly hasLobby?: boolean;

  seating(config: Record<string, unknown>): { min: number; max: number };
  begin(config: Record<string, unknown>, seats: number): State;
  /** The seats that may move now; empty once the game is over. */
  movers(state: State, seats: number): Seat[];
  /** Throws a `Refusal` if the move is illegal. `seat` is one of the `movers`. */
  play(state: State, move: Move, seat: Seat, rollDie: RollDie): State;
  /**
   * The move that the service makes for a bot, or for a player who is absent or takes too long;
   * undefined while nobody is waiting for one.
   */
  suggest?(state: State, seat: Seat, rollDie: RollDie): Move | undefined;
  /** The seats that win the stakes. */
  winners?(state: State): Seat[];
  /** The state in the format that clients expect. `ids` are the players' name ids by seat. */
  describe(state: State, ids: number[]): object;
}
