/*
 * Shows the round, its outcome and the score, and sends the user's choice as `rps_choose`. Two
 * sources are combined: the server's `chosen` list says who has chosen, and `lastMove` says what
 * the user chose. The mark on a button needs the second, the disabling of the buttons the first.
 */
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { stringifyJson } from '../../../platform/bigint_json';
import { integerOf, integerOrNull, listOf, objectOf, textOf } from '../../../text/lenient_json';
import { playerName, type ServerGame } from '../server_games';
import { type BoardProps, MoveButton, ResetButton } from './board';
import styles from './boards.module.css';

const CHOICES = [
  ['rock', 'games_rock'],
  ['paper', 'games_paper'],
  ['scissors', 'games_scissors'],
] as const;

/**
 * A choice that isn't in the list is shown as the server wrote it.
 */
function choiceName(choice: string): string {
  const known = CHOICES.find(([name]) => name === choice);
  return known ? tr(known[1]) : choice;
}

/** Identifies a round. Some servers don't number the rounds, but the score changes with each one. */
const roundOf = ({ gameId, state }: ServerGame) =>
  stringifyJson([gameId, state.round, state.score]);

export function RockPaperScissorsBoard(props: BoardProps) {
  const { game, isBusy, lastMove, onMove } = props;
  const { state } = game;
  const [wonByA, wonByB, ties] = ['A', 'B', 'ties'].map((key) =>
    integerOf(objectOf(state.score)[key]),
  ) as [number, number, number];
  const result = objectOf(state.result);
  const [a, b] = [textOf(result.a), textOf(result.b)].map(choiceName) as [string, string];
  const winner = integerOf(result.winnerNameId);
  const round = tr('games_round', { number: integerOrNull(state.round) ?? 1 });
  // `lastMove.game` is the state before the move. If that was round 1 and the game is now in round
  // 2, the texts differ and the old choice is no longer marked.
  const isThisRound = lastMove && roundOf(lastMove.game) === roundOf(game);
  const choice = isThisRound ? textOf(lastMove.move.choice) : '';
  // A player's first choice is final until the server clears it.
  const hasChosen = listOf(state.chosen).map(integerOf).includes(model.ownNameId);
  // A winner of 0 reads as a tie. The text is used below only if both choices are known, so a
  // round without a result doesn't appear as tied.
  const outcome = winner
    ? tr('games_round_won', { who: playerName(winner, game), a, b })
    : tr('games_round_tied', { a, b });
  // The mark stays if the server confirms the choice or sends no `chosen` at all. An empty list,
  // as after a reset, is truthy and removes it.
  return (
    <div className={styles.board}>
      <p aria-live="polite" className={styles.message}>
        {hasChosen ? tr('games_waiting_for_other') : a && b ? outcome : round}
      </p>
      <p className={styles.muted}>{tr('games_score', { a: wonByA, b: wonByB, ties })}</p>
      <div className={styles.row}>
        {CHOICES.map(([name, label]) => (
          <MoveButton
            disabled={isBusy || hasChosen}
            isChosen={name === choice && (hasChosen || !state.chosen)}
            isMain
            key={name}
            label={tr(label)}
            onTap={() => onMove({ type: 'rps_choose', choice: name })}
          />
        ))}
      </div>
      <ResetButton
        {...props}
        isInProgress={wonByA + wonByB + ties > 0}
        label={tr('games_reset_score')}
      />
    </div>
  );
}
