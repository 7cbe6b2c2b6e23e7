import { type RefObject, useEffect } from 'react';
import { conversationOnScreen } from '../../../../session/visible_conversation';
import { isVisible } from '../../../../ui/focus_management';
import { hasHardwareKeyboard } from '../../../../ui/soft_keyboard';

/**
 * Lets users with a hardware keyboard write without clicking the message field first: a letter or digit that
 * would be lost calls `focusField`, and the browser then types it there.
 */
export function useTypingWithoutFocus(
  field: RefObject<HTMLTextAreaElement | null>,
  focusField: () => void,
): void {
  useEffect(() => {
    const handleKeyDown = (event: KeyboardEvent) => {
      if (!typesLetterOrDigit(event) || !hasHardwareKeyboard()) return;
      // In a narrow window, the member list covers the chat.
      if (conversationOnScreen() === null) return;
      // While the smile panel is open, the message field can have the focus, but is read-only.
      if (document.activeElement?.matches(':read-write')) return;
      // A camera or call that fills the window covers the field.
      if (field.current && isVisible(field.current)) focusField();
    };
    document.addEventListener('keydown', handleKeyDown);
    return () => document.removeEventListener('keydown', handleKeyDown);
  });
}

function typesLetterOrDigit(event: KeyboardEvent): boolean {
  const { key, code, ctrlKey, altKey, metaKey } = event;
  // Some browsers also report Ctrl or Alt for AltGr, which types letters.
  const isShortcut = metaKey || ((ctrlKey || altKey) && !event.getModifierState('AltGraph'));
  if (isShortcut) return false;
  // Chrome on Windows doesn't identify keys that type two letters, such as "لا" on Arabic keyboards.
  if (key === 'Unidentified') return code.startsWith('Key');
  // The names of other keys, such as "Enter", consist of several Latin letters.
  return /^(?!\w{2})[\p{L}\p{Nd}]/u.test(key);
}
