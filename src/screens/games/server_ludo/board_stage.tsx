/*
 * Turns the table state into what the Ludo board draws: a flat list of tokens for all seats, and a
 * card over each yard. A seat's index in the array ties these together, since it determines the
 * token cells, the colors and the yard. Taps on movable tokens go back to the caller through
 * onMove.
 */
import type { CSSProperties } from 'react';
import { dirAndLang } from '../../../i18n/direction';
import { tr, withColon } from '../../../i18n/translations';
import { tokenCell } from '../ludo_board/cells';
import { LudoBoard } from '../ludo_board/ludo_board';
import { tokenName } from '../ludo_board/token_name';
import styles from './board_stage.module.css';
import { SEAT_COLORS, seatColor, tokenColor } from './colors';
import { isTeamGame, type LudoState } from './ludo_state';
import { seatName, seatStatus } from './ludo_text';

const TRAVEL_MS = 520;

interface StageProps {
  readonly table: LudoState;
}

interface BoardStageProps extends StageProps {
  /**
   * Receives the token's index within its seat, from 0, not the number shown on the token.
   */
  readonly onMove: (token: number) => void;
}

/** The board with its tokens, the player's name in each yard, and whose turn it is. */
export function BoardStage({ table, onMove }: BoardStageProps) {
  const { seats, maxSeats, turnSeat, phase, movableTokens } = table;
  // True only when the seat on turn is the user's own and isn't a bot. Tokens without this
  // permission get no tap handler.
  const canMove = turnSeat?.isOwn && !turnSeat.isBot && phase === 'await_move';
  const tokens = seats.flatMap((seat, seatIndex) =>
    seat.tokens.slice(0, 4).map((position, index) => ({
      // Contains the player's id, so that tokens don't travel across the board when players change seats.
      key: `${seatIndex} ${seat.nameId} ${index}`,
      cell: tokenCell(seatIndex, index, position),
      isInYard: position < 0,
      color: tokenColor(seatIndex),
      label: String(index + 1),
      isOnTurn: seat === turnSeat,
      name: tokenName(
        `${withColon(seatName(seat))} ${tr('ludo_token', { number: index + 1 })}`,
        seatIndex,
        position,
      ),
      onTap:
        canMove && seat === turnSeat && movableTokens.includes(index)
          ? () => onMove(index)
          : undefined,
    })),
  );
  // Covers every occupied seat even if maxSeats is lower, but stops at the four yards. With
  // maxSeats 2 and three seats the result is 3; with maxSeats 6 it is 4.
  const seatCount = Math.min(Math.max(maxSeats, seats.length), 4);
  return (
    <div className={styles.stage}>
      <LudoBoard colors={SEAT_COLORS} marksMoves tokens={tokens} travelMs={TRAVEL_MS}>
        {/* Hidden from screen readers, because the list of seats below contains the same text. */}
        <div aria-hidden="true" className={styles.names}>
          {Array.from({ length: seatCount }, (_, seatIndex) => (
            <YardCard key={seatIndex} seatIndex={seatIndex} table={table} />
          ))}
        </div>
      </LudoBoard>
    </div>
  );
}

function YardCard({ table, seatIndex }: StageProps & { readonly seatIndex: number }) {
  // Undefined for a yard nobody has taken, because seatCount can exceed the number of seats. The
  // turn marker tests for this explicitly; otherwise a free yard would count as on turn whenever
  // turnSeat is undefined too.
  const seat = table.seats[seatIndex];
  const name = seat ? seatName(seat) : tr('ludo_seat', { number: seatIndex + 1 });
  const status = seat ? (seat.isAuto ? 'Auto • ' : '') + seatStatus(seat) : tr('ludo_seat_free');
  const color = seatColor(seatIndex, isTeamGame(table), seat);
  return (
    <div
      className={styles.yard}
      data-seat={seatIndex}
      data-turn={seat !== undefined && seat === table.turnSeat}
      style={{ '--seat': color } as CSSProperties}
    >
      <span className={styles.number}>{seatIndex + 1}</span>
      <span className={styles.text}>
        <strong {...dirAndLang(name)}>{name}</strong>
        <small>{status}</small>
      </span>
    </div>
  );
}
