import { RecentMap } from './recent_map';

/** A token bucket: allows `burst` actions at once, then another one every `refillMs`. */
export interface Allowance {
  readonly burst: number;
  readonly refillMs: number;
}

/** An allowance that is `factor` times as large. */
export const scaleAllowance = (factor: number, { burst, refillMs }: Allowance): Allowance => ({
  burst: burst * factor,
  refillMs: refillMs / factor,
});

const MAX_REMEMBERED = 50_000;

/** An allowance, with a key for whatever it is counted for, such as a name. */
export type Bucket = readonly [key: string, allowance: Allowance];

/** Keeps track of how much of each allowance has been used. */
export class RateLimiter {
  /** When each allowance will be completely available again. */
  private readonly fullAgainAt = new RecentMap<string, number>(MAX_REMEMBERED);

  /** Whether each of the allowances has at least this much left. */
  allows(buckets: readonly Bucket[], amount = 1): boolean {
    return buckets.every(
      ([key, { burst, refillMs }]) =>
        this.fullAgainAfter(key, amount * refillMs) <= Date.now() + burst * refillMs,
    );
  }

  add(buckets: readonly Bucket[], amount = 1): void {
    for (const [key, { refillMs }] of buckets) {
      this.fullAgainAt.set(key, this.fullAgainAfter(key, amount * refillMs));
    }
  }

  private fullAgainAfter(key: string, moreMs: number): number {
    return Math.max(this.fullAgainAt.get(key) ?? 0, Date.now()) + moreMs;
  }
}
