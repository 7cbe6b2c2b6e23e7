import error from '@material-symbols/svg-400/rounded/error.svg';
import warning from '@material-symbols/svg-400/rounded/warning.svg';
import { makeAutoObservable, observableShallow } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { Icon } from './icon';
import styles from './snack_bars.module.css';

interface SnackBar {
  readonly title: string;
  readonly message: string;
  readonly position: 'top' | 'bottom';
  readonly durationMs: number;
  readonly tone?: 'plain' | 'warning' | 'error';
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

/** Tells the user something for a moment, without taking the screen from them. */
export function showSnackBar(bar: SnackBar): void {
  snackBars.show(bar);
}

/** Tells what the user asked for and did not get. */
export function showFailure(title: string, message: string): void {
  showSnackBar({ title, message, position: 'top', durationMs: 4000, tone: 'error' });
}

/** Where the snack bars appear. */
export const SnackBarHost = observer(() => {
  const bar = snackBars.queue[0];
  useEffect(() => {
    if (!bar) return;
    const timer = setTimeout(() => snackBars.dismiss(), bar.durationMs);
    return () => clearTimeout(timer);
  }, [bar]);
  return (
    <div aria-live="polite">
      {bar && (
        <button
          className={styles.bar}
          data-position={bar.position}
          data-tone={bar.tone ?? 'plain'}
          key={bar.key}
          onClick={() => snackBars.dismiss()}
          type="button"
        >
          {bar.tone === 'error' && <Icon src={error} />}
          {bar.tone === 'warning' && <Icon src={warning} />}
          <span className={styles.text}>
            {bar.title && <strong>{bar.title}</strong>}
            <span>{bar.message}</span>
          </span>
        </button>
      )}
    </div>
  );
});
