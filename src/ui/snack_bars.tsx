import error from '@material-symbols/svg-400/rounded/error.svg';
import warning from '@material-symbols/svg-400/rounded/warning.svg';
import { makeAutoObservable, observableShallow } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { tr } from '../i18n/translations';
import { Icon } from './icon';
import styles from './snack_bars.module.css';
import { WrittenText } from './written_text';

/** A failure has to be understood, and a warning to be taken to heart. */
const SHOWN_MS = { notice: 3000, failure: 4000, warning: 5000 };

interface SnackBar {
  readonly title: string;
  readonly message: string;
  readonly kind: 'notice' | 'warning' | 'failure';
}

class SnackBars {
  /** Shown one after the other, the first one now. */
  queue: (SnackBar & { readonly key: number })[] = [];
  private lastKey = 0;

  constructor() {
    makeAutoObservable(this, { queue: observableShallow });
  }

  show(bar: SnackBar): void {
    const last = this.queue.at(-1);
    // Whoever taps in vain ten times need not read it ten times.
    if (last?.title === bar.title && last.message === bar.message) return;
    this.lastKey += 1;
    this.queue.push({ ...bar, key: this.lastKey });
  }

  dismiss(): void {
    this.queue.shift();
  }
}

const snackBars = new SnackBars();

/** Tells what is done or worth knowing, without taking the screen from the user. */
export function showNotice(title: string, message: string): void {
  snackBars.show({ title, message, kind: 'notice' });
}

/** Tells what the user asked for and did not get. */
export function showFailure(title: string, message: string): void {
  snackBars.show({ title, message, kind: 'failure' });
}

/** Shows the user what a moderator warns them of. */
export function showWarning(message: string): void {
  snackBars.show({ title: tr('warning_message'), message, kind: 'warning' });
}

/** Where the snack bars appear; whoever wants no notices sees only the others. */
export const SnackBarHost = observer(({ hidesNotices }: { readonly hidesNotices: boolean }) => {
  const next = snackBars.queue[0];
  const isHidden = hidesNotices && next?.kind === 'notice';
  useEffect(() => {
    if (isHidden) snackBars.dismiss();
  }, [isHidden, next]);
  const bar = isHidden ? undefined : next;
  useEffect(() => {
    if (!bar) return;
    const timer = setTimeout(() => snackBars.dismiss(), SHOWN_MS[bar.kind]);
    return () => clearTimeout(timer);
  }, [bar]);
  return (
    <div aria-live="polite">
      {bar && (
        <button
          className={styles.bar}
          data-kind={bar.kind}
          key={bar.key}
          onClick={() => snackBars.dismiss()}
          type="button"
        >
          {bar.kind === 'failure' && <Icon src={error} />}
          {bar.kind === 'warning' && <Icon src={warning} />}
          <span className={styles.text}>
            {bar.title && <strong>{bar.title}</strong>}
            <WrittenText text={bar.message} />
          </span>
        </button>
      )}
    </div>
  );
});
