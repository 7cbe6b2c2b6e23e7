import {
  integerOf,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../../text/lenient_json';
import { isMarked, type ServerGame } from './server_games';

// Determines who has which seat in a game, and whose turn it is.

/** The letters of the seats. Each letter has its own color for the player's checkers or symbols. */
const SEATS = ['A', 'B', 'X', 'O'];

/**
 * The letter of a player's seat; "" for spectators and for games whose seats have no letters. If the server sends
 * a score by seat but no list of seats, the players are listed in the order of their seats.
 */
export function seatOf(nameId: number, { state, players }: ServerGame): string {
  const [A, B] = isJsonObject(state.score) ? players.map((player) => player.nameId) : [];
  const seats: JsonObject = isJsonObject(state.seats) ? state.seats : { A, B };
  return SEATS.find((seat) => nameId > 0 && integerOf(seats[seat]) === nameId) ?? '';
}

/**
 * Whether the table has fewer than two players, because nobody else has joined yet or everybody else has left.
 * Some servers list bots among the seats, but not among the players.
 */
export function isAlone({ state, players }: ServerGame): boolean {
  const seats = [...listOf(state.seats), ...Object.values(objectOf(state.seats))];
  return Math.max(players.length, seats.filter((nameId) => integerOf(nameId) !== 0).length) < 2;
}

/** Whether the game would end if this player left, because nobody else can take over a seat with a letter. */
export const endsWithout = (nameId: number, game: ServerGame): boolean =>
  !['lobby', 'ended'].includes(game.status) && !isAlone(game) && seatOf(nameId, game) !== '';

/**
 * Whether the others are waiting for this player, because it is the player's turn or everybody else in the lobby
 * is ready. Games report the turn in different formats.
 */
export function isAwaited(nameId: number, game: ServerGame): boolean {
  const { state, status, players } = game;
  const isSamePlayer = (id: unknown) => integerOf(id) === nameId;
  const isMarkedFor = (key: string, id = nameId) => isMarked(objectOf(state[key])[id]);
  const people = players.filter((player) => player.nameId > 0);
  const stages = [status, textOf(state.phase)];
  const isOver = stages.includes('ended') || !people.some((player) => isSamePlayer(player.nameId));
  if (isOver || isAlone(game) || isMarkedFor('auto')) return false;
  if (stages.includes('lobby')) {
    return (
      isJsonObject(state.ready) &&
      people.every((player) => isMarkedFor('ready', player.nameId) !== isSamePlayer(player.nameId))
    );
  }
  const seats = listOf(state.seats);
  if (isSamePlayer(state.turnNameId ?? seats[integerOf(state.turnIdx)] ?? seats[0])) return true;
  const seat = seatOf(nameId, game);
  const isTurn = ['', seat].includes(textOf(state.turn));
  return seat !== '' && isTurn && !listOf(state.chosen).some(isSamePlayer);
}
