import { when } from 'mobx';
import { isDialogOpen } from './dialogs';
import { isTextField, isTextFieldFocused } from './soft_keyboard';

/** What had the focus and is still there, the latest last. Text fields would open the keyboard again. */
let focusHistory: readonly HTMLElement[] = [];

/** In pixels: who is this near to the end of a chat wants to see what comes. */
export const NEAR_END = 96;

/** The parts of a screen that can have the focus as a whole. */
const REGIONS = ':is(aside, section, [role=log])[tabindex]';

/** Knows from now on where the user has been, and leads them on when the control that they are at goes away. */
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
      // Else the user has tapped beside it.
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
 * Nothing has the focus any more: it goes to the open dialog, else to the chat or what is in its place, else to the
 * screen, and from there back to a button that was only disabled until its answer came.
 */
export function restoreFocus(lostElement?: HTMLElement): void {
  // With keys one goes on from where the control was, and not from the top of the screen.
  if (document.activeElement !== document.body || !isTouchDevice()) return;
  const layers = document.querySelectorAll<HTMLElement>('[data-covered=false], [role=dialog]');
  const layer = [...layers].at(-1)!;
  const region = [...layer.querySelectorAll<HTMLElement>(REGIONS)].findLast(isVisible) ?? layer;
  focusOn(region);
  const focusedElement = document.activeElement;
  if (!lostElement?.matches(':disabled') || isTextField(lostElement)) return;
  // Its own, or that of its whole group.
  const disabled = lostElement.closest('[disabled]')!;
  new MutationObserver((_, observer) => {
    observer.disconnect();
    if (document.activeElement === focusedElement) focusOn(lostElement);
  }).observe(disabled, { attributeFilter: ['disabled'] });
}

/**
 * This part of the screen has come into sight, which those who use a screen reader or keys don't see: they go on
 * there, where they were in it if that is still in sight. Whoever writes stays where they are. The function calls it
 * off while a dialog still has them.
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

/** Without scrolling, and without a frame for who hasn't come by keys. */
export function focusOn(element: HTMLElement): void {
  if (isTouchDevice()) focusTargetIn(element).focus({ preventScroll: true, focusVisible: false });
  else element.focus({ preventScroll: true });
}

/** In a chat that is beside its newest lines, unless older ones are being read: its first line is far above the view. */
function focusTargetIn(element: HTMLElement): HTMLElement {
  const region = element.matches('[role=log] > section') ? element.parentElement! : element;
  const { scrollHeight, scrollTop, clientHeight } = region;
  const isScrolledBack = scrollHeight - scrollTop - clientHeight > NEAR_END;
  // On the way to its newest lines it says them already.
  if (isScrolledBack && region.matches('[aria-live=off]')) return region;
  return region.querySelector<HTMLElement>(':scope[role=log] > section') ?? region;
}

/** There nobody has come by keys, though their keyboards say so. */
const isTouchDevice = () => matchMedia('(hover: none)').matches;

/** Some browsers scroll to what gets the focus, whatever they are told. */
function isVisible(element: HTMLElement): boolean {
  const { x, y, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
