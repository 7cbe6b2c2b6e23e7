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
import { useUnsaved } from './unsaved';

/** Where the dialogs appear. */
export const DialogHost = observer(() =>
  dialogs.open.map((dialog) => (
    <DialogLayer covered={dialog !== dialogs.open.at(-1)} dialog={dialog} key={dialog.key} />
  )),
);

interface DialogLayerProps {
  readonly dialog: OpenDialog;
  /** Whether another dialog lies on top, which then gets every tap. */
  readonly covered: boolean;
}

function DialogLayer({ dialog, covered }: DialogLayerProps) {
  const popup = useRef<HTMLDivElement>(null);
  const [hasInput, setHasInput] = useState(false);
  // Of two that come at once, each would hide the other from screen readers.
  const [wasOpenedCovered] = useState(covered);
  useUnsaved(hasInput, () => hasMuchText(popup.current));
  // What had the focus before may have gone.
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
        // As the back key does, which may have a question first.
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
          data-unasked={dialog.isUnasked || undefined}
          onInput={() => setHasInput(true)}
          // Unless an answer of the dialog has moved the focus on.
          finalFocus={() => {
            const focused = document.activeElement;
            const canMoveFocus = focused === document.body || popup.current?.contains(focused);
            // Left to the dialog, a whole screen or chat would pass it on to its first control.
            if (canMoveFocus && dialog.opener) focusOn(dialog.opener);
            return false;
          }}
          // The dialog itself, unless its content has put the focus into a field.
          initialFocus={() => !popup.current?.contains(document.activeElement) && popup.current}
          ref={attachPopup}
        >
          <DialogContent draw={dialog.draw} />
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/** A word or two are typed again sooner than a question is answered. */
function hasMuchText(dialog: HTMLElement | null): boolean {
  // What has been sent is on its way, whether the dialog stays or not.
  if (dialog?.querySelector('form[aria-busy=true]')) return false;
  const fields = [...(dialog?.querySelectorAll('input, textarea') ?? [])].filter(isTextField);
  const filled = fields.filter(({ value }) => value.trim() !== '');
  return filled.length > 2 || filled.some(({ localName }) => localName === 'textarea');
}

const DialogContent = observer(({ draw }: { draw: () => ReactNode }) => draw());
