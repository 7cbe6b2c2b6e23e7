/*
 * Puts a Ludo state into translated words: names, the summary line, the economy and the last
 * event. The functions read the state without changing it and depend on the current language.
 * Server codes go through lookup tables, and a phase, mode or event without an entry is shown as
 * sent, so a new code still gives some text. `tableSummary` combines most of the smaller helpers,
 * with the winner taking priority over the rest.
 */
import { type TranslationKey, tr } from '../../../i18n/translations';
import { bidiIsolate } from '../../../text/bidi';
import { entryOf } from '../../../text/lenient_json';
import { botOrOfflineText } from '../server_games';
import { isTeamGame, type LudoState, type Seat, type Team } from './ludo_state';

const EVENTS: Readonly<Record<string, TranslationKey>> = {
  player_offline: 'ludo_event_offline',
  resume: 'ludo_event_resume',
  roll: 'ludo_event_roll',
  move: 'ludo_event_move',
  capture: 'ludo_event_capture',
  token_home: 'ludo_event_home',
  turn: 'ludo_event_turn',
  automation: 'ludo_event_automation',
};

const PHASES: Readonly<Record<string, TranslationKey>> = {
  lobby: 'ludo_phase_lobby',
  await_roll: 'ludo_phase_roll',
  await_move: 'ludo_phase_move',
  ended: 'ludo_phase_ended',
};

/**
 * The empty key covers a mode sent as "", which would otherwise show up as an empty part.
 */
const MODES: Readonly<Record<string, TranslationKey>> = {
  team2v2: 'ludo_team',
  coins: 'ludo_coins',
  classic: 'ludo_classic',
  '': 'ludo_classic',
};

/** Translates a value sent by the server. Unknown values are returned unchanged. */
function translate(keys: Readonly<Record<string, TranslationKey>>, name: string): string {
  const key = entryOf(keys, name);
  return key ? tr(key) : name;
}

export const phaseText = ({ phase }: LudoState) => translate(PHASES, phase);
export const teamText = (team: Team) => tr(team === 0 ? 'ludo_team_blue' : 'ludo_team_red');

/**
 * Isolation keeps a part in one writing direction, such as a Latin nickname, from reordering its
 * neighbours in Arabic text.
 */
const joinParts = (parts: readonly string[]) => parts.map(bidiIsolate).join(' • ');

/**
 * Prefers the nickname even for the user, unlike `seatName`, which says "you" for the own seat.
 * The winner is therefore announced by nickname.
 */
const nicknameOf = ({ nickname, isOwn, nameId }: Seat) =>
  nickname || (isOwn ? tr('ludo_you') : `#${nameId}`);

export const seatName = (seat: Seat) => (seat.isOwn ? tr('ludo_you') : nicknameOf(seat));

export const seatStatus = (seat: Seat) =>
  botOrOfflineText(seat) || tr(seat.isReady ? 'ludo_ready' : 'ludo_waiting');

/**
 * Needs a winning seat even in team games; a winning team alone gives "". If the team is unknown,
 * the winner's own name is used.
 */
function winnerText({ winner, winnerTeam, mode }: LudoState): string {
  if (!winner) return '';
  const isTeam = isTeamGame({ mode }) && winnerTeam !== null;
  const who = isTeam ? teamText(winnerTeam) : nicknameOf(winner);
  return tr('games_winner', { who });
}

/**
 * Gives no parts for a free table, otherwise the stake and one more. Any status but "refunded" and
 * "settled" counts as still open and shows the pot. After settling, a payout of 0 means that the
 * user won nothing.
 */
function stakeTexts({ stake, pot, payout, economyStatus }: LudoState): readonly string[] {
  if (!stake) return [];
  const stakeText = tr('ludo_stake', { stake });
  if (economyStatus === 'refunded') return [stakeText, tr('ludo_stake_returned')];
  if (economyStatus !== 'settled') return [stakeText, tr('ludo_pot', { pot })];
  return [stakeText, payout > 0 ? tr('ludo_winnings', { coins: payout }) : tr('ludo_stake_over')];
}

function turnText({ turnSeat }: LudoState): string {
  if (!turnSeat) return tr('ludo_waiting_for_players');
  const name = seatName(turnSeat);
  // Checked before the bot and offline states, so the user is told of their turn in any case.
  if (turnSeat.isOwn) return tr('ludo_your_turn_now');
  if (turnSeat.isBot) return tr('ludo_bot_playing', { name });
  return tr(turnSeat.isOffline ? 'ludo_turn_offline' : 'ludo_turn_of', { name });
}

/** The line below the table's title: the winner, or whose turn it is and some details about the table. */
export function tableSummary(ludo: LudoState): string {
  const winner = winnerText(ludo);
  if (winner) return winner;
  const { seats, maxSeats, spectators, mode, isSpectator, turnSeat } = ludo;
  const stake = stakeTexts(ludo);
  const seatCount = `${seats.length}/${maxSeats}`;
  const watching = tr('ludo_spectators', { count: spectators });
  const kind = translate(MODES, mode);
  // Such a table can't start yet, so naming a turn would mislead. Spectators still get their own
  // line, because that case is handled first.
  const needsPlayers = isTeamGame(ludo) && seats.length < 4;
  if (isSpectator) {
    return joinParts([tr('ludo_watch_only'), kind, seatCount, watching, ...stake]);
  }
  if (needsPlayers) return joinParts([tr('ludo_team_needs_four'), `${seats.length}/4`, ...stake]);
  // On the user's own turn, the spectator count makes way for a shorter line.
  const rest = turnSeat?.isOwn ? [] : [watching];
  return joinParts([turnText(ludo), kind, seatCount, ...rest, ...stake]);
}

const WALLET_STATUSES: Readonly<Record<string, TranslationKey>> = {
  error: 'ludo_wallet_error',
  locked: 'ludo_wallet_locked',
  disabled: 'ludo_wallet_disabled',
};

export function economyText(ludo: LudoState): string {
  const { stake, pot, payout, economyStatus, walletStatus, walletError } = ludo;
  const wallet = entryOf(WALLET_STATUSES, walletStatus);
  // The server's code is added for errors alone, for example ": " and the code after the
  // translated text.
  const error = walletStatus === 'error' && walletError ? `: ${walletError}` : '';
  // A wallet status without an entry, such as "", adds no note.
  const note = wallet ? ` • ${tr(wallet)}${error}` : '';
  if (economyStatus === 'refunded') return tr('ludo_refunded') + note;
  if (economyStatus !== 'settled') return tr('ludo_at_stake', { stake, pot }) + note;
  return (payout > 0 ? tr('ludo_you_won', { coins: payout }) : tr('ludo_paid_out')) + note;
}

/** Describes the last event at the table; "" before the first event. */
export function lastEventText({ last: { type, roll, reason } }: LudoState): string {
  if (!type) return '';
  // `roll` is text, so comparing with "" drops a missing roll but would keep "0". A capture with a
  // 6 and no reason gives two parts, the event and "6".
  const event = [translate(EVENTS, type), roll, reason].filter((part) => part !== '').join(' • ');
  return tr('ludo_last_event', { event });
}
