import type { MouseEvent } from 'react';
import { screenArea } from '../screen_area';

/** A position on the screen. */
export interface Point {
  readonly x: number;
  readonly y: number;
}

/** The position of a tap. For a click by keyboard, the center of the control. */
export function tapPosition(event: MouseEvent): Point {
  if (event.detail > 0) return { x: event.clientX, y: event.clientY };
  const { left, top, width, height } = event.currentTarget.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}

/** The distance between a menu and the edges of the screen, in pixels. */
const MARGIN = 8;

/**
 * Keeps a menu next to the finger, even if the menu grows or the phone is rotated. Without enough
 * space or a finger position, it becomes a sheet. Returns the cleanup function.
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
    menu.style.left = `${positionBeside(anchor.x, width, clientWidth)}px`;
    const top = positionBeside(anchor.y, height, clientHeight);
    // If a notice reduces the available height, the menu moves only as far as necessary.
    menu.style.top = `clamp(${MARGIN}px, ${top}px, 100% - ${height + MARGIN}px)`;
  };
  update();
  const observer = new ResizeObserver(update);
  for (const element of [menu, document.documentElement]) observer.observe(element);
  return () => observer.disconnect();
}

/**
 * Returns where the menu starts, along one axis: at the finger, or so that it ends there if there
 * isn't enough space after the finger.
 */
export function positionBeside(finger: number, length: number, screen: number): number {
  const maxStart = screen - MARGIN - length;
  const start = finger <= maxStart ? finger : finger - length;
  return Math.max(MARGIN, Math.min(start, maxStart));
}
