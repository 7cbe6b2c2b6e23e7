import { gameName } from '../../i18n/game_names';
import { type TranslationKey, tr } from '../../i18n/translations';
import type { Nickname } from '../../model/nicknames';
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
import { readNickname } from '../../text/read_nickname';

// What a server says about its games, as the screens read it.

/** A game that the room offers. */
export interface GameKind {
  readonly kind: string;
  readonly titleAr: string;
  readonly titleEn: string;
  readonly minPlayers: number;
  readonly maxPlayers: number;
}

/** A game that is played in the room, as a line of its list. */
export interface GameTable {
  readonly gameId: string;
  readonly kind: string;
  readonly players: number;
  readonly status: string;
  /** 0 where the server names no limit. */
  readonly maxPlayers: number;
  readonly spectators: number;
  /** What a seat costs, in coins. */
  readonly stake: number;
  /** What the user is there: "player", "spectator" or nothing. */
  readonly myRole: string;
  /** The user's seat is kept until the connection is back. */
  readonly isKept: boolean;
  /** As it came: games have facts of their own. */
  readonly data: JsonObject;
}

export interface GamePlayer {
  readonly nameId: number;
  readonly nickname: Nickname;
  readonly isBot: boolean;
  readonly isOffline: boolean;
}

/** A whole game. */
export interface ServerGame {
  readonly gameId: string;
  readonly kind: string;
  readonly status: string;
  readonly players: readonly GamePlayer[];
  /** The game's own state, as its board reads it. */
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

/** How it stands with a game or its stakes; what the app doesn't know is told as the server said it. */
export function statusText(status: string): string {
  const key = entryOf(STATUSES, status);
  return key ? tr(key) : status;
}

const kindOf = (data: JsonObject) => textOf(data.kind).toLowerCase();

/** What the room offers, from the answer to the question for it. */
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

/** Whether the user has a seat there, or could take one. */
export const hasSeat = ({ myRole, players, maxPlayers }: GameTable): boolean =>
  myRole === 'player' || maxPlayers === 0 || players < maxPlayers;

/** Null for what is no game. */
export function readGameRecord(data: JsonObject): ServerGame | null {
  const gameId = textOf(data.gameId);
  if (!gameId) return null;
  const state = objectOf(data.state);
  // Who doesn't name the kind still tells the game's own state under its name.
  const isGameState = (name: string) => name !== 'config' && isJsonObject(state[name]);
  const kind = kindOf(data) || (Object.keys(state).find(isGameState) ?? '');
  const gameState = objectOf(state[kind]);
  const hasWinner = textOf(gameState.winner) !== '' || integerOf(gameState.winnerNameId) > 0;
  return {
    gameId,
    kind,
    // Some servers go on calling it active while somebody may begin anew there.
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
    nickname: readNickname(firstOf(player, 'nickname', 'name'), nameId),
    isBot: nameId < 0,
    isOffline: isMarked(player.offline),
  };
}

/** Games mark with true and the text "true" only. */
export const isMarked = (value: unknown): boolean => textOf(value) === 'true';

/** What a kind is called in the user's language; a kind that the room doesn't list has only its own name. */
export function titleOf(kind: string, kinds: readonly GameKind[]): string {
  const known = kinds.find((offered) => offered.kind === kind);
  return known ? gameName(known) : kind;
}

/** Says for whom the server moves; "" for who does it themselves. */
export function standInText({ isBot, isOffline }: Pick<GamePlayer, 'isBot' | 'isOffline'>): string {
  if (isBot) return tr('ludo_bot');
  return isOffline ? tr('ludo_offline') : '';
}

/** The player's nickname, or the id where the game names nobody. */
export function nameOf(nameId: number, { players }: ServerGame): string {
  return players.find((player) => player.nameId === nameId)?.nickname || `#${nameId}`;
}
