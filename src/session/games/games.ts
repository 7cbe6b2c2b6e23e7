import { model } from '../../model/model';
import type { Outcome } from '../../remote/outcome';
import type { RefusalMessages } from '../../remote/refusal';
import { isJsonObject, type JsonObject, textOf } from '../../text/lenient_json';
import { Listeners } from '../listeners';
import { notifyServer, sendRequest } from '../requests';
import type { MessageHandler, MessageHandlers } from '../room_session';

/** An event in one of the room's games. */
export interface GameEvent {
  /** The kind of event, for example "ended" if the table was closed. */
  readonly type: string;
  readonly gameId: string;
  readonly kind: string;
  /** The complete new state of the game, if the server includes it. */
  readonly game: JsonObject | null;
}

export const gameEvents = new Listeners<GameEvent>();

/** Handles replies, too, so that a state requested by one part of the app reaches every open game. */
const applyState: MessageHandler = (game) => {
  const gameId = textOf(game.gameId);
  if (gameId) gameEvents.emit({ type: 'state', gameId, kind: kindOf(game), game });
};

export const gameHandlers: MessageHandlers = {
  GAME_EVENT(data) {
    const game = isJsonObject(data.game) ? data.game : null;
    const gameId = textOf(data.gameId) || textOf(game?.gameId);
    gameEvents.emit({
      // Some servers send "closed" where others send "ended".
      type: textOf(data.type).toLowerCase().replace('closed', 'ended'),
      gameId,
      kind: kindOf(data) || kindOf(game ?? {}),
      game: game && withGameId(game, gameId),
    });
  },
  GAME_STATE: applyState,
  GAME_CREATE_OK: applyState,
  GAME_JOIN_OK: applyState,
};

const kindOf = (data: JsonObject) => textOf(data.kind).toLowerCase();

/** Adds the game's id, which some servers omit if the event or the request already contains it. */
const withGameId = (game: JsonObject, gameId: string): JsonObject =>
  isJsonObject(game.state) && !textOf(game.gameId) ? { ...game, gameId } : game;

/** The kinds of games that the room offers. */
export const listGameKinds = (): Promise<Outcome> =>
  sendRequest((transport) => transport.gameCatalog(model.room.number));

/** The game tables that are open in the room. */
export const listGames = (): Promise<Outcome> =>
  sendRequest((transport) => transport.gameHub(model.room.number));

// Replies to the requests below contain a game only if the request has succeeded.

async function requestGame(
  gameId: string,
  request: Parameters<typeof sendRequest>[0],
): Promise<Outcome> {
  const outcome = await sendRequest(request);
  return outcome.status === 'done'
    ? { ...outcome, reply: withGameId(outcome.reply, gameId) }
    : outcome;
}

export const fetchGame = (gameId: string): Promise<Outcome> =>
  requestGame(gameId, (transport) => transport.gameGet(gameId));

export const createGame = (kind: string, config: JsonObject): Promise<Outcome> =>
  sendRequest((transport) => transport.gameCreate({ roomNo: model.room.number, kind, config }));

export const joinGame = (gameId: string): Promise<Outcome> =>
  requestGame(gameId, (transport) => transport.gameJoin(gameId));

export const watchGame = (gameId: string): Promise<Outcome> =>
  requestGame(gameId, (transport) => transport.gameJoin(gameId, true));

export const leaveGame = (gameId: string, reason: string): Promise<boolean> =>
  notifyServer((transport) => transport.gameLeave(gameId, reason));

export interface Move extends JsonObject {
  readonly type: string;
}

const MOVE_REFUSALS: RefusalMessages = {
  byCode: {
    NOT_YOUR_TURN: 'games_not_your_turn',
    NEED_2_PLAYERS: 'games_waiting_for_other',
    NOT_ACTIVE: 'games_waiting_for_other',
    COOLDOWN: 'games_wait_a_little',
    RATE_LIMIT: 'games_wait_a_little',
    SPECTATOR: 'games_only_watching',
    NOT_ALLOWED: 'games_owner_only',
    ALREADY_CHOSEN: 'games_already_chosen',
  },
  fallback: 'games_move_failed',
};

export const playMove = (gameId: string, move: Move): Promise<Outcome> =>
  sendRequest((transport) => transport.gameAction(gameId, move), MOVE_REFUSALS);
