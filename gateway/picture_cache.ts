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

/**
 * The client has too many downloads in progress. It can load the
 * picture later, and other clients still can now.
 */
export class TooManyPictures extends Failure {
  constructor(readonly client: string) {
    super('limit', 'Too many pictures at once');
  }
}

/**
 * Stores pictures as files in one folder, and evicts the least recently used. Each file holds everything that
 * must survive a restart: its name identifies the picture's URL, its modification time says when the picture
 * was fetched, its access time when it was last used, and its first bytes which type it has.
 */
export class PictureCache {
  private readonly maxBytes: number;
  /** Limits the total size of incomplete downloads, which don't evict complete pictures. */
  private readonly incomingBytes: Limits;
  /** When each picture was fetched, by file name. */
  private readonly fetchTimes: LRUCache<string, number>;
  /**
   * Settles after the latest check. Pictures are checked one at a time,
   * since many at once would fill the memory.
   */
  private lastCheck: Promise<unknown> = Promise.resolve();
  private readonly loggedErrors = new Set<number>();

  constructor(
    private readonly directory: string,
    maxBytes: number,
  ) {
    this.maxBytes = Math.max(maxBytes, 1);
    // A single client can use only half of the limit, which must be enough for any picture.
    const maxIncomingBytes = Math.max(maxBytes, 2 * MAX_PICTURE_BYTES);
    this.incomingBytes = new Limits(maxIncomingBytes);
    this.fetchTimes = new LRUCache({
      maxSize: this.maxBytes,
      dispose: (_time, name, reason) => {
        if (reason !== 'set') unlink(join(directory, name), () => {});
      },
    });
    createFolder(directory);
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
   * Writes a picture to the disk as it downloads, and keeps it if `detectType` accepts the complete file.
   * Rejects with `TooManyPictures` if too many downloads are in progress for the client.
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
      // Reserve whole blocks: otherwise a picture that is sent byte by byte would fill `releases`.
      const missing = diskBytes(size) - reserved;
      if (missing === 0) return;
      const release = this.incomingBytes.acquire(client, missing);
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
      this.logFileError(error as NodeJS.ErrnoException);
      throw error;
    } finally {
      for (const release of releases) release();
    }
  }

  remove(url: string): void {
    this.fetchTimes.delete(nameFor(url));
  }

  /** Logs each kind of file system error once, such as a full disk. Failed downloads aren't logged. */
  private logFileError(error: NodeJS.ErrnoException): void {
    const { errno } = error;
    const isFileError = errno !== undefined && Failure.from(error).kind === 'other';
    if (!isFileError || this.loggedErrors.has(errno)) return;
    this.loggedErrors.add(errno);
    console.error(`New pictures cannot be saved in ${this.directory}: ${reasonOf(error)}`);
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
    // The newest picture is always kept, even if it fills the whole cache.
    this.fetchTimes.set(name, fetchedAt, { size: Math.min(diskBytes(bytes), this.maxBytes) });
  }

  /** Finds the pictures saved by earlier runs, and deletes the downloads they didn't complete. */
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

function createFolder(path: string): void {
  try {
    mkdirSync(path, { recursive: true });
  } catch (error) {
    throw new Error(
      `The folder ${path} cannot be created: ${reasonOf(error as Error)}. ` +
        'Set PICTURE_DIRECTORY to a writable folder.',
    );
  }
}

/** The reason of a file system error. The rest of its message names the file. */
function reasonOf({ message }: Error): string {
  return message.split(',')[0]!;
}

/**
 * The disk space that a file takes: whole blocks, and at least one. If only its size counted, a hundred times
 * as many tiny pictures would fit into the cache, and fill the disk and the index in memory.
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

/** The type of a stored picture; undefined if the file is missing or damaged. */
async function storedType(path: string): Promise<string | undefined> {
  try {
    return pictureType(await buffer(createReadStream(path, { end: HEAD_BYTES - 1 })));
  } catch {
    return undefined;
  }
}
