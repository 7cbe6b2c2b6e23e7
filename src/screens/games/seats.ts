import {
  integerOf,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../../text/lenient_json';
import { isMarked, type ServerGame } from './server_games';

// Who sits where at a game, and for whom it waits.

/** Each has a colour of its own, as have the checkers and symbols of who sits there. */
const SEATS = ['A', 'B', 'X', 'O'];

/**
 * The named seat that somebody has at a board; "" for who only watches, and where seats have no names. A game
 * that counts by seats without telling whose they are has its players in that order.
 */
export function seatOf(nameId: number, { state, players }: ServerGame): string {
  const [A, B] = isJsonObject(state.score) ? players.map((player) => player.nameId) : [];
  const seats: JsonObject = isJsonObject(state.seats) ? state.seats : { A, B };
  return SEATS.find((seat) => nameId > 0 && integerOf(seats[seat]) === nameId) ?? '';
}

/** Whether the others are still to come. Some servers name bots at their seats only. */
export function isAlone({ state, players }: ServerGame): boolean {
  const seats = [...listOf(state.seats), ...Object.values(objectOf(state.seats))];
  return Math.max(players.length, seats.filter((nameId) => integerOf(nameId) !== 0).length) < 2;
}

/** Whether the others would lose their game if that player left: nobody else takes over a named seat. */
export const endsWithout = (nameId: number, game: ServerGame): boolean =>
  !['lobby', 'ended'].includes(game.status) && !isAlone(game) && seatOf(nameId, game) !== '';

/**
 * Whether the others can't go on without that player: it is their turn, in whichever way the game tells it, or
 * all but they have said that they are ready.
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
