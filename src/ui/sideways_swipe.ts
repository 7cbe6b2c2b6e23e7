import type { TouchEvent } from 'react';
import { direction } from '../i18n/direction';

const MIN_DISTANCE = 60;

/** Touch handlers that switch to the next or previous page when the user swipes sideways. */
export function sidewaysSwipe<Page>(
  pages: readonly Page[],
  shown: Page,
  onShow: (page: Page) => void,
) {
  let start: { x: number; y: number } | null = null;
  return {
    onTouchStart({ touches, target }: TouchEvent) {
      const { clientX: x, clientY: y } = touches[0]!;
      // In a text field, swiping moves the cursor.
      const isInText = (target as Element).matches('textarea, input[type="text"]');
      start = touches.length === 1 && !isInText ? { x, y } : null;
    },
    onTouchEnd({ changedTouches }: TouchEvent) {
      if (!start) return;
      const { clientX, clientY } = changedTouches[0]!;
      const [x, y] = [clientX - start.x, clientY - start.y];
      start = null;
      if (Math.abs(x) < MIN_DISTANCE || Math.abs(x) < 2 * Math.abs(y)) return;
      const next = pages[pages.indexOf(shown) + (x < 0 === direction.isRtl ? -1 : 1)];
      if (next !== undefined) onShow(next);
    },
  };
}
