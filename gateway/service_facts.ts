import { readFileSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { isJsonObject } from '../src/text/lenient_json';
import { ask, type WhoNames } from './upstream';

const REFRESH_INTERVAL_MS = 5_000;

/**
 * What the service tells everybody at one of its addresses; `refresh` asks again, if not just done.
 * A service that is being started tells little or nothing: what it leaves out stays as it was, also
 * when the gateway was started anew meanwhile.
 */
export class ServiceFacts<T> {
  isFromService = false;
  private rawData: unknown;
  private readonly file: string;
  private refreshedAt = Number.NEGATIVE_INFINITY;
  private refreshing: Promise<void> | undefined;

  constructor(
    private readonly url: URL,
    private readonly whoNames: WhoNames,
    private readonly directory: string,
    /** Undefined for what is no answer. */
    private readonly read: (data: unknown) => T | undefined,
    /** Holds until the service has answered. */
    public current: T,
  ) {
    this.file = join(directory, `${encodeURIComponent(url.href)}.json`);
    try {
      this.apply(JSON.parse(readFileSync(this.file, 'utf8')));
    } catch {
      // Nothing was kept, or not all of it.
    }
  }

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
      const body = JSON.parse(await text(reply));
      // A list may come without anything around it.
      const data = Array.isArray(body) ? body : body?.data;
      if (reply.statusCode !== 200 || !this.apply(data)) return;
      await mkdir(this.directory, { recursive: true });
      await writeFile(this.file, JSON.stringify(this.rawData));
    } catch {
      // What is known so far stays; the next question that it doesn't answer asks again.
    }
  }

  private apply(data: unknown): boolean {
    const merged = mergeMissing(data, this.rawData);
    const parsed = this.read(merged);
    if (parsed === undefined) return false;
    this.rawData = merged;
    this.current = parsed;
    this.isFromService = true;
    return true;
  }
}

/** The new data with what only the old has. */
function mergeMissing(data: unknown, old: unknown): unknown {
  if (!isJsonObject(data) || !isJsonObject(old)) return isBlank(data) ? (old ?? data) : data;
  const entries = Object.entries(data).map(([key, value]) => [key, mergeMissing(value, old[key])]);
  return { ...old, ...Object.fromEntries(entries) };
}

/** Such as the port 0, "" or an empty list. */
function isBlank(value: unknown): boolean {
  return value === undefined || (typeof value !== 'boolean' && Number(value) === 0);
}
