import { makeAutoObservable, observableShallow } from 'mobx';
import type { ReactNode } from 'react';
import { onBack } from './back';
import type { Point } from './menu/menu_position';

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
  /** It comes up by itself, whatever the user is doing: no tap beside it closes it. */
  readonly isUnasked?: boolean;
}

export interface OpenDialog {
  readonly key: number;
  readonly label: string;
  readonly kind: DialogKind;
  readonly anchor: Point | undefined;
  readonly dismissible: boolean;
  readonly isUnasked: boolean;
  readonly draw: () => ReactNode;
  /** What had the focus before. */
  readonly opener: HTMLElement | null;
  /** Closes it without an answer, unless it needs one. */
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
        removeBackHandler();
        options.signal?.removeEventListener('abort', dismiss);
        this.remove(key);
        resolve(answer);
      };
      const dismiss = () => close();
      const goBack = (options.backCloses ?? true) ? dismiss : () => {};
      const removeBackHandler = onBack(goBack);
      options.signal?.addEventListener('abort', dismiss);
      this.add({
        key,
        label: options.label,
        kind: options.kind ?? 'card',
        anchor: options.anchor,
        dismissible: options.dismissible ?? !options.isUnasked,
        isUnasked: options.isUnasked ?? false,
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

  private remove(key: number): void {
    this.open = this.open.filter((dialog) => dialog.key !== key);
  }
}

export const dialogs = new Dialogs();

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
