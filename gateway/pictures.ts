import { createReadStream, createWriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { pipeline } from 'node:stream/promises';
import type { FastifyInstance } from 'fastify';
import { admit } from './admission';
import { Failure } from './failure';
import { fail } from './http_tunnel';
import type { Limits } from './limits';
import type { PictureStore, StoredPicture } from './picture_store';
import { HEAD_BYTES, pictureType } from './picture_type';
import type { Targets } from './targets';
import { ask } from './upstream';

const MAX_PICTURE_BYTES = 10 * 1024 * 1024;
const FETCH_TIMEOUT_MS = 30_000;
const FRESH_MS = 24 * 3_600_000;
const FAILURE_MS = 60_000;
const MAX_FAILURES = 1_000;
/** With these a server says that there is no such picture, or not for everybody any more. */
const GONE = [403, 404, 410];

/** Serves pictures of the service and of the web from the cache, and fills it. */
export function servePictures(
  app: FastifyInstance,
  store: PictureStore,
  targets: Targets,
  limits: Limits,
): void {
  const pictures = new Pictures(store, targets);

  app.get<{ Querystring: { url?: string } }>('/picture', async (request, reply) => {
    reply.headers({
      // A drawing opened by itself may show its colours, and run nothing.
      'content-security-policy':
        "default-src 'none'; img-src data:; style-src 'unsafe-inline'; sandbox",
      'cross-origin-resource-policy': 'same-origin',
      'x-content-type-options': 'nosniff',
    });
    try {
      const { path, type } = await admit(request, reply, limits, (url) => pictures.get(url));
      return reply
        .type(type)
        .header('cache-control', 'private, max-age=86400')
        .send(createReadStream(path));
    } catch (error) {
      return fail(reply, Failure.from(error));
    }
  });
}

class Pictures {
  private readonly loading = new Map<string, Promise<StoredPicture>>();
  private readonly failures = new Map<string, { failure: Failure; until: number }>();

  constructor(
    private readonly store: PictureStore,
    private readonly targets: Targets,
  ) {}

  async get(url: URL): Promise<StoredPicture> {
    const stored = await this.store.find(url.href);
    if (stored && Date.now() - stored.fetchedAt < FRESH_MS) return stored;
    try {
      return await this.loadOnce(url);
    } catch (error) {
      // An old copy stands in for a server that fails, if that hasn't called the picture gone.
      const former = await this.store.find(url.href);
      if (former) return former;
      throw error;
    }
  }

  /** Whoever asks for a picture that is on its way waits for it; a recent failure is not repeated. */
  private loadOnce(url: URL): Promise<StoredPicture> {
    const failed = this.failures.get(url.href);
    if (failed && performance.now() < failed.until) return Promise.reject(failed.failure);
    let picture = this.loading.get(url.href);
    if (!picture) {
      picture = this.load(url)
        .catch((error) => {
          throw this.remember(url, Failure.from(error));
        })
        .finally(() => this.loading.delete(url.href));
      this.loading.set(url.href, picture);
    }
    return picture;
  }

  private remember(url: URL, failure: Failure): Failure {
    if (this.failures.size >= MAX_FAILURES) this.failures.clear();
    this.failures.set(url.href, { failure, until: performance.now() + FAILURE_MS });
    return failure;
  }

  private async load(url: URL): Promise<StoredPicture> {
    const reply = await ask(url, {
      headers: { accept: 'image/*' },
      signal: AbortSignal.timeout(FETCH_TIMEOUT_MS),
      whoNames: this.targets.ofWeb,
    });
    if (reply.statusCode !== 200) {
      reply.destroy();
      if (GONE.includes(reply.statusCode ?? 0)) this.store.remove(url.href);
      throw new Failure('other', `The server answered ${reply.statusCode}`);
    }
    const path = this.store.newPath();
    try {
      const type = pictureType(await save(reply, path));
      if (!type) throw new Failure('denied', 'Not a picture');
      return this.store.add(url.href, path, type);
    } catch (error) {
      await rm(path, { force: true });
      throw error;
    }
  }
}

/** Writes a reply to a file and returns its first bytes. */
async function save(reply: IncomingMessage, path: string): Promise<Buffer> {
  let head = Buffer.alloc(0);
  let size = 0;
  async function* measured(chunks: AsyncIterable<Buffer>) {
    for await (const chunk of chunks) {
      size += chunk.length;
      if (size > MAX_PICTURE_BYTES) throw new Failure('limit', 'The picture is too large');
      if (head.length < HEAD_BYTES) head = Buffer.concat([head, chunk]);
      yield chunk;
    }
  }
  await pipeline(reply, measured, createWriteStream(path));
  return head;
}
