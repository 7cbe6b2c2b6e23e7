import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import type { HexColor } from '../../../ui/colors';
import { BoardPicture } from './board_picture';
import type { Cell } from './cells';
import styles from './ludo_board.module.css';

interface BoardToken {
  readonly key: string;
  readonly cell: Cell;
  readonly isInYard: boolean;
  readonly color: HexColor;
  /** One letter or number. */
  readonly label: string;
  /** Belongs to whose turn it is. */
  readonly isOnTurn: boolean;
  /** What it is called by those who don't see it. */
  readonly name: string;
  /** Without it the token cannot move now. */
  readonly onTap?: (() => void) | undefined;
}

interface LudoBoardProps {
  readonly tokens: readonly BoardToken[];
  /** Quarter turns of the whole board, clockwise. */
  readonly quarterTurns?: number;
  /** How long a token is on its way. */
  readonly travelMs: number;
  /** Where tokens go their way in one piece, a line shows it. */
  readonly hasTrails?: boolean;
  readonly children?: ReactNode;
}

/** Tokens that share a cell stand beside each other, so that each can be seen and tapped. */
function offsets(tokens: readonly BoardToken[]): ReadonlyMap<string, Cell> {
  const placed = tokens.map((token): [string, Cell] => {
    const together = tokens.filter(({ cell }) => cell.join() === token.cell.join());
    if (together.length === 1) return [token.key, [0, 0]];
    const angle = (2 * Math.PI * together.indexOf(token)) / together.length - Math.PI / 4;
    return [token.key, [0.24 * Math.cos(angle), 0.24 * Math.sin(angle)]];
  });
  return new Map(placed);
}

/** The board that every Ludo plays on. Only the tokens have colours. */
export function LudoBoard(props: LudoBoardProps) {
  const { tokens, quarterTurns = 0, travelMs, hasTrails = false, children } = props;
  const places = offsets(tokens);
  const style = { '--turn': `${quarterTurns * 90}deg`, '--travel': `${travelMs}ms` };
  return (
    <div className={styles.board} dir="ltr" style={style as CSSProperties}>
      <div className={styles.grid}>
        <BoardPicture />
        {hasTrails &&
          tokens.map(({ key, cell, color }) => <Trail cell={cell} color={color} key={key} />)}
        {tokens.map((token) => (
          <Token key={token.key} offset={places.get(token.key) ?? [0, 0]} token={token} />
        ))}
      </div>
      {children}
    </div>
  );
}

/** The line behind a token that is on its way. */
function Trail({ cell, color }: Pick<BoardToken, 'cell' | 'color'>) {
  const last = useRef(cell);
  const [from, setFrom] = useState<Cell | null>(null);
  const [column, row] = cell;
  useEffect(() => {
    const [lastColumn, lastRow] = last.current;
    if (lastColumn !== column || lastRow !== row) setFrom(last.current);
    last.current = [column, row];
  }, [column, row]);
  if (!from) return null;
  const [columns, rows] = [column - from[0], row - from[1]];
  const share = (cells: number) => `${(cells / 15) * 100}%`;
  return (
    <span
      className={styles.trail}
      key={`${from} ${cell}`}
      onAnimationEnd={() => setFrom(null)}
      style={{
        color,
        left: share(from[0] + 0.5),
        top: share(from[1] + 0.5),
        width: share(Math.hypot(columns, rows)),
        transform: `translateY(-50%) rotate(${Math.atan2(rows, columns)}rad)`,
      }}
    />
  );
}

interface TokenProps {
  readonly token: BoardToken;
  readonly offset: Cell;
}

const at = ([column, row]: Cell) => `translate(${column * 100}%, ${row * 100}%)`;

function Token({ token, offset }: TokenProps) {
  const { cell, isInYard, color, label, isOnTurn, name, onTap } = token;
  const last = useRef({ cell, isInYard });
  const [capturedAt, setCapturedAt] = useState<Cell | null>(null);
  useEffect(() => {
    if (isInYard && !last.current.isInYard) setCapturedAt(last.current.cell);
    last.current = { cell, isInYard };
  }, [cell, isInYard]);
  const isCrowded = offset[0] !== 0 || offset[1] !== 0;
  return (
    <>
      {capturedAt && (
        <span
          className={styles.burst}
          onAnimationEnd={() => setCapturedAt(null)}
          style={{ color, transform: at(capturedAt) }}
        />
      )}
      <button
        aria-label={name}
        className={styles.token}
        data-crowded={isCrowded}
        data-movable={onTap !== undefined}
        data-turn={isOnTurn}
        disabled={!onTap}
        onPointerDown={onTap}
        onClick={(event) => {
          // Keys make clicks without a finger.
          if (event.detail === 0) onTap?.();
        }}
        style={
          {
            '--color': color,
            transform: at([cell[0] + offset[0], cell[1] + offset[1]]),
          } as CSSProperties
        }
        type="button"
      >
        <span>{label}</span>
      </button>
    </>
  );
}
