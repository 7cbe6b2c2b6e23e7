import { text } from 'node:stream/consumers';
import { ask, type WhoNames } from './upstream';

const REFRESH_INTERVAL_MS = 5_000;

/** What the service tells everybody at one of its addresses; `refresh` asks again, if not just done. */
export class ServiceFacts<T> {
  isFromService = false;
  private refreshedAt = Number.NEGATIVE_INFINITY;
  private refreshing: Promise<void> | undefined;

  constructor(
    private readonly url: URL,
    private readonly whoNames: WhoNames,
    /** Undefined for what is no answer. */
    private readonly read: (data: unknown) => T | undefined,
    /** Holds until the service has answered. */
    public current: T,
  ) {}

  refresh(): Promise<void> | undefined {
    if (!this.refreshing && performance.now() - this.refreshedAt >= REFRESH_INTERVAL_MS) {
      this.refreshing = this.load().finally(() => {
        this.refreshedAt = performance.now();
        this.refreshing = undefined;
      });
    }
    return this.refreshing;
  }

  private async load(): Promise<void> {
    try {
      const reply = await ask(this.url, {
        headers: { accept: 'application/json' },
        signal: AbortSignal.timeout(15_000),
        whoNames: this.whoNames,
      });
      const answer = JSON.parse(await text(reply));
      // A list may come without anything around it.
      const data = Array.isArray(answer) ? answer : answer?.data;
      const facts = reply.statusCode === 200 ? this.read(data) : undefined;
      if (facts === undefined) return;
      this.current = facts;
      this.isFromService = true;
    } catch {
      // What is known so far stays; the next question that it doesn't answer asks again.
    }
  }
}
