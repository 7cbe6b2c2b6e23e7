import { afterTap } from './tapping';

/** So long after a letter the next one may still come. */
const TYPING_PAUSE_MS = 3000;
const TYPES_WITHOUT_KEYBOARD = 'checkbox radio color range file'.split(' ');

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
    clearTimeout(pauseTimer);
    pauseTimer = setTimeout(runPendingActions, TYPING_PAUSE_MS);
  });
  document.addEventListener('focusout', runPendingActions);
}

const pendingActions = new Set<() => void>();
let pauseTimer: ReturnType<typeof setTimeout> | undefined;

/** What takes the keyboard waits until the user has left the field, or writes nothing for a while. */
export function afterTyping(action: () => void): void {
  pendingActions.add(action);
  if (pauseTimer === undefined) runPendingActions();
}

function runPendingActions(): void {
  clearTimeout(pauseTimer);
  pauseTimer = undefined;
  const actions = [...pendingActions];
  pendingActions.clear();
  for (const action of actions) action();
}

/** Whether a phone opens its keyboard for it. */
export function isTextField(
  element: Element | null,
): element is HTMLTextAreaElement | HTMLInputElement {
  return (
    element instanceof HTMLTextAreaElement ||
    (element instanceof HTMLInputElement && !TYPES_WITHOUT_KEYBOARD.includes(element.type))
  );
}

/** Whether a text field has the focus. A screen that has just been covered keeps its own for a moment. */
export function isTextFieldFocused(): boolean {
  const field = document.activeElement;
  return isTextField(field) && !field.closest('[inert]');
}

function update(): void {
  const field = document.activeElement;
  const isWriting = isTextField(field);
  document.documentElement.toggleAttribute('data-writing', isWriting);
  if (!isWriting) return;
  for (const element of [...(field.labels ?? []), field])
    element.scrollIntoView({ block: 'nearest' });
}
