import { when } from 'mobx';
import { isDialogOpen } from './dialogs';
import { isTextField, isTextFieldFocused } from './soft_keyboard';

/** What had the focus and is still there, the latest last. Text fields would open the keyboard again. */
let visited: readonly HTMLElement[] = [];

/** In pixels: who is this near to the end of a chat wants to see what comes. */
export const NEAR_END = 96;

/** The parts of a screen that can have the focus as a whole. */
const PARTS = ':is(aside, section, [role=log])[tabindex]';

/** Knows from now on where the user has been, and leads them on when the control that they are at goes away. */
export function followFocus(): void {
  document.addEventListener('focusin', ({ target }) => {
    const place = target as HTMLElement;
    if (isTextField(place)) return;
    visited = [...visited.filter((other) => other.isConnected && other !== place), place];
  });
  document.addEventListener('keydown', ({ key }) => {
    if (key === 'Tab') document.documentElement.toggleAttribute('data-tabbing', true);
  });
  document.addEventListener('focusout', ({ target, relatedTarget }) => {
    if (relatedTarget) return;
    const place = target as HTMLElement;
    setTimeout(() => {
      // Else the user has tapped beside it.
      if (place.getClientRects().length === 0 || place.matches(':disabled, [inert], [inert] *')) {
        restoreFocus(place);
      }
    });
  });
}

/**
 * Nothing has the focus any more: it goes to the open dialog, else to the chat or what is in its place, else to the
 * screen, and from there back to a button that was only disabled until its answer came.
 */
export function restoreFocus(lost?: HTMLElement): void {
  // With keys one goes on from where the control was, and not from the top of the screen.
  if (document.activeElement !== document.body || !isPhone()) return;
  const layers = document.querySelectorAll<HTMLElement>('[data-covered=false], [role=dialog]');
  const layer = [...layers].at(-1)!;
  const part = [...layer.querySelectorAll<HTMLElement>(PARTS)].findLast(isInSight) ?? layer;
  focusOn(part);
  const place = document.activeElement;
  if (!lost?.matches(':disabled') || isTextField(lost)) return;
  // Its own, or that of its whole group.
  const disabled = lost.closest('[disabled]')!;
  new MutationObserver((_, answer) => {
    answer.disconnect();
    if (document.activeElement === place) focusOn(lost);
  }).observe(disabled, { attributeFilter: ['disabled'] });
}

/**
 * This part of the screen has come into sight, which those who use a screen reader or keys don't see: they go on
 * there, where they were in it if that is still in sight. Whoever writes stays where they are. The function calls it
 * off while a dialog still has them.
 */
export function moveFocusInto(part: HTMLElement): () => void {
  return when(
    () => !isDialogOpen(),
    () => {
      if (isTextFieldFocused() || part.contains(document.activeElement)) return;
      const left = visited.findLast((place) => part.contains(place) && isInSight(place));
      document.documentElement.removeAttribute('data-tabbing');
      focusOn(left ?? part);
    },
  );
}

/** Without scrolling, and without a frame for who hasn't come by keys. */
export function focusOn(place: HTMLElement): void {
  if (isPhone()) startIn(place).focus({ preventScroll: true, focusVisible: false });
  else place.focus({ preventScroll: true });
}

/** In a chat that is beside its newest lines, unless older ones are being read: its first line is far above the view. */
function startIn(place: HTMLElement): HTMLElement {
  const part = place.matches('[role=log] > section') ? place.parentElement! : place;
  const { scrollHeight, scrollTop, clientHeight } = part;
  const isFar = scrollHeight - scrollTop - clientHeight > NEAR_END;
  // On the way to its newest lines it says them already.
  if (isFar && part.matches('[aria-live=off]')) return part;
  return part.querySelector<HTMLElement>(':scope[role=log] > section') ?? part;
}

/** There nobody has come by keys, though their keyboards say so. */
const isPhone = () => matchMedia('(hover: none)').matches;

/** Some browsers scroll to what gets the focus, whatever they are told. */
function isInSight(place: HTMLElement): boolean {
  const { x, y, width, height } = place.getBoundingClientRect();
  return place.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
