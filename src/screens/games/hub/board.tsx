import { tr } from '../../../i18n/translations';
import type { Move } from '../../../session/games/games';
import { useConfirmGiveUp } from '../confirm_give_up';
import type { PlayedMove } from '../open_game';
import { isAlone, seatOf } from '../seats';
import { botOrOfflineText, type ServerGame } from '../server_games';
import styles from './boards.module.css';

/** A board draws the state that the server sent, and offers the moves. It doesn't know the rules. */
export interface BoardProps {
  readonly game: ServerGame;
  /** A request is pending, or the game is over. */
  readonly isBusy: boolean;
  readonly onMove: (move: Move) => void;
  /** The user's last accepted move, with the game as it was before. */
  readonly lastMove?: PlayedMove | null;
}

/**
 * Whose turn it is, or that another player is missing. Shows the seat's letter, not the name: a second line of
 * text would move the board.
 */
export function turnText(turn: string, game: ServerGame): string {
  if (isAlone(game)) return tr('games_waiting_for_other');
  const player = game.players.find(({ nameId }) => seatOf(nameId, game) === turn);
  const status = player && botOrOfflineText(player);
  return tr('games_turn', { who: turn }) + (status ? ` • ${status}` : '');
}

export const SeatMark = ({ seat }: { readonly seat: string }) =>
  seat && (
    <b className={styles.seat} data-owner={seat}>
      {seat}
    </b>
  );

interface MoveButtonProps {
  readonly label: string;
  readonly onTap: () => void;
  readonly disabled: boolean;
  readonly isMain?: boolean;
  /** For one of several options: whether it is the selected one. */
  readonly isChosen?: boolean;
}

export const MoveButton = ({
  label,
  onTap,
  disabled,
  isMain = false,
  isChosen,
}: MoveButtonProps) => (
  <button
    aria-pressed={isChosen}
    className={styles.move}
    data-main={isMain}
    disabled={disabled}
    onClick={onTap}
    type="button"
  >
    {label}
  </button>
);

interface ResetButtonProps extends BoardProps {
  readonly label: string;
  /** Whether players would lose progress. */
  readonly isInProgress?: boolean;
}

export function ResetButton(props: ResetButtonProps) {
  const { game, isBusy, onMove, label, isInProgress = false } = props;
  const reset = useConfirmGiveUp(label, isInProgress, () => onMove({ type: `${game.kind}_reset` }));
  return <MoveButton disabled={isBusy} label={label} onTap={reset} />;
}
