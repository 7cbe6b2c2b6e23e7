import { timeLeft } from '../platform/clock';
import { platform } from '../platform/platform';

/** Stores recent keys, to recognize repeated ones. */
export class RecentKeys<Key> {
  /** When the time window of each key ends, the oldest key first. */
  private readonly ends = new Map<Key, number>();
  /**
   * Reused while every new key replaces the oldest one, since a new iterator has to skip all deleted keys
   * first. Otherwise null, because an unused iterator can keep deleted keys in memory.
   */
  private oldest: Iterator<Key> | null = null;

  constructor(private readonly limit = 600) {}

  /** Whether the key has already occurred within the last `window` milliseconds. If not, a new window starts. */
  isRepeated(key: Key, window = Number.POSITIVE_INFINITY): boolean {
    const { clock } = platform;
    const end = this.ends.get(key);
    if (end !== undefined && timeLeft(clock, end, window) > 0) return true;
    if (end !== undefined) this.ends.delete(key);
    this.ends.set(key, clock.now() + window);
    if (this.ends.size > this.limit) {
      this.oldest ??= this.ends.keys();
      this.ends.delete(this.oldest.next().value as Key);
    } else {
      this.oldest = null;
    }
    return false;
  }

  forget(key: Key): void {
    this.ends.delete(key);
  }
}
