import { model } from '../../../model/model';
import type { Move } from '../../../session/games/games';
import { type Data, integerOf, mapOf } from '../../../text/lenient';
import type { ServerGame } from '../server_games';
import styles from './boards.module.css';

/** A board draws the state that the server sent, and offers its moves. It knows no rules. */
export interface BoardProps {
  readonly game: ServerGame;
  /** The last move is not answered yet. */
  readonly isBusy: boolean;
  readonly onMove: (move: Move) => void;
}

/** The one of two named seats that the user has; "" for who only watches. */
export function ownSeat(state: Data, ...names: readonly [string, string]): string {
  const seats = mapOf(state.seats);
  const isOwn = (name: string) => model.ownNameId > 0 && integerOf(seats[name]) === model.ownNameId;
  return names.find(isOwn) ?? '';
}

interface MoveButtonProps {
  readonly label: string;
  readonly onTap: () => void;
  readonly disabled: boolean;
  readonly isMain?: boolean;
}

export const MoveButton = ({ label, onTap, disabled, isMain = false }: MoveButtonProps) => (
  <button
    className={styles.move}
    data-main={isMain}
    disabled={disabled}
    onClick={onTap}
    type="button"
  >
    {label}
  </button>
);
