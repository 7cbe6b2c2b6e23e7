/*
 * Draws the grid of nine cells from the server's state and sends a tapped cell's index as an
 * `xo_move`. Nothing is changed locally: the symbol appears when a new state comes in through the
 * props.
 */
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { listOf, textOf } from '../../../text/lenient_json';
import { seatOf } from '../seats';
import { type BoardProps, ResetButton, turnText } from './board';
import styles from './boards.module.css';

export function NoughtsBoard(props: BoardProps) {
  const { game, isBusy, onMove } = props;
  const { state } = game;
  const board = listOf(state.board).map(textOf);
  // Gives nine cells whatever the server sends: a board with three entries is filled up with six
  // empty ones, and entries after the ninth are dropped.
  const cells = Array.from({ length: 9 }, (_, index) => board[index] ?? '');
  const ownSeat = seatOf(model.ownNameId, game);
  // The fallback also keeps `turn` from being empty. Otherwise the empty seat of a spectator would
  // equal it below and free the cells.
  const turn = textOf(state.turn) || 'X';
  const winner = textOf(state.winner);
  const result =
    winner.toLowerCase() === 'draw' ? tr('games_draw') : tr('games_winner', { who: winner });
  const isOwnTurn = ownSeat === turn && !winner && !isBusy;
  return (
    <div className={styles.board}>
      <p aria-live="polite" className={styles.message}>
        {winner ? result : turnText(turn, game)}
        {ownSeat && tr('games_you_are', { who: ownSeat })}
      </p>
      <div aria-live="polite" className={styles.noughts}>
        {cells.map((symbol, idx) => {
          // `aria-disabled` doesn't stop clicks, so the handler has to check this too.
          const isFree = isOwnTurn && symbol === '';
          return (
            <button
              // With `disabled` instead of `aria-disabled`, the button would lose the focus.
              aria-disabled={!isFree}
              aria-label={`${tr('games_cell', { number: idx + 1 })} ${symbol}`}
              data-owner={symbol}
              key={idx}
              onClick={() => isFree && onMove({ type: 'xo_move', idx })}
              type="button"
            >
              <span aria-hidden>{symbol}</span>
            </button>
          );
        })}
      </div>
      <ResetButton
        {...props}
        isInProgress={!winner && cells.some(Boolean)}
        label={tr('games_restart')}
      />
    </div>
  );
}
