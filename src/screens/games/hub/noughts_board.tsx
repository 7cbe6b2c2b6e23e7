import { tr } from '../../../i18n/translations';
import { listOf, textOf } from '../../../text/lenient';
import { type BoardProps, MoveButton, ownSeat } from './board';
import styles from './boards.module.css';

export function NoughtsBoard({ game: { state }, isBusy, onMove }: BoardProps) {
  const board = listOf(state.board).map(textOf);
  const cells = Array.from({ length: 9 }, (_, index) => board[index] ?? '');
  const own = ownSeat(state, 'X', 'O');
  const turn = textOf(state.turn) || 'X';
  const winner = textOf(state.winner);
  const result =
    winner.toLowerCase() === 'draw' ? tr('games_draw') : tr('games_winner', { who: winner });
  const isOwnTurn = own === turn && !winner && !isBusy;
  return (
    <div className={styles.board}>
      <p className={styles.line}>
        {winner ? result : tr('games_turn', { who: turn })}
        {own && tr('games_you_are', { who: own })}
      </p>
      <div className={styles.noughts}>
        {cells.map((symbol, idx) => (
          <button
            aria-label={`${tr('games_cell', { number: idx + 1 })} ${symbol}`}
            data-symbol={symbol}
            disabled={!isOwnTurn || symbol !== ''}
            key={idx}
            onClick={() => onMove({ type: 'xo_move', idx })}
            type="button"
          >
            {symbol}
          </button>
        ))}
      </div>
      <MoveButton
        disabled={isBusy}
        label={tr('games_restart')}
        onTap={() => onMove({ type: 'xo_reset' })}
      />
    </div>
  );
}
