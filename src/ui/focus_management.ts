import { when } from 'mobx';
import { isDialogOpen } from './dialogs';
import { isTextField, isTextFieldFocused } from './soft_keyboard';

/**
 * Elements that had the focus and still exist, the latest last. Without text fields, which would
 * open the keyboard again.
 */
let focusHistory: readonly HTMLElement[] = [];

/** In pixels. Users this close to the end of a chat want to follow new lines. */
export const NEAR_END = 96;

/** The regions of a screen that can be focused as a whole. */
const REGIONS = ':is(aside, section, [role=log])[tabindex]';

/** Starts tracking the focus. If the focused control disappears or is disabled, calls `restoreFocus`. */
export function followFocus(): void {
  document.addEventListener('focusin', ({ target }) => {
    const element = target as HTMLElement;
    if (isTextField(element)) return;
    focusHistory = [
      ...focusHistory.filter((other) => other.isConnected && other !== element),
      element,
    ];
  });
  document.addEventListener('keydown', ({ key }) => {
    if (key === 'Tab') document.documentElement.toggleAttribute('data-tabbing', true);
  });
  document.addEventListener('focusout', ({ target, relatedTarget }) => {
    if (relatedTarget) return;
    const element = target as HTMLElement;
    setTimeout(() => {
      // Otherwise the user has just tapped somewhere else.
      if (
        element.getClientRects().length === 0 ||
        element.matches(':disabled, [inert], [inert] *')
      ) {
        restoreFocus(element);
      }
    });
  });
}

/**
 * Moves a lost focus to the open dialog, otherwise to the chat or what replaces it, otherwise to
 * the screen. A button that was only disabled during a request gets it back afterwards.
 */
export function restoreFocus(lostElement?: HTMLElement): void {
  // With a keyboard, users can continue from where the control was; moving the focus would lose that position.
  if (document.activeElement !== document.body || !isTouchDevice()) return;
  const layers = document.querySelectorAll<HTMLElement>('[data-covered=false], [role=dialog]');
  const layer = [...layers].at(-1)!;
  const region = [...layer.querySelectorAll<HTMLElement>(REGIONS)].findLast(isVisible) ?? layer;
  focusOn(region);
  const focusedElement = document.activeElement;
  if (!lostElement?.matches(':disabled') || isTextField(lostElement)) return;
  // Either the element itself or its disabled fieldset.
  const disabled = lostElement.closest('[disabled]')!;
  new MutationObserver((_, observer) => {
    observer.disconnect();
    if (document.activeElement === focusedElement) focusOn(lostElement);
  }).observe(disabled, { attributeFilter: ['disabled'] });
}

/**
 * Call this when a region has become visible, which users of screen readers and keyboards don't
 * notice. Moves the focus to the last focused element in it that is still visible, or to the region
 * itself. Doesn't interrupt typing. Waits until all dialogs are closed; the returned function
 * cancels it.
 */
export function moveFocusInto(region: HTMLElement): () => void {
  return when(
    () => !isDialogOpen(),
    () => {
      if (isTextFieldFocused() || region.contains(document.activeElement)) return;
      const lastFocused = focusHistory.findLast(
        (element) => region.contains(element) && isVisible(element),
      );
      document.documentElement.removeAttribute('data-tabbing');
      focusOn(lastFocused ?? region);
    },
  );
}

/** Focuses without scrolling, and on touch devices without a visible outline. */
export function focusOn(element: HTMLElement): void {
  if (isTouchDevice()) focusTargetIn(element).focus({ preventScroll: true, focusVisible: false });
  else element.focus({ preventScroll: true });
}

/**
 * For a chat, returns the element next to its newest lines, because its first line is far above the
 * visible part. While the user reads older lines, returns the chat itself.
 */
function focusTargetIn(element: HTMLElement): HTMLElement {
  const region = element.matches('[role=log] > section') ? element.parentElement! : element;
  const { scrollHeight, scrollTop, clientHeight } = region;
  const isScrolledBack = scrollHeight - scrollTop - clientHeight > NEAR_END;
  // Without `aria-live=off`, the chat is scrolling to its newest lines, which it announces anyway.
  if (isScrolledBack && region.matches('[aria-live=off]')) return region;
  return region.querySelector<HTMLElement>(':scope[role=log] > section') ?? region;
}

/** On touch devices nobody navigates by keys, although browsers assume it after typing on the screen keyboard. */
const isTouchDevice = () => matchMedia('(hover: none)').matches;

/** Checked before focusing, because some browsers scroll to the focused element despite `preventScroll`. */
function isVisible(element: HTMLElement): boolean {
  const { x, y, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
