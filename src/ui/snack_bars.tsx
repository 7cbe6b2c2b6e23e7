import error from '@material-symbols/svg-400/rounded/error.svg';
import warning from '@material-symbols/svg-400/rounded/warning.svg';
import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { BelowScreens } from './below_screens';
import { Icon } from './icon';
import { pendingTasks } from './pending_tasks';
import styles from './snack_bars.module.css';
import { afterTap } from './tapping';
import { WrittenText } from './written_text';

/** Whoever warns without end covers no more of the screen. */
const MAX_EARLIER_WARNINGS = 2;
/** As much as anybody writes into one. */
const MAX_LENGTH = 500;

/** A failure has to be understood, and a warning to be taken to heart. */
const SHOWN_MS = { notice: 3000, failure: 4000, warning: 5000 };

interface SnackBar {
  readonly title: string;
  readonly message: string;
  readonly kind: 'notice' | 'warning' | 'failure';
  /** What had been asked for: whoever asks for it again has no answer to that yet. */
  readonly tasks?: ReadonlySet<unknown>;
  /** The user has a line with the same words before them, which a screen reader says. */
  readonly isInChat?: boolean;
}

class SnackBars {
  /** The newest, below earlier warnings: nothing else takes the place of those that the user may not have read. */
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

// Both move the screen.
const show = (bar: SnackBar) => afterTap(() => snackBars.show(bar));
const dismiss = (bar: SnackBar) => afterTap(() => snackBars.dismiss(bar));

/** Tells what is done or worth knowing, without taking the screen from the user. */
export function showNotice(title: string, message: string, isInChat = false): void {
  show({ title, message, kind: 'notice', isInChat });
}

/** Tells what the user asked for and did not get. */
export function showFailure(title: string, message: string, isInChat = false): void {
  show({ title, message, kind: 'failure', tasks: pendingTasks.tasks, isInChat });
}

/** Shows the user what a moderator warns them of, or has done to them. */
export function showWarning(message: string, title: string, isInChat = false): void {
  show({ title, message, kind: 'warning', isInChat });
}

/** Where the snack bars appear. Whoever wants no notices sees only the others. */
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
