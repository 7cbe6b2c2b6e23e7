import { timeLeft } from '../platform/clock';
import { platform } from '../platform/platform';

/** Remembers what came lately, so that the same thing coming again is noticed. */
export class RecentKeys<Key> {
  /** When each key's window ends, the oldest key first. */
  private readonly ends = new Map<Key, number>();

  constructor(private readonly limit = 600) {}

  /** Whether the key came within its window; if not, its window of so many milliseconds begins. */
  isRepeated(key: Key, window = Number.POSITIVE_INFINITY): boolean {
    const { clock } = platform;
    const end = this.ends.get(key);
    if (end !== undefined && timeLeft(clock, end, window) > 0) return true;
    if (end !== undefined) this.ends.delete(key);
    this.ends.set(key, clock.now() + window);
    if (this.ends.size > this.limit) this.ends.delete(this.ends.keys().next().value as Key);
    return false;
  }

  forget(key: Key): void {
    this.ends.delete(key);
  }
}
