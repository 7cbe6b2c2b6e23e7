import type { MouseEvent } from 'react';
import { screenArea } from '../screen_area';

/** A place on the screen. */
export interface Point {
  readonly x: number;
  readonly y: number;
}

/** Where the finger tapped; for the keyboard, which has no finger, the middle of what it pressed. */
export function tapPosition(event: MouseEvent): Point {
  if (event.detail > 0) return { x: event.clientX, y: event.clientY };
  const { left, top, width, height } = event.currentTarget.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}

/** Between a menu and the edges of the screen. */
const MARGIN = 8;

/**
 * Keeps a menu beside the finger, also when it grows or the phone is turned. Where there is no room
 * for it, or no finger, it becomes a sheet. Returns the function that ends this.
 */
export function positionMenu(menu: HTMLElement, anchor: Point | undefined): () => void {
  const update = () => {
    menu.removeAttribute('data-as-sheet');
    const { offsetWidth: width, scrollHeight: height } = menu;
    const { clientWidth, clientHeight } = screenArea()!;
    const fits = height <= clientHeight - 2 * MARGIN;
    menu.toggleAttribute('data-as-sheet', !anchor || !fits);
    if (!anchor || !fits) {
      menu.style.left = '';
      menu.style.top = '';
      return;
    }
    menu.style.left = `${besides(anchor.x, width, clientWidth)}px`;
    const top = besides(anchor.y, height, clientHeight);
    // A notice that comes moves it no further than it has to.
    menu.style.top = `clamp(${MARGIN}px, ${top}px, 100% - ${height + MARGIN}px)`;
  };
  update();
  const observer = new ResizeObserver(update);
  for (const element of [menu, document.documentElement]) observer.observe(element);
  return () => observer.disconnect();
}

/** Where a length begins that starts at the finger or ends there, whichever the screen has room for. */
export function besides(finger: number, length: number, screen: number): number {
  const maxStart = screen - MARGIN - length;
  const start = finger <= maxStart ? finger : finger - length;
  return Math.max(MARGIN, Math.min(start, maxStart));
}
