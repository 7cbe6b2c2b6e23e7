import { makeAutoObservable, observableRef } from 'mobx';
import { observer } from 'mobx-react-lite';
import styles from './pending_tasks.module.css';

/**
 * What the user has asked for and what has no answer yet. A control that asks does so here: it can
 * show that it waits, and a second tap asks nothing.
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
   * Does the work, unless the same task is under way already. A task is whatever tells it from others:
   * a text such as "order", or the thing that the work is about.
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

/** Shows over everything that something is under way: what was chosen from a menu has no other sign. */
export const PendingBar = observer(
  () => pendingTasks.isAny && <div aria-busy="true" className={styles.bar} />,
);
