import { memo } from 'react';
import { HOME_CELL, LANES, RING, SAFE_STEPS } from './cells';
import styles from './ludo_board.module.css';

const YARDS = [
  [0, 0],
  [9, 0],
  [0, 9],
  [9, 9],
] as const;

const LANE_CELLS = [...LANES.top, ...LANES.right];
const WAY = RING.map(([column, row]) => `${column + 0.5},${row + 0.5}`).join(' ');
const STAR = 'M0-.3.09-.1.3-.09.14.05.19.27 0 .15-.19.27-.14.05-.3-.09-.09-.1Z';

/** Drawn from the cells on which the tokens walk, and only once however they do. */
export const BoardPicture = memo(() => (
  <svg aria-hidden="true" className={styles.picture} viewBox="0 0 15 15">
    {YARDS.map(([column, row]) => (
      <rect
        className={styles.yard}
        height={5.6}
        key={`${column} ${row}`}
        rx={0.8}
        width={5.6}
        x={column + 0.2}
        y={row + 0.2}
      />
    ))}
    <polygon className={styles.way} points={WAY} />
    {LANE_CELLS.map(([column, row]) => (
      <rect
        className={styles.lane}
        height={0.88}
        key={`${column} ${row}`}
        rx={0.2}
        width={0.88}
        x={column + 0.06}
        y={row + 0.06}
      />
    ))}
    {RING.slice(0, -1).map(([column, row], step) => (
      <g key={`${column} ${row}`} transform={`translate(${column + 0.5} ${row + 0.5})`}>
        <rect
          className={styles.cell}
          data-start={step % 13 === 0}
          height={0.88}
          rx={0.2}
          width={0.88}
          x={-0.44}
          y={-0.44}
        />
        {SAFE_STEPS.has(step) && <path className={styles.star} d={STAR} />}
      </g>
    ))}
    <circle className={styles.home} cx={HOME_CELL[0] + 0.5} cy={HOME_CELL[1] + 0.5} r={0.46} />
  </svg>
));
