import { nextControl } from './next_control';
import { afterTap } from './tap_tracking';

/** How long after the last letter the user still counts as typing. */
const TYPING_PAUSE_MS = 3000;
const TYPES_WITHOUT_KEYBOARD = 'checkbox radio color range file'.split(' ');

/**
 * Adapts the page to the phone's on-screen keyboard, which covers half of the screen. While the
 * user types on a small screen, the theme hides all elements with `data-gives-way`, and the text
 * field is kept in view together with its label.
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

/** Delays an action that would close the keyboard until the user has left the field or paused typing. */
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

/** Whether the user has a mouse, and so most likely a hardware keyboard, which browsers don't report. */
export function hasHardwareKeyboard(): boolean {
  return matchMedia('(hover: hover) and (pointer: fine)').matches;
}

/** Whether phones open the keyboard for this element. */
export function isTextField(
  element: Element | null,
): element is HTMLTextAreaElement | HTMLInputElement {
  return (
    element instanceof HTMLTextAreaElement ||
    (element instanceof HTMLInputElement && !TYPES_WITHOUT_KEYBOARD.includes(element.type))
  );
}

/**
 * Whether a text field has the focus. Fields on a covered screen don't count, although they keep
 * the focus for a moment.
 */
export function isTextFieldFocused(): boolean {
  const field = document.activeElement;
  return isTextField(field) && !field.closest('[inert]');
}

function update(): void {
  const field = document.activeElement;
  const isWriting = isTextField(field);
  document.documentElement.toggleAttribute('data-writing', isWriting);
  if (!isWriting) return;
  for (const element of [submitButtonBelow(field), ...(field.labels ?? []), field])
    element?.scrollIntoView({ block: 'nearest' });
}

/**
 * The button that submits the form, if this is the last field. It should be visible, too, since many
 * numeric keypads have no Enter key.
 */
function submitButtonBelow(field: HTMLTextAreaElement | HTMLInputElement): Element | undefined {
  if (nextControl(field)) return undefined;
  return [...(field.form?.elements ?? [])].find((control) => control.matches('[type=submit]'));
}
