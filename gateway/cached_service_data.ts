import { readFileSync } from 'node:fs';
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { isJsonObject } from '../src/text/lenient_json';
import { type GetHostSource, requestUpstream } from './upstream';

const REFRESH_INTERVAL_MS = 5_000;

/**
 * The service's public data from one URL. `refresh` reloads it, unless it was just loaded. A
 * service that is still starting sends little or nothing, so missing values keep their last known
 * value, even after a restart of the gateway.
 */
export class CachedServiceData<T> {
  isFromService = false;
  private rawData: unknown;
  private readonly file: string;
  private refreshedAt = Number.NEGATIVE_INFINITY;
  private refreshing: Promise<void> | undefined;

  constructor(
    private readonly url: URL,
    private readonly getHostSource: GetHostSource,
    private readonly directory: string,
    /** Parses the data; undefined if it is invalid. */
    private readonly read: (data: unknown) => T | undefined,
    /** The initial value is used until the service has replied. */
    public current: T,
  ) {
    this.file = join(directory, `${encodeURIComponent(url.href)}.json`);
    try {
      this.apply(JSON.parse(readFileSync(this.file, 'utf8')));
    } catch {
      // Nothing has been saved yet, or the file is incomplete.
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
      const reply = await requestUpstream(this.url, {
        headers: { accept: 'application/json' },
        signal: AbortSignal.timeout(15_000),
        getHostSource: this.getHostSource,
      });
      const body = JSON.parse(await text(reply));
      // A list may be sent without the usual object around it.
      const data = Array.isArray(body) ? body : body?.data;
      if (reply.statusCode !== 200 || !this.apply(data)) return;
      await mkdir(this.directory, { recursive: true });
      // A full disk would cut off the file, so the known data is replaced only by a complete one.
      const newFile = `${this.file}.new`;
      await writeFile(newFile, JSON.stringify(this.rawData));
      await rename(newFile, this.file);
    } catch {
      // Keep the known data. The next lookup that it can't answer triggers another refresh.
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

/** Returns the new data, with missing and blank values filled in from the old data. */
function mergeMissing(data: unknown, old: unknown): unknown {
  if (!isJsonObject(data) || !isJsonObject(old)) return isBlank(data) ? (old ?? data) : data;
  const entries = Object.entries(data).map(([key, value]) => [key, mergeMissing(value, old[key])]);
  return { ...old, ...Object.fromEntries(entries) };
}

/** Whether a value is missing or blank, such as the port 0, "" or an empty list. */
function isBlank(value: unknown): boolean {
  return value === undefined || (typeof value !== 'boolean' && Number(value) === 0);
}
