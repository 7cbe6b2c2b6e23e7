/*
 * Shows the label of the last spin, whose turn it is and the segments, and sends `wheel_spin` on a
 * tap. The move carries no result: the label and the count of spins come back in the server's
 * state.
 */
import { tr } from '../../../i18n/translations';
import { integerOf, listOf, objectOf, textOf } from '../../../text/lenient_json';
import { playerName } from '../server_games';
import { type BoardProps, MoveButton, ResetButton } from './board';
import styles from './boards.module.css';

const MAX_SEGMENTS_SHOWN = 24;

export function WheelBoard(props: BoardProps) {
  const { game, isBusy, onMove } = props;
  const { state } = game;
  // Without a positive ID there is nobody to name, so the text below says that the wheel is ready.
  const turn = integerOf(state.turnNameId);
  const spins = integerOf(state.spins);
  // Keeps the first 24 labels: of 30 segments, the last 6 aren't listed, though the wheel can
  // still show one of them as its result.
  const segments = listOf(state.segments).map(textOf).slice(0, MAX_SEGMENTS_SHOWN);
  return (
    <div className={styles.board}>
      <div aria-live="polite">
        {/* The key changes with every spin, which restarts the animation. */}
        <div className={styles.wheel} data-spun={spins > 0} key={spins}>
          <span>{textOf(objectOf(state.last).label) || '🎡'}</span>
        </div>
      </div>
      <p aria-live="polite" className={styles.message}>
        {turn > 0
          ? tr('games_wheel_turn', { who: playerName(turn, game), spins })
          : tr('games_wheel_ready')}
      </p>
      {segments.length > 0 && (
        <ul className={styles.chips}>
          {segments.map((label, index) => (
            <li key={index}>{label}</li>
          ))}
        </ul>
      )}
      <MoveButton
        disabled={isBusy}
        isMain
        label={tr('games_spin')}
        onTap={() => onMove({ type: 'wheel_spin' })}
      />
      <ResetButton {...props} label={tr('games_reset')} />
    </div>
  );
}
