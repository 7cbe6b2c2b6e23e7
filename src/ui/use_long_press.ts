/*
 * Touch presses start a timer on pointer down, and both the timer and the browser's own context
 * menu event lead to the same long press. A flag shared by the handlers remembers that this
 * happened, so that the click after the release isn't also reported as a tap.
 */
import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';

const LONG_PRESS_MS = 500;

/** Distinguishes taps from long presses, even in browsers that don't open a context menu on a long press. */
export function useLongPress(onTap: (event: MouseEvent) => void, onLongPress?: () => void) {
  const timer = useRef(0);
  const wasLong = useRef(false);
  const cancelTimer = () => clearTimeout(timer.current);
  useEffect(() => () => clearTimeout(timer.current), []);
  const triggerLongPress = () => {
    cancelTimer();
    // Whichever of the timer and the context menu comes second does nothing. Without `onLongPress`
    // the flag stays false, so even a slow press counts as a tap.
    if (wasLong.current || !onLongPress) return;
    wasLong.current = true;
    onLongPress();
  };
  return {
    onPointerDown({ pointerType }: PointerEvent) {
      cancelTimer();
      wasLong.current = false;
      if (pointerType === 'touch')
        timer.current = window.setTimeout(triggerLongPress, LONG_PRESS_MS);
    },
    onPointerUp: cancelTimer,
    onPointerCancel: cancelTimer,
    onContextMenu(event: MouseEvent) {
      event.preventDefault();
      event.stopPropagation();
      triggerLongPress();
    },
    onClick(event: MouseEvent) {
      if (!wasLong.current) onTap(event);
      wasLong.current = false;
    },
  };
}
