import { makeAutoObservable, observableShallow } from 'mobx';
import type { ReactNode } from 'react';
import { onBack } from './back';
import type { MenuAnchor } from './menu/menu_position';

type DialogKind = 'card' | 'sheet' | 'menu' | 'page';

interface DialogOptions<Answer> {
  /** The name of the dialog for screen readers. */
  readonly label: string;
  /** Renders the content. `close` closes the dialog, with or without an answer. */
  readonly content: (close: (answer?: Answer) => void) => ReactNode;
  /**
   * How the dialog is displayed: as a card in the center, a sheet at the bottom, a menu next to its
   * anchor, or full-screen.
   */
  readonly kind?: DialogKind;
  /** What a menu opens next to. If omitted, the menu is displayed as a sheet. */
  readonly anchor?: MenuAnchor;
  /** Whether a tap outside the dialog closes it. */
  readonly dismissible?: boolean;
  /** Whether the back key closes the dialog. If not, tapping outside doesn't close it either. */
  readonly backCloses?: boolean;
  /** Aborting the signal closes the dialog without an answer. */
  readonly signal?: AbortSignal;
  /** Whether the dialog opens without a user action. By default, tapping outside then doesn't close it. */
  readonly isUnprompted?: boolean;
  /** Whether the dialog stays open if the user is signed out, even over a page of their account. */
  readonly outlivesAccount?: boolean;
}

export interface OpenDialog {
  readonly key: number;
  readonly label: string;
  readonly kind: DialogKind;
  readonly anchor: MenuAnchor | undefined;
  readonly dismissible: boolean;
  readonly isUnprompted: boolean;
  readonly outlivesAccount: boolean;
  readonly draw: () => ReactNode;
  /** The element that had the focus when the dialog opened. */
  readonly opener: HTMLElement | null;
  /** Closes the dialog without an answer, unless it requires one. */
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
        dismissible: options.dismissible ?? !options.isUnprompted,
        isUnprompted: options.isUnprompted ?? false,
        outlivesAccount: options.outlivesAccount ?? false,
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

/**
 * Shows a dialog on top of everything else. Resolves with the user's answer, or undefined if the
 * dialog is closed without one.
 */
export function showDialog<Answer>(options: DialogOptions<Answer>): Promise<Answer | undefined> {
  return dialogs.show(options);
}

export function isDialogOpen(): boolean {
  return dialogs.open.length > 0;
}

/** Closes all dialogs that match, except those that require an answer. */
export function closeDialogs(matches: (dialog: OpenDialog) => boolean = () => true): void {
  for (const dialog of dialogs.open.toReversed()) if (matches(dialog)) dialog.goBack();
}
