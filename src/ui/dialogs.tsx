import { Dialog } from '@base-ui/react/dialog';
import { makeAutoObservable, observableShallow } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useCallback, useRef } from 'react';
import { onBack } from './back';
import styles from './dialogs.module.css';
import { type Point, placeMenu } from './menu/place';

type DialogKind = 'card' | 'sheet' | 'menu' | 'page';

interface DialogOptions<Answer> {
  /** What the dialog is called by those who don't see it. */
  readonly label: string;
  /** Draws the content; `close` ends the dialog with an answer, or without one. */
  readonly content: (close: (answer?: Answer) => void) => ReactNode;
  /** A card in the middle, a sheet from the bottom edge, a menu beside the finger, or all there is. */
  readonly kind?: DialogKind;
  /** Where the finger is that opens a menu; without it the menu comes as a sheet. */
  readonly anchor?: Point;
  /** Whether a tap beside the dialog closes it. */
  readonly dismissible?: boolean;
  /** Whether the back key closes it. A dialog that refuses it refuses a tap beside it too. */
  readonly backCloses?: boolean;
  /** Ends the dialog without an answer when it fires. */
  readonly signal?: AbortSignal;
}

interface OpenDialog {
  readonly key: number;
  readonly label: string;
  readonly kind: DialogKind;
  readonly anchor: Point | undefined;
  readonly dismissible: boolean;
  readonly draw: () => ReactNode;
  /** What had the focus before. */
  readonly opener: HTMLElement | null;
  /** What the back key does, and the keyboard's escape key. */
  readonly goBack: () => void;
}

class Dialogs {
  open: OpenDialog[] = [];
  private lastKey = 0;

  constructor() {
    makeAutoObservable(this, { open: observableShallow });
  }

  show<Answer>(options: DialogOptions<Answer>): Promise<Answer | undefined> {
    this.lastKey += 1;
    const key = this.lastKey;
    return new Promise((resolve) => {
      const close = (answer?: Answer) => {
        forgetBack();
        options.signal?.removeEventListener('abort', abandon);
        this.forget(key);
        resolve(answer);
      };
      const abandon = () => close();
      const goBack = (options.backCloses ?? true) ? abandon : () => {};
      const forgetBack = onBack(goBack);
      options.signal?.addEventListener('abort', abandon);
      this.add({
        key,
        label: options.label,
        kind: options.kind ?? 'card',
        anchor: options.anchor,
        dismissible: options.dismissible ?? true,
        draw: () => options.content(close),
        opener: document.activeElement as HTMLElement | null,
        goBack,
      });
      if (options.signal?.aborted) close();
    });
  }

  private add(dialog: OpenDialog): void {
    this.open.push(dialog);
  }

  private forget(key: number): void {
    this.open = this.open.filter((dialog) => dialog.key !== key);
  }
}

const dialogs = new Dialogs();

/** Shows a dialog on top of everything and waits for its answer; undefined when it closes without one. */
export function showDialog<Answer>(options: DialogOptions<Answer>): Promise<Answer | undefined> {
  return dialogs.show(options);
}

/** Whether something lies over the screens. */
export function isDialogOpen(): boolean {
  return dialogs.open.length > 0;
}

/** Closes all dialogs, as the back key does: what has to be answered stays. */
export function closeDialogs(): void {
  for (const dialog of dialogs.open.toReversed()) dialog.goBack();
}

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
  const { kind, anchor } = dialog;
  const place = useCallback(
    (element: HTMLDivElement | null) => {
      popup.current = element;
      return element && kind === 'menu' ? placeMenu(element, anchor) : undefined;
    },
    [kind, anchor],
  );
  return (
    <Dialog.Root
      disablePointerDismissal={covered || !dialog.dismissible}
      modal={!covered}
      onOpenChange={(open) => {
        if (!open) dialog.goBack();
      }}
      open
    >
      <Dialog.Portal>
        <Dialog.Backdrop className={styles.backdrop} data-kind={kind} />
        <Dialog.Popup
          aria-label={dialog.label}
          className={styles.popup}
          data-kind={kind}
          // Unless an answer of the dialog has moved the focus on.
          finalFocus={() => {
            const focused = document.activeElement;
            const isFree = focused === document.body || popup.current?.contains(focused);
            return isFree && dialog.opener;
          }}
          // The dialog itself, unless its content has put the focus into a field.
          initialFocus={() => !popup.current?.contains(document.activeElement) && popup.current}
          ref={place}
        >
          <DialogContent draw={dialog.draw} />
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

const DialogContent = observer(({ draw }: { draw: () => ReactNode }) => draw());
