import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import type { Outcome } from '../../remote/outcome';
import type { OwnWords } from '../../remote/refusal';
import type { Transport } from '../../remote/transport';
import { type Data, firstOf, isMap, listOf, textOf } from '../../text/lenient';
import { Listeners } from '../listeners';
import { Proofs } from '../proofs';
import { ask, tell } from '../requests';
import type { MessageHandler, MessageHandlers } from '../room_session';

/** Something happened to one of the room's games. */
export interface GameEvent {
  readonly type: string;
  readonly gameId: string;
  readonly kind: string;
  /** The whole game as it now is, where the server sends it along. */
  readonly game: Data | null;
}

export const gameEvents = new Listeners<GameEvent>();

/** Replies come this way too: what one part of the app asked for, every open game learns. */
const followState: MessageHandler = (game) => {
  const gameId = textOf(game.gameId);
  if (gameId) gameEvents.tell({ type: 'state', gameId, kind: kindOf(game), game });
};

/** Everybody at the table sees a move, by the game. */
const moves = new Proofs();
/** These events tell of who is there, not of a move. */
const COMINGS = ['created', 'join', 'spectate', 'leave'];

export const gameHandlers: MessageHandlers = {
  GAME_EVENT(data) {
    const game = isMap(data.game) ? data.game : null;
    const gameId = textOf(data.gameId) || textOf(game?.gameId);
    const type = textOf(data.type).toLowerCase();
    if (!COMINGS.includes(type)) moves.prove(gameId);
    gameEvents.tell({
      type,
      gameId,
      kind: kindOf(data) || kindOf(game ?? {}),
      game,
    });
  },
  GAME_STATE: followState,
  GAME_CREATE_OK: followState,
  GAME_JOIN_OK: followState,
};

const kindOf = (data: Data) => textOf(data.kind).toLowerCase();

async function list(
  request: (transport: Transport) => Promise<Envelope>,
  ...keys: string[]
): Promise<readonly Data[] | null> {
  const outcome = await ask(request);
  if (outcome.status === 'refused') return [];
  return outcome.status === 'done' ? listOf(firstOf(outcome.reply, ...keys)).filter(isMap) : null;
}

/** The games that the room offers; null when the server did not say. */
export const listGameKinds = () =>
  list((transport) => transport.gameCatalog(model.room.number), 'games', 'items', 'catalog');

/** The room's tables; null when the server did not say. */
export const listGames = () => list((transport) => transport.gameHub(model.room.number), 'games');

// What these bring is a game only when they are done: a refusal carries none.

export const readGame = (gameId: string): Promise<Outcome> =>
  ask((transport) => transport.gameGet(gameId));

export const createGame = (kind: string, config: Data): Promise<Outcome> =>
  ask((transport) => transport.gameCreate({ roomNo: model.room.number, kind, config }));

export const joinGame = (gameId: string): Promise<Outcome> =>
  ask((transport) => transport.gameJoin(gameId));

export const watchGame = (gameId: string): Promise<Outcome> =>
  ask((transport) => transport.gameJoin(gameId, true));

export const leaveGame = (gameId: string, reason: string): Promise<boolean> =>
  tell((transport) => transport.gameLeave(gameId, reason));

export interface Move extends Data {
  readonly type: string;
}

const MOVE_REFUSALS: OwnWords = {
  words: {
    NOT_YOUR_TURN: 'games_not_your_turn',
    NEED_2_PLAYERS: 'games_waiting_for_other',
    NOT_ACTIVE: 'games_waiting_for_other',
    COOLDOWN: 'games_wait_a_little',
    RATE_LIMIT: 'games_wait_a_little',
    SPECTATOR: 'games_only_watching',
    NOT_ALLOWED: 'games_owner_only',
    ALREADY_CHOSEN: 'games_already_chosen',
  },
  otherwise: 'games_move_failed',
};

export const playMove = (gameId: string, move: Move): Promise<Outcome> =>
  ask((transport) => moves.orReply(gameId, transport.gameAction(gameId, move)), MOVE_REFUSALS);
