import { RecentMap } from './recent_map';

/** A token bucket: `atOnce` actions may follow each other directly, then another one every `everyMs`. */
export interface Allowance {
  readonly atOnce: number;
  readonly everyMs: number;
}

/** An allowance that is `factor` times as large. */
export const times = (factor: number, { atOnce, everyMs }: Allowance): Allowance => ({
  atOnce: atOnce * factor,
  everyMs: everyMs / factor,
});

const MAX_REMEMBERED = 50_000;

/** What an allowance is counted for, such as a name, and the allowance. */
export type Measure = readonly [key: string, allowance: Allowance];

/** Keeps track of how much of each allowance has been used. */
export class RateLimiter {
  /** When each allowance will be completely available again. */
  private readonly fullAgainAt = new RecentMap<string, number>(MAX_REMEMBERED);

  /** Whether all allowances still have this much left. */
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
