import type { CSSProperties } from 'react';
import { type HexColor, readableWithWhite } from './colors';

const GLOW = '#FFEB3B';
const OUTLINE = '#D32F2F';

/**
 * How a name shows its rank on a light ground. The highest ranks have gold and white, which keep
 * their colour inside a red outline; every other colour is as dark as reading needs.
 */
export function nameStyle(rank: string, color: HexColor): CSSProperties {
  if (rank === '9' || rank === '10') {
    return { color, textShadow: Array(4).fill(`0 0 1.5px ${OUTLINE}`).join() };
  }
  const hasGlow = rank >= '4' && rank <= '8' && rank.length === 1;
  return {
    color: readableWithWhite(color),
    textShadow: hasGlow ? `0 0 3px ${GLOW}` : undefined,
  };
}
