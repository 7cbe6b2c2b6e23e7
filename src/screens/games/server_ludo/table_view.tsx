/*
 * Draws an open Ludo table from a single LudoState and reports the chosen token through onMove,
 * without keeping any state of its own. TableView passes the whole table down, and the cards pick
 * their seat or team from it by index. None of the components here is an observer, so a change
 * reaches them only when the parent renders again with a new table.
 */
import dieIcon from '@material-symbols/svg-400/rounded/casino.svg';
import coin from '@material-symbols/svg-400/rounded/paid.svg';
import eye from '@material-symbols/svg-400/rounded/visibility.svg';
import type { CSSProperties } from 'react';
import { dirAndLang } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { Dice } from '../dice';
import { statusText } from '../server_games';
import { BoardStage } from './board_stage';
import { seatColor, TEAM_COLORS } from './colors';
import { isTeamGame, type LudoState, type Seat, type Team } from './ludo_state';
import {
  economyText,
  lastEventText,
  phaseText,
  seatName,
  seatStatus,
  tableSummary,
  teamText,
} from './ludo_text';
import styles from './table_view.module.css';

interface TableProps {
  readonly table: LudoState;
}

interface TableViewProps extends TableProps {
  /**
   * Takes the token's index, which the page hands on to ServerLudo.moveToken.
   */
  readonly onMove: (token: number) => void;
}

/** The open table: its players, the board, and the last event. */
export function TableView({ table, onMove }: TableViewProps) {
  // Free seats get a card too: with maxSeats 4 and two seats taken there are four cards. If the
  // server lists more seats than maxSeats, the longer list wins, so no player is dropped.
  const seatCount = Math.max(table.maxSeats, table.seats.length);
  // An empty text leaves out the whole paragraph at the end.
  const event = lastEventText(table);
  return (
    <div className={styles.table}>
      <header className={styles.head}>
        <Icon size={28} src={dieIcon} />
        <div>
          <h2>{tr('ludo_table', { id: table.gameId })}</h2>
          {/*
           * Screen readers announce the user's turn and the end of the game, but not other players' turns or new
           * spectators.
           */}
          <p aria-live={table.turnSeat?.isOwn || table.winner ? 'polite' : 'off'}>
            {tableSummary(table)}
          </p>
        </div>
      </header>
      <BoardStage onMove={onMove} table={table} />
      <div className={styles.facts}>
        <span className={styles.phase} data-own={table.turnSeat?.isOwn}>
          <Dice isDark size={30} value={table.dice} />
          <span aria-atomic aria-live={table.turnSeat?.isOwn ? 'polite' : 'off'}>
            {phaseText(table)}
            {table.dice > 0 && (
              <>
                {' • '}
                <bdi>{tr('ludo_dice', { value: table.dice })}</bdi>
              </>
            )}
          </span>
        </span>
        <span>
          <Icon size={18} src={eye} />
          {tr('games_spectator_count', { count: table.spectators })}
        </span>
      </div>
      <ul aria-live={table.phase === 'lobby' ? 'polite' : 'off'} className={styles.seats}>
        {Array.from({ length: seatCount }, (_, seatIndex) => (
          <SeatCard key={seatIndex} seatIndex={seatIndex} table={table} />
        ))}
      </ul>
      {isTeamGame(table) && (
        <div className={styles.teams}>
          <TeamCard table={table} team={0} />
          <TeamCard table={table} team={1} />
        </div>
      )}
      {table.stake > 0 && (
        <p className={styles.economy}>
          <Icon size={20} src={coin} />
          <span>{economyText(table)}</span>
          <small>{statusText(table.walletStatus || table.economyStatus)}</small>
        </p>
      )}
      {event && <p className={styles.event}>{event}</p>}
    </div>
  );
}

interface SeatCardProps extends TableProps {
  /**
   * Counted from 0; the user sees seatIndex + 1.
   */
  readonly seatIndex: number;
}

/**
 * Joins the parts that apply: the team in team games only, then the status, then the mark for
 * automatic play. Any team other than 1 is named as blue.
 */
function seatDetails(seat: Seat, isTeam: boolean): string {
  const team = isTeam ? [tr(seat.team === 1 ? 'ludo_in_team_red' : 'ludo_in_team_blue')] : [];
  return [...team, seatStatus(seat), ...(seat.isAuto ? [tr('ludo_auto')] : [])].join(' • ');
}

function SeatCard({ table, seatIndex }: SeatCardProps) {
  // An index beyond the taken seats gives undefined, which stands for a free seat. With two seats
  // taken, index 2 shows "+" and the seat number 3.
  const seat = table.seats[seatIndex];
  const name = seat ? seatName(seat) : tr('ludo_seat_free');
  const isTeam = isTeamGame(table);
  // Compares identity, so turnSeat must be the very object from seats, not an equal copy. The
  // check for undefined keeps free seats from matching a missing turnSeat.
  const isOnTurn = seat !== undefined && seat === table.turnSeat;
  // React's style type doesn't know custom properties, hence the cast.
  const style = { '--seat': seatColor(seatIndex, isTeam, seat) } as CSSProperties;
  return (
    <li aria-atomic className={styles.seat} data-turn={isOnTurn} style={style}>
      <span className={styles.number}>{seat ? seatIndex + 1 : '+'}</span>
      <span className={styles.text}>
        <strong {...dirAndLang(name)}>{name}</strong>
        <small>
          {seat ? seatDetails(seat, isTeam) : tr('ludo_seat', { number: seatIndex + 1 })}
        </small>
      </span>
    </li>
  );
}

function TeamCard({ table, team }: TableProps & { readonly team: Team }) {
  // A progress bar needs a max above zero. With no tokens at all it therefore gets max 1 and value
  // 0; with 3 of 8 tokens home it gets 8 and 3.
  const { homeTokens, totalTokens, players } = table.teams[team];
  return (
    <div className={styles.team} style={{ '--seat': TEAM_COLORS[team] } as CSSProperties}>
      <strong>{teamText(team)}</strong>
      <bdi>{players}/2</bdi>
      <progress max={Math.max(totalTokens, 1)} value={totalTokens > 0 ? homeTokens : 0} />
      <small>{tr('ludo_tokens_home', { home: homeTokens, total: totalTokens })}</small>
    </div>
  );
}
