import { makeAutoObservable, observableRef } from 'mobx';
import { observer } from 'mobx-react-lite';
import styles from './pending_tasks.module.css';

/**
 * The user's requests that are still in progress. Controls start their requests here, so that they
 * can display the progress and ignore repeated taps.
 */
class PendingTasks {
  tasks: ReadonlySet<unknown> = new Set();

  constructor() {
    makeAutoObservable(this, { tasks: observableRef });
  }

  get isAny(): boolean {
    return this.tasks.size > 0;
  }

  has(task: unknown): boolean {
    return this.tasks.has(task);
  }

  /**
   * Runs the work, unless the same task is already in progress. A task is identified by a string
   * such as "order", or by the object that it concerns.
   */
  async run(task: unknown, work: () => Promise<unknown>): Promise<void> {
    if (this.tasks.has(task)) return;
    this.setTasks([...this.tasks, task]);
    try {
      await work();
    } finally {
      this.setTasks([...this.tasks].filter((other) => other !== task));
    }
  }

  private setTasks(tasks: readonly unknown[]): void {
    this.tasks = new Set(tasks);
  }
}

export const pendingTasks = new PendingTasks();

/**
 * A progress bar on top of everything else, for tasks that have no indicator of their own, such as
 * those started from a menu.
 */
export const PendingBar = observer(
  () => pendingTasks.isAny && <div aria-busy="true" className={styles.bar} />,
);
