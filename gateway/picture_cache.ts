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
import { MAX_PICTURE_BYTES } from '../src/platform/pictures/decoded_size';
import { HEAD_BYTES, pictureType } from '../src/platform/pictures/picture_type';
import { Failure } from './failure';
import { Limits } from './limits';

const ABANDONED_FILE_MS = 3_600_000;
const BLOCK_BYTES = 4096;

export interface StoredPicture {
  path: string;
  type: string;
  fetchedAt: number;
}

/** It says nothing of the picture: somebody else may have room for it, or the same client later. */
export class TooManyPictures extends Failure {
  constructor(readonly client: string) {
    super('limit', 'Too many pictures at once');
  }
}

/**
 * Pictures as files in one folder, of which those last used stay. A file says all that must outlive
 * the gateway: its name which picture it is, its times when it was fetched (changed) and last used
 * (accessed), its first bytes what kind it is.
 */
export class PictureCache {
  private readonly maxBytes: number;
  /** The bytes of pictures that aren't whole yet. They drive out none of those that are. */
  private readonly incomingBytes: Limits;
  /** When each picture was fetched, by the name of its file. */
  private readonly fetchTimes: LRUCache<string, number>;
  /** Whole pictures are looked at one after another: many at once would fill the memory. */
  private lastCheck: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly directory: string,
    maxBytes: number,
  ) {
    this.maxBytes = Math.max(maxBytes, 1);
    // A picture that comes alone always has room.
    const maxIncomingBytes = Math.max(maxBytes, 2 * MAX_PICTURE_BYTES);
    this.incomingBytes = new Limits(maxIncomingBytes);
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

  /**
   * Takes a picture in as its bytes come, if `typeOf` finds the whole file fit to be shown. Fails with
   * `TooManyPictures` when too much is on its way for the client.
   */
  async receive(
    url: string,
    client: string,
    bytes: Readable,
    detectType: (file: Buffer) => string,
  ): Promise<StoredPicture> {
    const path = join(this.directory, randomUUID());
    const releases: (() => void)[] = [];
    let size = 0;
    let reserved = 0;
    const reserve = (bytes: number) => {
      size += bytes;
      if (size > MAX_PICTURE_BYTES) throw new Failure('limit', 'The picture is too large');
      // A picture may come byte by byte.
      const missing = diskBytes(size) - reserved;
      if (missing === 0) return;
      const release = this.incomingBytes.enter(client, missing);
      if (!release) throw new TooManyPictures(client);
      reserved += missing;
      releases.push(release);
    };
    async function* withLimits(chunks: AsyncIterable<Buffer>) {
      for await (const chunk of chunks) {
        reserve(chunk.length);
        yield chunk;
      }
    }
    try {
      await pipeline(bytes, withLimits, createWriteStream(path));
      const check = this.lastCheck.then(async () => detectType(await readFile(path)));
      this.lastCheck = check.catch(() => {});
      return this.add(url, path, await check);
    } catch (error) {
      unlink(path, () => {});
      throw error;
    } finally {
      for (const release of releases) release();
    }
  }

  remove(url: string): void {
    this.fetchTimes.delete(nameFor(url));
  }

  private add(url: string, writtenPath: string, type: string): StoredPicture {
    const name = nameFor(url);
    const path = join(this.directory, name);
    renameSync(writtenPath, path);
    const fetchedAt = Date.now();
    this.track(name, fetchedAt, statSync(path).size);
    return { path, type, fetchedAt };
  }

  private track(name: string, fetchedAt: number, bytes: number): void {
    // The newest picture always stays, also one that fills the whole store.
    this.fetchTimes.set(name, fetchedAt, { size: Math.min(diskBytes(bytes), this.maxBytes) });
  }

  /** Knows the pictures again, and removes what a gateway left that ended while writing it. */
  private readDirectory(): void {
    const files = readdirSync(this.directory).flatMap((name) => {
      const stat = statSync(join(this.directory, name), { throwIfNoEntry: false });
      return stat?.isFile() ? [{ name, stat }] : [];
    });
    for (const { name, stat } of files.sort((a, b) => a.stat.atimeMs - b.stat.atimeMs)) {
      if (isPictureName(name)) this.track(name, stat.mtimeMs, stat.size);
      else if (Date.now() - stat.mtimeMs > ABANDONED_FILE_MS) {
        unlink(join(this.directory, name), () => {});
      }
    }
  }
}

/**
 * What a file takes on a disk: whole blocks, and at least one. By their own bytes alone, a hundred times as
 * many tiny pictures would fit in, and fill the disk and the list of them in memory.
 */
function diskBytes(bytes: number): number {
  return Math.max(Math.ceil(bytes / BLOCK_BYTES), 1) * BLOCK_BYTES;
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
