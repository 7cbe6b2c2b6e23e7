import type { MouseEvent } from 'react';
import { screenArea } from '../screen_area';

/** In pixels from the top left corner of the screen. */
export interface Point {
  readonly x: number;
  readonly y: number;
}

/** What a menu opens next to: the button that opened it, or the position of a tap on a chat line or list row. */
export type MenuAnchor = HTMLElement | Point;

/** The position of a tap, or the center of the control if it was activated with the keyboard. */
export function tapPosition(event: MouseEvent): Point {
  if (event.detail > 0) return { x: event.clientX, y: event.clientY };
  const { left, top, width, height } = event.currentTarget.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}

/** The minimum distance between a menu and the edges of the screen, in pixels. */
const MARGIN = 8;
/** The distance between a menu and its button, in pixels. */
const BUTTON_GAP = 4;

interface Size {
  readonly width: number;
  readonly height: number;
}

/**
 * Keeps a menu next to its anchor, even if the menu grows or the phone is rotated. If there is no
 * anchor or not enough space, the menu becomes a sheet. Returns a cleanup function.
 */
export function positionMenu(menu: HTMLElement, anchor: MenuAnchor | undefined): () => void {
  const update = () => {
    menu.removeAttribute('data-as-sheet');
    const size = { width: menu.offsetWidth, height: menu.scrollHeight };
    const { clientWidth, clientHeight } = screenArea()!;
    const screen = { width: clientWidth, height: clientHeight };
    const position = anchor && positionAt(anchor, size, screen);
    menu.toggleAttribute('data-as-sheet', !position);
    menu.style.left = position ? `${position.x}px` : '';
    // If a notice reduces the available height, the menu moves only as far as necessary.
    const maxTop = `100% - ${size.height + MARGIN}px`;
    menu.style.top = position ? `clamp(${MARGIN}px, ${position.y}px, ${maxTop})` : '';
  };
  update();
  const observer = new ResizeObserver(update);
  for (const element of [menu, document.documentElement]) observer.observe(element);
  return () => observer.disconnect();
}

function positionAt(anchor: MenuAnchor, menu: Size, screen: Size): Point | null {
  if (anchor instanceof HTMLElement)
    return positionAtButton(anchor.getBoundingClientRect(), menu, screen);
  if (menu.height > screen.height - 2 * MARGIN) return null;
  return {
    x: positionBeside(anchor.x, menu.width, screen.width),
    y: positionBeside(anchor.y, menu.height, screen.height),
  };
}

/**
 * Returns the position of a menu below its button, or above it if there is more space. Returns null
 * if the menu would cover the button. The side doesn't depend on the menu's size, so that the menu
 * stays there when a submenu opens.
 */
export function positionAtButton(
  button: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
  menu: Size,
  screen: Size,
): Point | null {
  const spaceAbove = button.top - BUTTON_GAP - MARGIN;
  const spaceBelow = screen.height - button.bottom - BUTTON_GAP - MARGIN;
  if (menu.height > Math.max(spaceAbove, spaceBelow)) return null;
  return {
    x: positionBeside(button.left, menu.width, screen.width, button.right),
    y: spaceAbove > spaceBelow ? button.top - BUTTON_GAP - menu.height : button.bottom + BUTTON_GAP,
  };
}

/**
 * Returns the menu's position along one axis. The menu starts where its anchor starts or, if there
 * isn't enough space, ends where its anchor ends. A tap starts and ends at the same point.
 */
export function positionBeside(
  anchorStart: number,
  length: number,
  screen: number,
  anchorEnd = anchorStart,
): number {
  const maxStart = screen - MARGIN - length;
  const start = anchorStart <= maxStart ? anchorStart : anchorEnd - length;
  return Math.max(MARGIN, Math.min(start, maxStart));
}
