/*
 * Draws a die face as an SVG, taking the pips from a table indexed by the number. The dark and
 * rolling looks are left to the stylesheet, which gets them as data attributes.
 */
import styles from './dice.module.css';

/**
 * The index of a row is its number of pips, so the empty row 0 must stay. Positions use the 100 by
 * 100 view box.
 */
const PIPS: readonly (readonly (readonly [number, number])[])[] = [
  [],
  [[50, 50]],
  [
    [28, 28],
    [72, 72],
  ],
  [
    [26, 26],
    [50, 50],
    [74, 74],
  ],
  [
    [28, 28],
    [72, 28],
    [28, 72],
    [72, 72],
  ],
  [
    [28, 28],
    [72, 28],
    [50, 50],
    [28, 72],
    [72, 72],
  ],
  [
    [28, 25],
    [72, 25],
    [28, 50],
    [72, 50],
    [28, 75],
    [72, 75],
  ],
];

interface DiceProps {
  /** The rolled number; 0 before the first roll. */
  readonly value: number;
  /** In pixels. */
  readonly size: number;
  readonly isRolling?: boolean;
  readonly isDark?: boolean;
}

export function Dice({ value, size, isRolling = false, isDark = false }: DiceProps) {
  // Clamping makes 9 show six pips and -1 show the dash.
  const face = Math.min(Math.max(value, 0), 6);
  return (
    <svg
      aria-label={`🎲 ${face || '-'}`}
      className={styles.dice}
      data-dark={isDark}
      data-rolling={isRolling}
      height={size}
      role="img"
      viewBox="0 0 100 100"
      width={size}
    >
      <rect height={96} rx={22} width={96} x={2} y={2} />
      {face === 0 && (
        <text textAnchor="middle" x={50} y={64}>
          -
        </text>
      )}
      {PIPS[face]?.map(([x, y]) => (
        <circle cx={x} cy={y} key={`${x} ${y}`} r={9} />
      ))}
    </svg>
  );
}
