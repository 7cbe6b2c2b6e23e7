import { createAtom } from 'mobx';

/**
 * Rows of one family in their order. Rows change in place, as often as messages arrive; whoever
 * draws them reads `watched` and is redrawn when the writer calls `repaint`.
 */
export class Table<Row extends object> {
  private list: Row[];
  private readonly atom = createAtom('Table');

  constructor(rows: readonly Row[] = []) {
    this.list = [...rows];
  }

  get rows(): readonly Row[] {
    return this.list;
  }

  /** The rows, for a component or computed value that follows their repaints. */
  watched(): readonly Row[] {
    this.atom.reportObserved();
    return this.rows;
  }

  append(row: Row): void {
    this.list.push(row);
  }

  insertBefore(row: Row, next: Row): void {
    this.list = this.list.flatMap((other) => (other === row ? [next, other] : [other]));
  }

  /** Puts another row into the place of one, if that is still there. */
  replace(row: Row, next: Row): void {
    this.list = this.list.map((other) => (other === row ? next : other));
  }

  removeWhere(test: (row: Row) => boolean): number {
    const kept = this.list.filter((row) => !test(row));
    const removed = this.list.length - kept.length;
    this.list = kept;
    return removed;
  }

  removeFirst(count: number): void {
    this.list = this.list.slice(count);
  }

  replaceAll(rows: readonly Row[]): void {
    this.list = [...rows];
  }

  clear(): void {
    this.list = [];
  }

  repaint(): void {
    this.atom.reportChanged();
  }
}
