import { afterTap } from './tapping';

const UNTYPED = 'checkbox radio color range file'.split(' ');

/**
 * A phone's keyboard covers half of the screen. While somebody writes with so little left, whatever
 * has `data-gives-way` goes, as the theme says, and the field stays in sight with its label.
 */
export function makeRoomForWriting(): void {
  const follow = () => afterTap(update);
  document.addEventListener('focusin', follow);
  document.addEventListener('focusout', follow);
  window.addEventListener('resize', update);
}

function update(): void {
  const field = document.activeElement;
  const isWritten =
    field instanceof HTMLTextAreaElement ||
    (field instanceof HTMLInputElement && !UNTYPED.includes(field.type));
  document.documentElement.toggleAttribute('data-writing', isWritten);
  if (!isWritten) return;
  for (const part of [...(field.labels ?? []), field]) part.scrollIntoView({ block: 'nearest' });
}
