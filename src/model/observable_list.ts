import { ChangeSignal } from './change_signal';

/** An ordered list of records. Components and computed values that read `rows` follow its changes. */
export class ObservableList<Row extends object> {
  private list: Row[];
  private readonly changes: ChangeSignal;

  /** Observers are notified immediately, unless `schedule` delays the notification. */
  constructor(
    rows: readonly Row[] = [],
    schedule: (notify: () => void) => void = (notify) => notify(),
  ) {
    this.list = [...rows];
    this.changes = new ChangeSignal(schedule);
  }

  get rows(): readonly Row[] {
    this.changes.reportObserved();
    return this.list;
  }

  append(row: Row): void {
    this.list.push(row);
    this.changes.notify();
  }

  insertBefore(row: Row, next: Row): void {
    this.replaceAll(this.list.flatMap((other) => (other === row ? [next, other] : [other])));
  }

  /** Replaces a row with another one in the same position. Does nothing if the row is no longer in the list. */
  replace(row: Row, next: Row): void {
    this.replaceAll(this.list.map((other) => (other === row ? next : other)));
  }

  /** Changes a row in place; the object stays the same. */
  change(row: Row, changes: Partial<Row>): void {
    Object.assign(row, changes);
    this.changes.notify();
  }

  removeWhere(test: (row: Row) => boolean): number {
    const kept = this.list.filter((row) => !test(row));
    const removed = this.list.length - kept.length;
    if (removed > 0) this.replaceAll(kept);
    return removed;
  }

  removeFirst(count: number): void {
    this.replaceAll(this.list.slice(count));
  }

  replaceAll(rows: readonly Row[]): void {
    this.list = [...rows];
    this.changes.notify();
  }

  clear(): void {
    this.replaceAll([]);
  }
}
