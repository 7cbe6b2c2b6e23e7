import { afterTap } from './tapping';

/** So long after a letter the next one may still come. */
const PAUSE_MS = 3000;
const UNTYPED = 'checkbox radio color range file'.split(' ');

/**
 * A phone's keyboard covers half of the screen. While somebody writes with so little left, whatever
 * has `data-gives-way` goes, as the theme says, and the field stays in sight with its label.
 */
export function adaptToKeyboard(): void {
  const updateSoon = () => afterTap(update);
  document.addEventListener('focusin', updateSoon);
  document.addEventListener('focusout', updateSoon);
  window.addEventListener('resize', update);
  document.addEventListener('input', () => {
    clearTimeout(pause);
    pause = setTimeout(goOn, PAUSE_MS);
  });
  document.addEventListener('focusout', goOn);
}

const waiting = new Set<() => void>();
let pause: ReturnType<typeof setTimeout> | undefined;

/** What takes the keyboard waits until the user has left the field, or writes nothing for a while. */
export function afterTyping(act: () => void): void {
  waiting.add(act);
  if (pause === undefined) goOn();
}

function goOn(): void {
  clearTimeout(pause);
  pause = undefined;
  const acts = [...waiting];
  waiting.clear();
  for (const act of acts) act();
}

/** Whether a phone opens its keyboard for it. */
export function isTextField(
  element: Element | null,
): element is HTMLTextAreaElement | HTMLInputElement {
  return (
    element instanceof HTMLTextAreaElement ||
    (element instanceof HTMLInputElement && !UNTYPED.includes(element.type))
  );
}

/** Whether a text field has the focus. A screen that has just been covered keeps its own for a moment. */
export function isTextFieldFocused(): boolean {
  const field = document.activeElement;
  return isTextField(field) && !field.closest('[inert]');
}

function update(): void {
  const field = document.activeElement;
  const isWritten = isTextField(field);
  document.documentElement.toggleAttribute('data-writing', isWritten);
  if (!isWritten) return;
  for (const part of [...(field.labels ?? []), field]) part.scrollIntoView({ block: 'nearest' });
}
