/*
 * Turns the server's loosely typed JSON into typed, read-only Ludo states and list entries.
 * `readLudo` builds the full state of one table, using `readSeat` for the people at it, while
 * `readLudoTable` adds the Ludo fields to an entry of the lobby's list. Missing or malformed
 * values become defaults instead of errors, so the code that displays them needs few checks of its
 * own. Several fields can arrive in more than one place, and the Ludo state takes precedence over
 * the game's config and outer data.
 */
import {
  firstOf,
  integerOf,
  integerOrNull,
  isJsonObject,
  listOf,
  objectOf,
  textOf,
} from '../../../text/lenient_json';
import { type GameTable, isMarked, type ServerGame } from '../server_games';

/**
 * Used for a seat whose tokens the server doesn't list; negative positions are in the yard.
 */
const EMPTY_YARD = [-1, -1, -1, -1];

export type Team = 0 | 1;

export interface Seat {
  readonly nameId: number;
  /** The player's nickname; "" if the server sends none. */
  readonly nickname: string;
  readonly isOwn: boolean;
  readonly isBot: boolean;
  readonly isReady: boolean;
  /** Whether the player has asked the server to play for them. */
  readonly isAuto: boolean;
  readonly isOffline: boolean;
  /**
   * Null if the server assigns no valid team, as 0 is a real team.
   */
  readonly team: Team | null;
  /**
   * The number of steps that each token is from the player's start: negative in the yard, 52 to 56 in the home
   * lane, 57 or more at home.
   */
  readonly tokens: readonly number[];
}

interface TeamProgress {
  readonly players: number;
  readonly homeTokens: number;
  readonly totalTokens: number;
}

/** The state of a Ludo table, as reported by the server. The app doesn't apply any rules itself. */
export interface LudoState {
  readonly gameId: string;
  readonly status: string;
  readonly phase: string;
  readonly mode: string;
  readonly seats: readonly Seat[];
  readonly maxSeats: number;
  readonly ownSeat: Seat | undefined;
  /** The seat whose turn it is; undefined before the game has started. */
  readonly turnSeat: Seat | undefined;
  readonly isSpectator: boolean;
  readonly spectators: number;
  /** The last roll; 0 before the first one. */
  readonly dice: number;
  /** The indexes of the tokens that can move. */
  readonly movableTokens: readonly number[];
  /**
   * Built from the winner's id rather than picked from `seats`, so it exists even if the winner no
   * longer has a seat.
   */
  readonly winner: Seat | undefined;
  readonly winnerTeam: Team | null;
  readonly teams: readonly [TeamProgress, TeamProgress];
  readonly stake: number;
  readonly pot: number;
  readonly economyStatus: string;
  /** The user's winnings, in coins. */
  readonly payout: number;
  readonly walletStatus: string;
  readonly walletError: string;
  /**
   * Kept as text, "" where the server sends nothing; an empty `type` means that there is no event
   * to show.
   */
  readonly last: {
    readonly type: string;
    readonly roll: string;
    readonly reason: string;
    readonly ts: string;
  };
}

const atLeastZero = (value: unknown) => Math.max(0, integerOf(value));

/**
 * `integerOrNull` keeps a missing team apart from team 0, which `integerOf` would mix up.
 */
function teamOf(value: unknown): Team | null {
  const team = integerOrNull(value);
  return team === 0 || team === 1 ? team : null;
}

function readTeam(value: unknown): TeamProgress {
  const team = objectOf(value);
  return {
    players: listOf(team.players).length,
    homeTokens: integerOf(team.homeTokens),
    totalTokens: integerOrNull(team.totalTokens) ?? 8,
  };
}

/**
 * A malformed entry becomes -2 instead of being removed, so the other tokens keep their indexes,
 * and the negative value puts the token in the yard.
 */
const readTokens = (value: unknown): readonly number[] =>
  Array.isArray(value) ? value.map((token) => integerOrNull(token) ?? -2) : EMPTY_YARD;

export function readLudo(game: ServerGame, ownNameId: number): LudoState {
  const { state: ludo, data } = game;
  const config = objectOf(objectOf(data.state).config);
  // Null makes `readSeat` rely on the player records. If the server sends this object, it alone
  // decides, and a player without an entry there isn't taken for offline.
  const offline = isJsonObject(ludo.offline) ? ludo.offline : null;

  // Also used for the winner, whose id needn't be among the seats. Flags, team and tokens are
  // looked up in objects with the name id as key.
  const readSeat = (nameId: number): Seat => {
    const isMarkedFor = (key: string) => isMarked(objectOf(ludo[key])[nameId]);
    const isBot = nameId < 0 || isMarkedFor('bots');
    // An id can have several records: the nickname comes from the first one that has any, the
    // offline state from the very first.
    const players = game.players.filter((player) => player.nameId === nameId);
    const botName = textOf(objectOf(ludo.botNames)[nameId]) || `Bot ${Math.abs(nameId) % 1000}`;
    return {
      nameId,
      nickname: isBot ? botName : (players.find(({ nickname }) => nickname)?.nickname ?? ''),
      isOwn: nameId === ownNameId,
      isBot,
      isReady: isMarkedFor('ready'),
      isAuto: isMarkedFor('auto'),
      isOffline: offline ? isMarked(offline[nameId]) : (players[0]?.isOffline ?? false),
      team: teamOf(objectOf(ludo.teams)[nameId]),
      tokens: readTokens(objectOf(ludo.tokens)[nameId]),
    };
  };

  const seats = listOf(ludo.seats)
    .map(integerOf)
    .filter((nameId) => nameId !== 0)
    .map(readSeat);
  const ownSeat = seats.find(({ isOwn }) => isOwn);
  // A list in the Ludo state wins even if it is empty; the outer data counts only if there is no
  // such list.
  const spectators = listOf(Array.isArray(ludo.spectators) ? ludo.spectators : data.spectators)
    .map(integerOf)
    .filter((nameId) => nameId > 0);
  const maxSeats = integerOrNull(ludo.maxPlayers ?? config.maxPlayers);
  // `??` instead of `||`, so that a stake or pot of 0 in the Ludo state isn't replaced by the
  // outer value.
  const readEconomy = (key: string) => ludo[key] ?? data[key];
  const winnerNameId = integerOf(ludo.winnerNameId);
  const wallet = objectOf(ludo.wallet);
  // Unusable entries become -1 and are then filtered out. Testing for truth instead would also
  // lose token 0. Duplicates go later, through the `Set`.
  const legal = listOf(ludo.legal)
    .filter(isJsonObject)
    .map((move) => integerOrNull(move.tokenIndex) ?? -1)
    .filter((index) => index >= 0);
  const last = objectOf(ludo.last);
  const teams = objectOf(ludo.teamProgress);
  // The inner `||` also replaces an empty status. The phase decides about `turnSeat` below: in the
  // lobby nobody has the turn, otherwise an index without a seat falls back to the first one.
  const phase = textOf(ludo.phase ?? (game.status || 'lobby'));
  return {
    gameId: game.gameId,
    status: game.status,
    phase,
    mode: textOf(ludo.mode ?? config.mode ?? 'classic'),
    seats,
    maxSeats: Math.min(Math.max(maxSeats ?? 4, 2), 4),
    ownSeat,
    turnSeat: phase === 'lobby' ? undefined : (seats[integerOf(ludo.turnIdx)] ?? seats[0]),
    isSpectator: !ownSeat && spectators.includes(ownNameId),
    spectators: spectators.length,
    dice: integerOf(ludo.dice),
    movableTokens: [...new Set(legal)],
    winner: winnerNameId ? readSeat(winnerNameId) : undefined,
    winnerTeam: teamOf(ludo.winnerTeam),
    teams: [readTeam(teams['0']), readTeam(teams['1'])],
    stake: atLeastZero(readEconomy('stake') ?? config.stake),
    pot: atLeastZero(readEconomy('pot')),
    economyStatus: textOf(readEconomy('economyStatus') ?? 'off'),
    payout: integerOf(objectOf(ludo.payouts)[ownNameId]),
    walletStatus: textOf(wallet.status ?? data.walletStatus),
    walletError: textOf(objectOf(wallet.lastError).code),
    last: {
      type: textOf(last.type),
      roll: textOf(last.roll),
      reason: textOf(last.reason),
      ts: textOf(last.ts),
    },
  };
}

/**
 * Asks for nothing but the mode, so that options for a new table and list entries can be tested as
 * well as a full state.
 */
export const isTeamGame = ({ mode }: Pick<LudoState, 'mode'>): boolean => mode === 'team2v2';

/** An entry in the list of tables, with the fields that only Ludo has. */
export interface LudoTable extends GameTable {
  readonly mode: string;
  readonly pot: number;
  readonly economyStatus: string;
}

export function readLudoTable(table: GameTable): LudoTable {
  const { data } = table;
  const mode = textOf(data.mode) || 'classic';
  // The field has two possible names. The number is limited to 2 to 4 below, so 9 becomes 4 and 1
  // becomes 2, while a team game has 4 whatever was sent.
  const seats = integerOrNull(firstOf(data, 'maxPlayers', 'ludoMaxPlayers')) ?? 4;
  return {
    ...table,
    mode,
    status: table.status || 'lobby',
    maxPlayers: isTeamGame({ mode }) ? 4 : Math.min(Math.max(seats, 2), 4),
    pot: integerOf(data.pot),
    economyStatus: textOf(data.economyStatus) || 'off',
  };
}
