/*
 * Draws the static Ludo board as one SVG whose units are cells, so positions from the cells module
 * serve directly as coordinates. Only the bottom left quarter is laid out; each color repeats it
 * with a further quarter turn around the center at 7.5, which matches how token cells are rotated.
 */
import { memo, type ReactNode } from 'react';
import type { HexColor } from '../../../ui/colors';
import { type Cell, HOME_LANE, isSafe, RING_QUARTER } from './cells';
import styles from './ludo_board.module.css';

/**
 * Centered on 0,0, because Square moves the origin to the middle of its cell. The points reach 0.3
 * from there, within the square's 0.44.
 */
const STAR = 'M0-.3.09-.1.3-.09.14.05.19.27 0 .15-.19.27-.14.05-.3-.09-.09-.1Z';

interface BoardPictureProps {
  /** The colors of the four corners, clockwise from the bottom left. */
  readonly colors: readonly HexColor[];
}

/** The board without its tokens. Memoized, so that it isn't redrawn when tokens move. */
export const BoardPicture = memo(({ colors }: BoardPictureProps) => (
  <svg aria-hidden="true" className={styles.picture} viewBox="0 0 15 15">
    {colors.map((color, corner) => (
      <g key={color} style={{ color }} transform={`rotate(${90 * corner} 7.5 7.5)`}>
        <rect className={styles.yard} height={5.6} rx={0.8} width={5.6} x={0.2} y={9.2} />
        <rect className={styles.home} height={1.4} rx={0.4} width={1.4} x={6.06} y={7.54} />
        {RING_QUARTER.map((cell, step) => (
          <Square cell={cell} className={step === 0 ? styles.own : styles.cell} key={step}>
            {isSafe(step) && <path className={styles.star} d={STAR} />}
          </Square>
        ))}
        {HOME_LANE.map((cell, step) => (
          <Square cell={cell} className={styles.own} key={step} />
        ))}
      </g>
    ))}
  </svg>
));

interface SquareProps {
  readonly cell: Cell;
  readonly className: string | undefined;
  readonly children?: ReactNode;
}

/**
 * Cell [6, 14] moves the origin to 6.5, 14.5, and its square spans 6.06 to 6.94 across, which
 * leaves a gap of 0.12 to the next one.
 */
const Square = ({ cell: [column, row], className, children }: SquareProps) => (
  <g transform={`translate(${column + 0.5} ${row + 0.5})`}>
    <rect className={className} height={0.88} rx={0.2} width={0.88} x={-0.44} y={-0.44} />
    {children}
  </g>
);
