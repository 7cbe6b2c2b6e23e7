import error from '@material-symbols/svg-400/rounded/error.svg';
import warning from '@material-symbols/svg-400/rounded/warning.svg';
import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { BelowScreens } from './below_screens';
import { Icon } from './icon';
import { pendingTasks } from './pending_tasks';
import styles from './snack_bars.module.css';
import { afterTap } from './tap_tracking';
import { WrittenText } from './written_text';

/** Limits how much of the screen repeated warnings can take up. */
const MAX_EARLIER_WARNINGS = 2;
/** In characters. People rarely write longer messages. */
const MAX_LENGTH = 500;

/** Failures take longer to understand than notices, and users should have enough time to read a warning. */
const SHOWN_MS = { notice: 3000, failure: 4000, warning: 5000 };

interface SnackBar {
  readonly title: string;
  readonly message: string;
  readonly kind: 'notice' | 'warning' | 'failure';
  /**
   * The tasks that were in progress when the snack bar appeared. Starting one of them again hides
   * the snack bar, which is then outdated.
   */
  readonly tasks?: ReadonlySet<unknown>;
  /** Whether the visible chat contains the same message, so that screen readers announce it only there. */
  readonly isInChat?: boolean;
}

class SnackBars {
  /**
   * The newest snack bar, below earlier warnings. A new snack bar replaces all others except
   * warnings, which the user may not have read yet.
   */
  shown: readonly SnackBar[] = [];
  hidesNotices = false;

  constructor() {
    makeAutoObservable(this, { shown: observableRef, hidesNotices: false });
  }

  show(bar: SnackBar): void {
    if (bar.kind === 'notice' && this.hidesNotices) return;
    const isOtherWarning = ({ kind, message }: SnackBar) =>
      kind === 'warning' && message !== bar.message;
    this.shown = [...this.shown.filter(isOtherWarning).slice(-MAX_EARLIER_WARNINGS), bar];
    const isPendingAgain = () => [...(bar.tasks ?? [])].some((task) => pendingTasks.has(task));
    const stop = reaction(isPendingAgain, (isPending) => isPending && dismiss(bar));
    setTimeout(() => {
      stop();
      dismiss(bar);
    }, SHOWN_MS[bar.kind]);
  }

  dismiss(bar: SnackBar): void {
    this.shown = this.shown.filter((other) => other !== bar);
  }
}

export const snackBars = new SnackBars();

// Showing or dismissing a snack bar moves the layout, so both wait until the current tap has ended.
const show = (bar: SnackBar) => afterTap(() => snackBars.show(bar));
const dismiss = (bar: SnackBar) => afterTap(() => snackBars.dismiss(bar));

/** Shows a confirmation or other information, without interrupting the user. */
export function showNotice(title: string, message: string, isInChat = false): void {
  show({ title, message, kind: 'notice', isInChat });
}

/** Tells the user that their action has failed. */
export function showFailure(title: string, message: string, isInChat = false): void {
  show({ title, message, kind: 'failure', tasks: pendingTasks.tasks, isInChat });
}

/** Shows a moderator's warning, or tells the user what was done to them, for example that they lost the mic. */
export function showWarning(message: string, title: string, isInChat = false): void {
  show({ title, message, kind: 'warning', isInChat });
}

/** Hides a message that is outdated, or that a dialog now shows instead. */
export function hideMessage(message: string): void {
  afterTap(() => {
    for (const bar of snackBars.shown) if (bar.message === message) snackBars.dismiss(bar);
  });
}

/** Displays the snack bars. With `hidesNotices`, only failures and warnings are shown. */
export const SnackBarHost = observer(({ hidesNotices }: { readonly hidesNotices: boolean }) => {
  const { shown } = snackBars;
  useEffect(() => {
    snackBars.hidesNotices = hidesNotices;
  }, [hidesNotices]);
  if (shown.length === 0) return null;
  return (
    <BelowScreens>
      <div className={styles.bars} data-unasked>
        {shown.map((bar) => (
          <button
            aria-live={bar.isInChat ? 'off' : undefined}
            className={styles.bar}
            data-kind={bar.kind}
            key={bar.message}
            onClick={() => dismiss(bar)}
            type="button"
          >
            {bar.kind === 'failure' && <Icon src={error} />}
            {bar.kind === 'warning' && <Icon src={warning} />}
            <span className={styles.text}>
              {bar.title && <strong>{bar.title}</strong>}
              <span>
                <WrittenText text={bar.message.slice(0, MAX_LENGTH)} />
              </span>
            </span>
          </button>
        ))}
      </div>
    </BelowScreens>
  );
});
