import { RecentMap } from './recent_map';

/** So many at once, and then one more each time. */
export interface Allowance {
  readonly atOnce: number;
  readonly everyMs: number;
}

/** The allowance of so many people together. */
export const times = (factor: number, { atOnce, everyMs }: Allowance): Allowance => ({
  atOnce: atOnce * factor,
  everyMs: everyMs / factor,
});

const MAX_REMEMBERED = 50_000;

/** What belongs to the allowance, such as a name, and the allowance. */
export type Measure = readonly [key: string, allowance: Allowance];

/** What has been used of allowances. */
export class RateLimiter {
  /** When all of it will be free again. */
  private readonly fullAgainAt = new RecentMap<string, number>(MAX_REMEMBERED);

  /** Whether each of them still allows so much. */
  allows(buckets: readonly Measure[], amount = 1): boolean {
    return buckets.every(
      ([key, { atOnce, everyMs }]) =>
        this.fullAgainAfter(key, amount * everyMs) <= Date.now() + atOnce * everyMs,
    );
  }

  add(buckets: readonly Measure[], amount = 1): void {
    for (const [key, { everyMs }] of buckets) {
      this.fullAgainAt.set(key, this.fullAgainAfter(key, amount * everyMs));
    }
  }

  private fullAgainAfter(key: string, moreMs: number): number {
    return Math.max(this.fullAgainAt.get(key) ?? 0, Date.now()) + moreMs;
  }
}
