import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { listOf, textOf } from '../../../text/lenient';
import { seatOf } from '../seats';
import { type BoardProps, ResetButton, turnWords } from './board';
import styles from './boards.module.css';

export function NoughtsBoard(props: BoardProps) {
  const { game, isBusy, onMove } = props;
  const { state } = game;
  const board = listOf(state.board).map(textOf);
  const cells = Array.from({ length: 9 }, (_, index) => board[index] ?? '');
  const own = seatOf(model.ownNameId, game);
  const turn = textOf(state.turn) || 'X';
  const winner = textOf(state.winner);
  const result =
    winner.toLowerCase() === 'draw' ? tr('games_draw') : tr('games_winner', { who: winner });
  const isOwnTurn = own === turn && !winner && !isBusy;
  return (
    <div className={styles.board}>
      <p aria-live="polite" className={styles.line}>
        {winner ? result : turnWords(turn, game)}
        {own && tr('games_you_are', { who: own })}
      </p>
      <div className={styles.noughts}>
        {cells.map((symbol, idx) => (
          <button
            // Really disabled, the one just taken would not get the focus back with the next turn.
            aria-disabled={symbol !== ''}
            aria-label={`${tr('games_cell', { number: idx + 1 })} ${symbol}`}
            data-owner={symbol}
            disabled={!isOwnTurn}
            key={idx}
            onClick={() => symbol === '' && onMove({ type: 'xo_move', idx })}
            type="button"
          >
            {symbol}
          </button>
        ))}
      </div>
      <ResetButton
        {...props}
        isUnderWay={!winner && cells.some(Boolean)}
        label={tr('games_restart')}
      />
    </div>
  );
}
