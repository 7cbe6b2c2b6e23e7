import { Dialog } from '@base-ui/react/dialog';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { goBack } from './back';
import styles from './dialog_host.module.css';
import { dialogs, type OpenDialog } from './dialogs';
import { focusOn, restoreFocus } from './focus_management';
import { positionMenu } from './menu/menu_position';
import { screenArea } from './screen_area';
import { isTextField } from './soft_keyboard';
import { useUnsaved } from './unsaved_input';

/** Displays the open dialogs. */
export const DialogHost = observer(() =>
  dialogs.open.map((dialog) => (
    <DialogLayer covered={dialog !== dialogs.open.at(-1)} dialog={dialog} key={dialog.key} />
  )),
);

interface DialogLayerProps {
  readonly dialog: OpenDialog;
  /** Whether another dialog is open on top of this one, and receives all taps. */
  readonly covered: boolean;
}

function DialogLayer({ dialog, covered }: DialogLayerProps) {
  const popup = useRef<HTMLDivElement>(null);
  const [hasInput, setHasInput] = useState(false);
  // If two dialogs that open at the same time were both modal, each would hide the other from screen readers.
  const [wasOpenedCovered] = useState(covered);
  useUnsaved(hasInput, () => hasMuchText(popup.current));
  // Needed if the element that had the focus before the dialog opened no longer exists.
  useEffect(() => () => void setTimeout(restoreFocus), []);
  const { kind, anchor } = dialog;
  const attachPopup = useCallback(
    (element: HTMLDivElement | null) => {
      popup.current = element;
      return element && kind === 'menu' ? positionMenu(element, anchor) : undefined;
    },
    [kind, anchor],
  );
  return (
    <Dialog.Root
      disablePointerDismissal={covered || !dialog.dismissible}
      modal={!(covered && wasOpenedCovered)}
      onOpenChange={(open) => {
        if (open) return;
        // Does the same as the back key, which may first ask about unsaved input.
        if (hasInput) goBack();
        else dialog.goBack();
      }}
      open
    >
      <Dialog.Portal container={screenArea()}>
        <Dialog.Backdrop className={styles.backdrop} data-kind={kind} />
        <Dialog.Popup
          aria-label={dialog.label}
          className={styles.popup}
          data-kind={kind}
          data-unasked={dialog.isUnprompted || undefined}
          onInput={() => setHasInput(true)}
          // Restores the focus, unless closing the dialog has already moved it elsewhere.
          finalFocus={() => {
            const focused = document.activeElement;
            const canMoveFocus = focused === document.body || popup.current?.contains(focused);
            // If the opener is a whole screen or chat, the dialog library would focus the first
            // control inside instead.
            if (canMoveFocus && dialog.opener) focusOn(dialog.opener);
            return false;
          }}
          // Focuses the dialog itself, unless its content has already focused a field.
          initialFocus={() => !popup.current?.contains(document.activeElement) && popup.current}
          ref={attachPopup}
        >
          <DialogContent draw={dialog.draw} />
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/**
 * Whether to ask the user before discarding their input. Retyping one or two short fields is faster
 * than answering a question.
 */
function hasMuchText(dialog: HTMLElement | null): boolean {
  // The input is already being sent. It is lost only if the request fails after the dialog was closed.
  if (dialog?.querySelector('form[aria-busy=true]')) return false;
  const fields = [...(dialog?.querySelectorAll('input, textarea') ?? [])].filter(isTextField);
  const filled = fields.filter(({ value }) => value.trim() !== '');
  return filled.length > 2 || filled.some(({ localName }) => localName === 'textarea');
}

const DialogContent = observer(({ draw }: { draw: () => ReactNode }) => draw());
