import { tr } from '../../../i18n/translations';
import type { Move } from '../../../session/games/games';
import { useConfirmGiveUp } from '../confirm_give_up';
import type { PlayedMove } from '../open_game';
import { isAlone, seatOf } from '../seats';
import { type ServerGame, standInText } from '../server_games';
import styles from './boards.module.css';

/** A board draws the state that the server sent, and offers its moves. It knows no rules. */
export interface BoardProps {
  readonly game: ServerGame;
  /** The last move is not answered yet. */
  readonly isBusy: boolean;
  readonly onMove: (move: Move) => void;
  /** The last one that the server has taken, and how the game stood then. */
  readonly lastMove?: PlayedMove | null;
}

/** Whose turn it is, once there is somebody to play with. No names: a second line would move the board. */
export function turnText(turn: string, game: ServerGame): string {
  if (isAlone(game)) return tr('games_waiting_for_other');
  const player = game.players.find(({ nameId }) => seatOf(nameId, game) === turn);
  const status = player && standInText(player);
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
  /** Of several, the one that counts. */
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
  /** Something has been played that isn't decided yet. */
  readonly isUnderWay?: boolean;
}

export function ResetButton(props: ResetButtonProps) {
  const { game, isBusy, onMove, label, isUnderWay = false } = props;
  const reset = useConfirmGiveUp(label, isUnderWay, () => onMove({ type: `${game.kind}_reset` }));
  return <MoveButton disabled={isBusy} label={label} onTap={reset} />;
}
