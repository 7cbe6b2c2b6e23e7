import { RecentMap } from './recent_map';

/** So many at once, and then one more each time. */
export interface Allowance {
  readonly atOnce: number;
  readonly everyMs: number;
}

/** The allowance of so many people together. */
export const times = (people: number, { atOnce, everyMs }: Allowance): Allowance => ({
  atOnce: atOnce * people,
  everyMs: everyMs / people,
});

const MAX_REMEMBERED = 50_000;

/** What belongs to the allowance, such as a name, and the allowance. */
export type Measure = readonly [key: string, allowance: Allowance];

/** What has been used of allowances. */
export class RateLimiter {
  /** When all of it will be free again. */
  private readonly freeAt = new RecentMap<string, number>(MAX_REMEMBERED);

  /** Whether each of them still allows so much. */
  allows(measures: readonly Measure[], amount = 1): boolean {
    return measures.every(
      ([key, { atOnce, everyMs }]) =>
        this.with(key, amount * everyMs) <= Date.now() + atOnce * everyMs,
    );
  }

  add(measures: readonly Measure[], amount = 1): void {
    for (const [key, { everyMs }] of measures) {
      this.freeAt.set(key, this.with(key, amount * everyMs));
    }
  }

  private with(key: string, moreMs: number): number {
    return Math.max(this.freeAt.get(key) ?? 0, Date.now()) + moreMs;
  }
}
