import { ChangeSignal } from './change_signal';

/** Rows of one family in their order. Whoever draws them reads `observed` and follows each change. */
export class ObservableList<Row extends object> {
  private list: Row[];
  private readonly changes: ChangeSignal;

  /** Changes are told at once, unless something else is to be done first. */
  constructor(
    rows: readonly Row[] = [],
    schedule: (notify: () => void) => void = (notify) => notify(),
  ) {
    this.list = [...rows];
    this.changes = new ChangeSignal(schedule);
  }

  get rows(): readonly Row[] {
    return this.list;
  }

  /** The rows, for a component or computed value that follows them. */
  observed(): readonly Row[] {
    this.changes.reportObserved();
    return this.rows;
  }

  append(row: Row): void {
    this.list.push(row);
    this.changes.notify();
  }

  insertBefore(row: Row, next: Row): void {
    this.replaceAll(this.list.flatMap((other) => (other === row ? [next, other] : [other])));
  }

  /** Puts another row into the place of one, if that is still there. */
  replace(row: Row, next: Row): void {
    this.replaceAll(this.list.map((other) => (other === row ? next : other)));
  }

  /** Changes a row that stays the same one. */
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
