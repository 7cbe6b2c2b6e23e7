import { tr } from '../../../i18n/translations';
import type { Move } from '../../../session/games/games';
import { useConfirmGiveUp } from '../confirm_give_up';
import type { PlayedMove } from '../open_game';
import { isAlone, seatOf } from '../seats';
import { botOrOfflineText, type ServerGame } from '../server_games';
import styles from './boards.module.css';

/**
 * The props of a game's board. The board shows the state sent by the server and lets the user make moves. It
 * doesn't know the rules.
 */
export interface BoardProps {
  readonly game: ServerGame;
  /** Whether moves are disabled, because a request is pending or the game is over. */
  readonly isBusy: boolean;
  readonly onMove: (move: Move) => void;
  /** The user's last accepted move, with the state of the game before it. */
  readonly lastMove?: PlayedMove | null;
}

/**
 * Says whose turn it is, or that another player is needed. Shows the seat's letter instead of the player's name,
 * because a second line of text would shift the board.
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
  /** Whether the option is selected. Undefined if the button isn't an option. */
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
  /** Whether a restart would cost the players their progress. */
  readonly isInProgress?: boolean;
}

export function ResetButton(props: ResetButtonProps) {
  const { game, isBusy, onMove, label, isInProgress = false } = props;
  const reset = useConfirmGiveUp(label, isInProgress, () => onMove({ type: `${game.kind}_reset` }));
  return <MoveButton disabled={isBusy} label={label} onTap={reset} />;
}
