import { gameName } from '../../i18n/game_names';
import { type TranslationKey, tr } from '../../i18n/translations';
import type { Nickname } from '../../model/nicknames';
import { decodeNickname } from '../../text/decode_nickname';
import {
  entryOf,
  firstOf,
  integerOf,
  integerOrNull,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../../text/lenient_json';

// Parses the server's records of games and tables.

/** A kind of game that the room offers. */
export interface GameKind {
  readonly kind: string;
  readonly titleAr: string;
  readonly titleEn: string;
  readonly minPlayers: number;
  readonly maxPlayers: number;
}

/** An entry in the list of game tables. */
export interface GameTable {
  readonly gameId: string;
  readonly kind: string;
  readonly players: number;
  readonly status: string;
  /** The maximum number of players; 0 if the server sends no limit. */
  readonly maxPlayers: number;
  readonly spectators: number;
  /** The price of a seat, in coins. */
  readonly stake: number;
  /** The user's role at the table: "player", "spectator" or "". */
  readonly myRole: string;
  /** Whether the server has kept the user's seat after a lost connection. */
  readonly isKept: boolean;
  /** The complete entry, because some games have additional fields. */
  readonly data: JsonObject;
}

export interface GamePlayer {
  readonly nameId: number;
  readonly nickname: Nickname;
  readonly isBot: boolean;
  readonly isOffline: boolean;
}

/** A game with its players and state. */
export interface ServerGame {
  readonly gameId: string;
  readonly kind: string;
  readonly status: string;
  readonly players: readonly GamePlayer[];
  /** The part of the state that is specific to this kind of game. Its board reads it. */
  readonly state: JsonObject;
  readonly data: JsonObject;
}

const STATUSES: Readonly<Record<string, TranslationKey>> = {
  lobby: 'games_status_lobby',
  active: 'games_status_active',
  ended: 'games_status_ended',
  held: 'games_status_held',
  locked: 'games_status_locked',
  settled: 'games_status_settled',
  refunded: 'games_status_refunded',
};

/**
 * The status of a game or of its stakes, as shown to the user. An unknown status is shown as the server sent it.
 */
export function statusText(status: string): string {
  const key = entryOf(STATUSES, status);
  return key ? tr(key) : status;
}

const kindOf = (data: JsonObject) => textOf(data.kind).toLowerCase();

/** Parses the list of games that the room offers. */
export const readKinds = (reply: JsonObject): readonly GameKind[] =>
  listOf(firstOf(reply, 'games', 'items', 'catalog'))
    .filter(isJsonObject)
    .map(readKind);

export const readTables = (reply: JsonObject): readonly GameTable[] =>
  listOf(reply.games).filter(isJsonObject).map(readTable);

function readKind(data: JsonObject): GameKind {
  const kind = kindOf(data);
  return {
    kind,
    titleAr: textOf(data.titleAr),
    titleEn: textOf(firstOf(data, 'titleEn', 'title')) || kind,
    minPlayers: integerOrNull(data.minPlayers) ?? 1,
    maxPlayers: integerOrNull(data.maxPlayers) ?? 1,
  };
}

export function readTable(data: JsonObject): GameTable {
  return {
    gameId: textOf(data.gameId),
    kind: kindOf(data),
    status: textOf(data.status),
    players: integerOf(firstOf(data, 'players', 'playerCount')),
    maxPlayers: integerOf(data.maxPlayers),
    spectators: integerOf(data.spectators),
    stake: integerOf(data.stake),
    myRole: textOf(data.myRole).toLowerCase(),
    isKept: isMarked(data.myOffline),
    data,
  };
}

/** Whether the user has a seat at the table, or could take one. */
export const canPlay = ({ myRole, players, maxPlayers }: GameTable): boolean =>
  myRole === 'player' || maxPlayers === 0 || players < maxPlayers;

/** Parses a game's record. Returns null if the record isn't a game. */
export function readGameRecord(data: JsonObject): ServerGame | null {
  const gameId = textOf(data.gameId);
  if (!gameId) return null;
  const state = objectOf(data.state);
  // Some servers omit the kind of game, but it is also the key of the game's state.
  const isGameState = (name: string) => name !== 'config' && isJsonObject(state[name]);
  const kind = kindOf(data) || (Object.keys(state).find(isGameState) ?? '');
  const gameState = objectOf(state[kind]);
  const hasWinner = textOf(gameState.winner) !== '' || integerOf(gameState.winnerNameId) > 0;
  return {
    gameId,
    kind,
    // Some servers still report "active" after a game has ended, if the players can restart it.
    status: hasWinner ? 'ended' : textOf(state.status),
    players: listOf(data.players).filter(isJsonObject).map(readPlayer),
    state: gameState,
    data,
  };
}

function readPlayer(player: JsonObject): GamePlayer {
  const nameId = integerOf(player.nameId);
  return {
    nameId,
    nickname: decodeNickname(firstOf(player, 'nickname', 'name'), nameId),
    isBot: nameId < 0,
    isOffline: isMarked(player.offline),
  };
}

/** Whether a flag in a game record is set. Only true and the string "true" count. */
export const isMarked = (value: unknown): boolean => textOf(value) === 'true';

/** The title of a kind in the user's language, or the kind itself if the room doesn't list it. */
export function kindTitle(kind: string, kinds: readonly GameKind[]): string {
  const known = kinds.find((offered) => offered.kind === kind);
  return known ? gameName(known) : kind;
}

/** Says why the server moves for a player: the player is a bot or offline. "" for players who move themselves. */
export function botOrOfflineText({
  isBot,
  isOffline,
}: Pick<GamePlayer, 'isBot' | 'isOffline'>): string {
  if (isBot) return tr('ludo_bot');
  return isOffline ? tr('ludo_offline') : '';
}

/** The player's nickname, or their id if the game's record doesn't contain the nickname. */
export function playerName(nameId: number, { players }: ServerGame): string {
  return players.find((player) => player.nameId === nameId)?.nickname || `#${nameId}`;
}
