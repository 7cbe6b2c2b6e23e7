import { type CSSProperties, Fragment, type ReactNode, useState } from 'react';
import type { HexColor } from '../../../ui/colors';
import { BoardPicture } from './board_picture';
import type { Cell } from './cells';
import styles from './ludo_board.module.css';

interface BoardToken {
  readonly key: string;
  readonly cell: Cell;
  readonly isInYard: boolean;
  readonly color: HexColor;
  /** The letter or number on the token. */
  readonly label: string;
  /** Whether the token belongs to the player whose turn it is. */
  readonly isOnTurn: boolean;
  /** The label for screen readers. */
  readonly name: string;
  /** Called when the user taps the token. Missing if the token can't move now. */
  readonly onTap?: (() => void) | undefined;
}

interface LudoBoardProps {
  readonly tokens: readonly BoardToken[];
  /** The colors of the four corners, clockwise from the bottom left. */
  readonly colors: readonly HexColor[];
  /** The duration of the animation when a token changes its cell. */
  readonly travelMs: number;
  /**
   * Draws a line behind a moving token, and highlights the token until the next move. For boards that animate a
   * move over several cells as one step.
   */
  readonly marksMoves?: boolean;
  /** Content shown on top of the board. */
  readonly children?: ReactNode;
}

/** Spreads out tokens that share a cell, so that each of them can be seen and tapped. */
function tokenOffsets(tokens: readonly BoardToken[]): ReadonlyMap<string, Cell> {
  const placed = tokens.map((token): [string, Cell] => {
    const together = tokens.filter(({ cell }) => cell.join() === token.cell.join());
    if (together.length === 1) return [token.key, [0, 0]];
    const angle = (2 * Math.PI * together.indexOf(token)) / together.length - Math.PI / 4;
    return [token.key, [0.24 * Math.cos(angle), 0.24 * Math.sin(angle)]];
  });
  return new Map(placed);
}

/** The tokens that moved in the latest change, by key and with their previous positions. */
function useLatestMoves(tokens: readonly BoardToken[]): ReadonlyMap<string, BoardToken> {
  const [latestChange, setLatestChange] = useState({
    tokens,
    moves: new Map<string, BoardToken>(),
  });
  const before = new Map(latestChange.tokens.map((token) => [token.key, token]));
  const changed = tokens.filter(({ key, cell }) => before.get(key)?.cell.join() !== cell.join());
  if (!changed.length) return latestChange.moves;
  const moves = new Map(
    changed.flatMap(({ key }) => {
      const last = before.get(key);
      return last ? [[key, last]] : [];
    }),
  );
  setLatestChange({ tokens, moves });
  return moves;
}

/** The Ludo board, used for both the local game and the room's tables. */
export function LudoBoard(props: LudoBoardProps) {
  const { tokens, colors, travelMs, marksMoves = false, children } = props;
  const offsetByKey = tokenOffsets(tokens);
  const moves = useLatestMoves(tokens);
  const style = { '--travel': `${travelMs}ms` };
  return (
    <div className={styles.board} dir="ltr" style={style as CSSProperties}>
      <div className={styles.grid}>
        <BoardPicture colors={colors} />
        {tokens.map((token) => {
          const from = moves.get(token.key);
          if (!from) return null;
          const key = `${token.key} ${from.cell} ${token.cell}`;
          const isCaptured = token.isInYard && !from.isInYard;
          return (
            <Fragment key={key}>
              {marksMoves && <Trail color={token.color} from={from.cell} to={token.cell} />}
              {isCaptured && <Burst cell={from.cell} color={token.color} />}
            </Fragment>
          );
        })}
        {tokens.map((token) => (
          <Token
            hasMoved={marksMoves && moves.has(token.key)}
            key={token.key}
            offset={offsetByKey.get(token.key) ?? [0, 0]}
            token={token}
          />
        ))}
      </div>
      {children}
    </div>
  );
}

interface TrailProps {
  readonly from: Cell;
  readonly to: Cell;
  readonly color: HexColor;
}

/** The line behind a moving token. */
function Trail({ from, to, color }: TrailProps) {
  const [columns, rows] = [to[0] - from[0], to[1] - from[1]];
  const percent = (cells: number) => `${(cells / 15) * 100}%`;
  return (
    <span
      className={styles.trail}
      style={{
        color,
        left: percent(from[0] + 0.5),
        top: percent(from[1] + 0.5),
        width: percent(Math.hypot(columns, rows)),
        transform: `translateY(-50%) rotate(${Math.atan2(rows, columns)}rad)`,
      }}
    />
  );
}

const translateTo = ([column, row]: Cell) => `translate(${column * 100}%, ${row * 100}%)`;

/** A ring and six sparks where a token was captured. */
const Burst = ({ cell, color }: { readonly cell: Cell; readonly color: HexColor }) => (
  <svg
    aria-hidden="true"
    className={styles.burst}
    style={{ color, transform: translateTo(cell) }}
    viewBox="0 0 1 1"
  >
    <g>
      <circle cx={0.5} cy={0.5} r={1.45} />
      <circle className={styles.sparks} cx={0.5} cy={0.5} pathLength={6} r={1.75} />
    </g>
  </svg>
);

interface TokenProps {
  readonly token: BoardToken;
  readonly offset: Cell;
  readonly hasMoved: boolean;
}

function Token({ token, offset, hasMoved }: TokenProps) {
  const { cell, color, label, isOnTurn, name, onTap } = token;
  const isCrowded = offset[0] !== 0 || offset[1] !== 0;
  return (
    <button
      aria-label={name}
      className={styles.token}
      data-crowded={isCrowded}
      data-movable={onTap !== undefined}
      data-moved={hasMoved}
      data-turn={isOnTurn}
      disabled={!onTap}
      onPointerDown={onTap}
      onClick={(event) => {
        // Only handles clicks from keyboards and screen readers, because taps are handled on pointerdown.
        if (event.detail === 0) onTap?.();
      }}
      style={
        {
          '--color': color,
          transform: translateTo([cell[0] + offset[0], cell[1] + offset[1]]),
        } as CSSProperties
      }
      type="button"
    >
      <span>{label}</span>
    </button>
  );
}
