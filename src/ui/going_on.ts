import { when } from 'mobx';
import { isDialogOpen } from './dialogs';
import { isTextField, isWriting } from './writing';

/** What had the focus and is still there, the latest last. Text fields would open the keyboard again. */
let visited: readonly HTMLElement[] = [];

/** Knows from now on where the user has been. */
export function followFocus(): void {
  document.addEventListener('focusin', ({ target }) => {
    const place = target as HTMLElement;
    if (isTextField(place)) return;
    visited = [...visited.filter((other) => other.isConnected && other !== place), place];
  });
}

/**
 * This part of the screen has come into sight, which those who use a screen reader or keys don't see: they go on
 * there, where they were in it if that is still in sight. Whoever writes stays where they are. The function calls it
 * off while a dialog still has them.
 */
export function goOnIn(part: HTMLElement): () => void {
  return when(
    () => !isDialogOpen(),
    () => {
      if (isWriting()) return;
      const left = visited.findLast((place) => part.contains(place) && isInSight(place));
      // On phones nobody has come by keys, though their keyboards say so.
      const focusVisible = matchMedia('(hover: none)').matches ? false : undefined;
      (left ?? part).focus({ preventScroll: true, focusVisible });
    },
  );
}

/** Some browsers scroll to what gets the focus, whatever they are told. */
function isInSight(place: HTMLElement): boolean {
  const { x, y, width, height } = place.getBoundingClientRect();
  return place.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
