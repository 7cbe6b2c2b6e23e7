import { newLineKey, type PrivateLine } from '../../model/lines';
import type { StorageArea, StoredValue } from '../../platform/device_storage';
import { DEFAULT_LINES, withDefaults } from './record_defaults';

/** The number under which a line is stored, and the line as last written. */
interface PersistedLine {
  readonly number: number;
  written: PrivateLine | null;
}

/**
 * The private lines of a stay, as stored on the device. Each line is stored separately, so that unchanged
 * lines aren't written again.
 */
export class PersistedLines {
  private readonly byKey = new Map<number, PersistedLine>();
  private lastNumber = 0;

  constructor(
    private readonly storage: StorageArea,
    private readonly id: string,
  ) {}

  read(numbers: readonly number[]): readonly PrivateLine[] {
    return numbers.flatMap((number) => {
      const stored = this.storage.read(this.storageKeyOf(number)) as unknown as
        | PrivateLine
        | undefined;
      if (!stored) return [];
      // Line keys are valid only within one page.
      const line = { ...withDefaults(stored, DEFAULT_LINES[stored.kind]), key: newLineKey() };
      this.byKey.set(line.key, { number, written: line });
      this.lastNumber = Math.max(this.lastNumber, number);
      return [line];
    });
  }

  /** The numbers under which the lines are stored. */
  numbersOf(lines: readonly PrivateLine[]): readonly number[] {
    return lines.map((line) => this.find(line).number);
  }

  async write(lines: readonly PrivateLine[]): Promise<void> {
    // Lines are immutable: a changed line is a new object with the old key.
    const changed = lines.filter((line) => this.find(line).written !== line);
    await Promise.all(
      changed.map(async (line) => {
        const persisted = this.find(line);
        await this.storage.write(
          this.storageKeyOf(persisted.number),
          line as unknown as StoredValue,
        );
        persisted.written = line;
      }),
    );
  }

  async removeAllBut(lines: readonly PrivateLine[]): Promise<void> {
    if (this.byKey.size === lines.length) return;
    const remainingKeys = new Set(lines.map(({ key }) => key));
    const removed = [...this.byKey].filter(([key]) => !remainingKeys.has(key));
    for (const [key] of removed) this.byKey.delete(key);
    await Promise.all(
      removed.map(([, { number }]) => this.storage.remove(this.storageKeyOf(number))),
    );
  }

  private find({ key }: PrivateLine): PersistedLine {
    let persisted = this.byKey.get(key);
    if (!persisted) {
      this.lastNumber += 1;
      persisted = { number: this.lastNumber, written: null };
      this.byKey.set(key, persisted);
    }
    return persisted;
  }

  private storageKeyOf(number: number): string {
    return `${this.id}/${number}`;
  }
}
