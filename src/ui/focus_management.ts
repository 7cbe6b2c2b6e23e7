import { when } from 'mobx';
import { isDialogOpen } from './dialogs';
import { isTextField, isTextFieldFocused } from './soft_keyboard';

/**
 * Elements that have had the focus and still exist, the most recent last. Excludes text fields,
 * because focusing them would open the keyboard again.
 */
let focusHistory: readonly HTMLElement[] = [];

/** In pixels. Users who have scrolled this close to the end of a chat want to follow new lines. */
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
      // The focused element was hidden or disabled. Otherwise, the user has just tapped somewhere else.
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
 * Call this when the focused element has disappeared or was disabled. Moves the focus to the top
 * dialog or screen, or to the region displayed there, such as the chat. A button that was only
 * disabled during a request gets the focus back afterwards.
 */
export function restoreFocus(lostElement?: HTMLElement): void {
  // With a keyboard, users can continue from where the element was; moving the focus would lose that position.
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
 * Call this when a region has appeared, which users of screen readers and keyboards wouldn't
 * notice. Moves the focus to the element in the region that last had it, if it is still visible,
 * otherwise to the region itself; with `fromStart`, always to the region. Doesn't interrupt typing, and
 * waits until all dialogs are closed. The returned function cancels the wait.
 */
export function moveFocusInto(region: HTMLElement, { fromStart = false } = {}): () => void {
  return when(
    () => !isDialogOpen(),
    () => {
      if (isTextFieldFocused() || region.contains(document.activeElement)) return;
      const lastFocused = focusHistory.findLast(
        (element) => !fromStart && region.contains(element) && isVisible(element),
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
 * In a chat, returns the empty element after the newest line, because the first line is far above
 * the visible part. While the user is reading older lines, returns the chat itself.
 */
function focusTargetIn(element: HTMLElement): HTMLElement {
  const region = element.matches('[role=log] > section') ? element.parentElement! : element;
  const { scrollHeight, scrollTop, clientHeight } = region;
  const isScrolledBack = scrollHeight - scrollTop - clientHeight > NEAR_END;
  // Without `aria-live=off`, the chat is still scrolling to its newest lines, which screen readers
  // announce anyway.
  if (isScrolledBack && region.matches('[aria-live=off]')) return region;
  return region.querySelector<HTMLElement>(':scope[role=log] > section') ?? region;
}

/**
 * Browsers assume keyboard navigation after typing on the on-screen keyboard, but nobody navigates
 * with keys on a touch device.
 */
const isTouchDevice = () => matchMedia('(hover: none)').matches;

/**
 * Whether the element's center is on screen and not covered. Checked before focusing, because some browsers
 * scroll to the focused element despite `preventScroll`.
 */
export function isVisible(element: HTMLElement): boolean {
  const { x, y, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
