import type { TouchEvent } from 'react';
import { direction } from '../i18n/direction';

const SHORTEST = 60;

/** Handlers that tell of a finger's move to the next page (1) or to the one before (-1). */
export function sidewaysSwipe(onSwipe: (steps: 1 | -1) => void) {
  let start: { x: number; y: number } | null = null;
  return {
    onTouchStart({ touches }: TouchEvent) {
      const { clientX: x, clientY: y } = touches[0]!;
      start = touches.length === 1 ? { x, y } : null;
    },
    onTouchEnd({ changedTouches }: TouchEvent) {
      if (!start) return;
      const { clientX, clientY } = changedTouches[0]!;
      const [x, y] = [clientX - start.x, clientY - start.y];
      start = null;
      if (Math.abs(x) < SHORTEST || Math.abs(x) < 2 * Math.abs(y)) return;
      onSwipe(x < 0 === direction.isRtl ? -1 : 1);
    },
  };
}
