import { createHash, randomUUID } from 'node:crypto';
import {
  createReadStream,
  mkdirSync,
  readdirSync,
  renameSync,
  rm,
  statSync,
  utimes,
} from 'node:fs';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { LRUCache } from 'lru-cache';
import { HEAD_BYTES, pictureType } from './picture_type';

const ABANDONED_AFTER_MS = 3_600_000;

export interface StoredPicture {
  path: string;
  type: string;
  fetchedAt: number;
}

/**
 * Pictures as files in one folder, of which those last used stay. A file says all that must outlive
 * the gateway: its name which picture it is, its times when it was fetched (changed) and last used
 * (accessed), its first bytes what kind it is.
 */
export class PictureStore {
  private readonly maxBytes: number;
  /** When each picture was fetched, by the name of its file. */
  private readonly fetchTimes: LRUCache<string, number>;

  constructor(
    private readonly directory: string,
    maxBytes: number,
  ) {
    this.maxBytes = Math.max(maxBytes, 1);
    this.fetchTimes = new LRUCache({
      maxSize: this.maxBytes,
      dispose: (_time, name, reason) => {
        if (reason !== 'set') rm(join(directory, name), () => {});
      },
    });
    mkdirSync(directory, { recursive: true });
    this.readDirectory();
  }

  /** Where a new picture is written before it is added. */
  newPath(): string {
    return join(this.directory, randomUUID());
  }

  async find(url: string): Promise<StoredPicture | undefined> {
    const name = nameFor(url);
    const fetchedAt = this.fetchTimes.get(name);
    if (fetchedAt === undefined) return undefined;
    const path = join(this.directory, name);
    const type = await typeOf(path);
    if (!type) {
      this.fetchTimes.delete(name);
      return undefined;
    }
    utimes(path, new Date(), new Date(fetchedAt), () => {});
    return { path, type, fetchedAt };
  }

  /** Takes over a file that was written at a `newPath`. */
  add(url: string, writtenPath: string, type: string): StoredPicture {
    const name = nameFor(url);
    const path = join(this.directory, name);
    renameSync(writtenPath, path);
    const fetchedAt = Date.now();
    this.remember(name, fetchedAt, statSync(path).size);
    return { path, type, fetchedAt };
  }

  remove(url: string): void {
    this.fetchTimes.delete(nameFor(url));
  }

  private remember(name: string, fetchedAt: number, bytes: number): void {
    // The newest picture always stays, also one that fills the whole store.
    this.fetchTimes.set(name, fetchedAt, { size: Math.min(Math.max(bytes, 1), this.maxBytes) });
  }

  /** Knows the pictures again, and removes what a gateway left that ended while writing it. */
  private readDirectory(): void {
    const files = readdirSync(this.directory).flatMap((name) => {
      const stat = statSync(join(this.directory, name), { throwIfNoEntry: false });
      return stat?.isFile() ? [{ name, stat }] : [];
    });
    for (const { name, stat } of files.sort((a, b) => a.stat.atimeMs - b.stat.atimeMs)) {
      if (isPictureName(name)) this.remember(name, stat.mtimeMs, stat.size);
      else if (Date.now() - stat.mtimeMs > ABANDONED_AFTER_MS) {
        rm(join(this.directory, name), () => {});
      }
    }
  }
}

function nameFor(url: string): string {
  return createHash('sha256').update(url).digest('hex');
}

function isPictureName(name: string): boolean {
  return /^[\da-f]{64}$/.test(name);
}

/** Undefined when the file is gone or damaged. */
async function typeOf(path: string): Promise<string | undefined> {
  try {
    return pictureType(await buffer(createReadStream(path, { end: HEAD_BYTES - 1 })));
  } catch {
    return undefined;
  }
}
