import { newLineKey, type PrivateLine } from '../../model/lines';
import type { BoxValue, StorageBox } from '../../platform/device_storage';
import { complete, DEFAULT_LINES } from './record_defaults';

/** What the device has of a line. */
interface PersistedLine {
  readonly number: number;
  written: PrivateLine | null;
}

/** The private lines of one stay on the device, each by itself, so that none is written twice. */
export class PersistedLines {
  /** By the key of the line. */
  private readonly known = new Map<number, PersistedLine>();
  private lastNumber = 0;

  constructor(
    private readonly box: StorageBox,
    private readonly id: string,
  ) {}

  read(numbers: readonly number[]): readonly PrivateLine[] {
    return numbers.flatMap((number) => {
      const kept = this.box.read(this.placeOf(number)) as unknown as PrivateLine | undefined;
      if (!kept) return [];
      // Keys count anew in each page.
      const line = { ...complete(kept, DEFAULT_LINES[kept.kind]), key: newLineKey() };
      this.known.set(line.key, { number, written: line });
      this.lastNumber = Math.max(this.lastNumber, number);
      return [line];
    });
  }

  /** By which the lines are found again. */
  numbersOf(lines: readonly PrivateLine[]): readonly number[] {
    return lines.map((line) => this.find(line).number);
  }

  async write(lines: readonly PrivateLine[]): Promise<void> {
    // Lines never change: a change is a new line with the old key.
    const news = lines.filter((line) => this.find(line).written !== line);
    await Promise.all(
      news.map(async (line) => {
        const kept = this.find(line);
        await this.box.write(this.placeOf(kept.number), line as unknown as BoxValue);
        kept.written = line;
      }),
    );
  }

  async removeAllBut(lines: readonly PrivateLine[]): Promise<void> {
    if (this.known.size === lines.length) return;
    const there = new Set(lines.map(({ key }) => key));
    const gone = [...this.known].filter(([key]) => !there.has(key));
    for (const [key] of gone) this.known.delete(key);
    await Promise.all(gone.map(([, { number }]) => this.box.remove(this.placeOf(number))));
  }

  private find({ key }: PrivateLine): PersistedLine {
    let kept = this.known.get(key);
    if (!kept) {
      this.lastNumber += 1;
      kept = { number: this.lastNumber, written: null };
      this.known.set(key, kept);
    }
    return kept;
  }

  private placeOf(number: number): string {
    return `${this.id}/${number}`;
  }
}
