import { createHash, randomUUID } from 'node:crypto';
import {
  createReadStream,
  createWriteStream,
  mkdirSync,
  readdirSync,
  renameSync,
  statSync,
  unlink,
  utimes,
} from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { LRUCache } from 'lru-cache';
import { HEAD_BYTES, pictureType } from '../src/platform/pictures/picture_type';
import { Failure } from './failure';

const MAX_PICTURE_BYTES = 10 * 1024 * 1024;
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
  /** Bytes of pictures that aren't whole yet. */
  private arriving = 0;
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
        if (reason !== 'set') unlink(join(directory, name), () => {});
      },
    });
    mkdirSync(directory, { recursive: true });
    this.readDirectory();
  }

  async find(url: string): Promise<StoredPicture | undefined> {
    const name = nameFor(url);
    const fetchedAt = this.fetchTimes.get(name);
    if (fetchedAt === undefined) return undefined;
    const path = join(this.directory, name);
    const type = await storedType(path);
    if (!type) {
      this.fetchTimes.delete(name);
      return undefined;
    }
    utimes(path, new Date(), new Date(fetchedAt), () => {});
    return { path, type, fetchedAt };
  }

  /** Takes a picture in as its bytes come, if `typeOf` finds the whole file fit to be shown. */
  async receive(
    url: string,
    bytes: Readable,
    typeOf: (file: Buffer) => string,
  ): Promise<StoredPicture> {
    const path = join(this.directory, randomUUID());
    let size = 0;
    const count = (bytes: number) => {
      size += bytes;
      this.arriving += bytes;
      if (size > MAX_PICTURE_BYTES) throw new Failure('limit', 'The picture is too large');
      if (!this.makeRoom(size)) throw new Failure('limit', 'Too many pictures at once');
    };
    async function* counted(chunks: AsyncIterable<Buffer>) {
      for await (const chunk of chunks) {
        count(chunk.length);
        yield chunk;
      }
    }
    try {
      await pipeline(bytes, counted, createWriteStream(path));
      return this.add(url, path, typeOf(await readFile(path)));
    } catch (error) {
      unlink(path, () => {});
      throw error;
    } finally {
      this.arriving -= size;
    }
  }

  remove(url: string): void {
    this.fetchTimes.delete(nameFor(url));
  }

  /** Drops old pictures for what is on its way; a picture that comes alone always has room. */
  private makeRoom(size: number): boolean {
    while (this.arriving + this.fetchTimes.calculatedSize > this.maxBytes) {
      if (this.fetchTimes.pop() === undefined) return this.arriving === size;
    }
    return true;
  }

  private add(url: string, writtenPath: string, type: string): StoredPicture {
    const name = nameFor(url);
    const path = join(this.directory, name);
    renameSync(writtenPath, path);
    const fetchedAt = Date.now();
    this.remember(name, fetchedAt, statSync(path).size);
    return { path, type, fetchedAt };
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
        unlink(join(this.directory, name), () => {});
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
async function storedType(path: string): Promise<string | undefined> {
  try {
    return pictureType(await buffer(createReadStream(path, { end: HEAD_BYTES - 1 })));
  } catch {
    return undefined;
  }
}
