import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';

const LONG_MS = 500;

/** Tells taps from long presses, also where the browser has no context menu for them. */
export function useLongPress(onTap: (event: MouseEvent) => void, onLongPress?: () => void) {
  const timer = useRef(0);
  const wasLong = useRef(false);
  const release = () => clearTimeout(timer.current);
  useEffect(() => () => clearTimeout(timer.current), []);
  const pressLong = () => {
    release();
    if (wasLong.current || !onLongPress) return;
    wasLong.current = true;
    onLongPress();
  };
  return {
    onPointerDown({ pointerType }: PointerEvent) {
      release();
      wasLong.current = false;
      if (pointerType === 'touch') timer.current = window.setTimeout(pressLong, LONG_MS);
    },
    onPointerUp: release,
    onPointerCancel: release,
    onContextMenu(event: MouseEvent) {
      event.preventDefault();
      event.stopPropagation();
      pressLong();
    },
    onClick(event: MouseEvent) {
      if (!wasLong.current) onTap(event);
      wasLong.current = false;
    },
  };
}
