/*
 * Shows the last number drawn, the limits and the recent draws, all read from the server's state.
 * A tap sends `rng_draw` without a number, so the draw itself is not made here.
 */
import { tr } from '../../../i18n/translations';
import { integerOrNull, listOf, objectOf, textOf } from '../../../text/lenient_json';
import { type BoardProps, MoveButton, ResetButton } from './board';
import styles from './boards.module.css';

const MAX_DRAWS_SHOWN = 12;

export function NumberBoard(props: BoardProps) {
  const { game, isBusy, onMove } = props;
  const { state } = game;
  // The list below takes the end of the history and turns it round. Of 15 draws it shows the 15th
  // first and the 4th last.
  const draws = listOf(state.history).map((draw) => textOf(objectOf(draw).value));
  return (
    <div className={styles.board}>
      <output className={styles.number}>{textOf(objectOf(state.last).value) || '—'}</output>
      <p className={styles.muted} dir="ltr">
        {integerOrNull(state.min) ?? 1} → {integerOrNull(state.max) ?? 100}
      </p>
      <MoveButton
        disabled={isBusy}
        isMain
        label={tr('games_draw_number')}
        onTap={() => onMove({ type: 'rng_draw' })}
      />
      {draws.length > 0 && (
        <ul className={styles.chips}>
          {draws
            .slice(-MAX_DRAWS_SHOWN)
            .reverse()
            .map((value, index) => (
              <li key={index}>{value}</li>
            ))}
        </ul>
      )}
      <ResetButton {...props} label={tr('games_clear_draws')} />
    </div>
  );
}
