import { createReadStream } from 'node:fs';
import type { FastifyInstance } from 'fastify';
import { decodedSize, MAX_DECODED_BYTES } from '../src/platform/pictures/decoded_size';
import { PICTURE_TYPES, pictureType } from '../src/platform/pictures/picture_type';
import { customerSubnetOf } from '../src/text/ip_subnet';
import { admit } from './admission';
import { Failure } from './failure';
import { sendFailure } from './http_tunnel';
import type { Limits } from './limits';
import { type PictureCache, type StoredPicture, TooManyPictures } from './picture_cache';
import type { Targets } from './targets';
import { requestUpstream } from './upstream';

const FETCH_TIMEOUT_MS = 30_000;
/** Shorter than for a first download, since the old copy can be shown. */
const REFRESH_TIMEOUT_MS = 5_000;
const FRESH_MS = 24 * 3_600_000;
/** Shorter for pictures from the service: members who delete a photo expect it to disappear. */
const SERVICE_FRESH_MS = 10 * 60_000;
const FAILURE_CACHE_MS = 60_000;
const MAX_FAILURES = 1_000;
/** Status codes that mean that a picture doesn't exist or is no longer public. */
const GONE_STATUSES = [403, 404, 410];

/** Serves pictures from the service and the web, and caches them. */
export function servePictures(
  app: FastifyInstance,
  cache: PictureCache,
  targets: Targets,
  limits: Limits,
): void {
  const pictures = new Pictures(cache, targets);

  app.get<{ Querystring: { url?: string } }>('/picture', async (request, reply) => {
    reply.headers({
      // An SVG that is opened directly may use styles, but not run scripts.
      'content-security-policy':
        "default-src 'none'; img-src data:; style-src 'unsafe-inline'; sandbox",
      'cross-origin-resource-policy': 'same-origin',
      'x-content-type-options': 'nosniff',
    });
    try {
      const { path, type } = await admit(request, reply, limits, (url) =>
        pictures.get(url, request.ip),
      );
      return reply
        .type(type)
        .header('cache-control', 'private, max-age=86400')
        .send(createReadStream(path));
    } catch (error) {
      return sendFailure(reply, Failure.from(error));
    }
  });
}

class Pictures {
  private readonly loading = new Map<string, Promise<StoredPicture>>();
  private readonly failures = new Map<string, { failure: Failure; until: number }>();

  constructor(
    private readonly cache: PictureCache,
    private readonly targets: Targets,
  ) {}

  async get(url: URL, client: string): Promise<StoredPicture> {
    const stored = await this.cache.find(url.href);
    const freshMs = this.targets.serviceHostSource(url) ? SERVICE_FRESH_MS : FRESH_MS;
    if (stored && Date.now() - stored.fetchedAt < freshMs) return stored;
    try {
      return await this.loadOnce(url, client);
    } catch (error) {
      // Fall back to the old copy if the server fails. If it reported the
      // picture as gone, the copy has been deleted.
      const oldCopy = await this.cache.find(url.href);
      if (oldCopy) return oldCopy;
      throw error;
    }
  }

  /** Concurrent requests for a picture share one download. A recent failure isn't retried. */
  private loadOnce(url: URL, client: string): Promise<StoredPicture> {
    const failed = this.failures.get(url.href);
    if (failed && performance.now() < failed.until) return Promise.reject(failed.failure);
    const pending = this.loading.get(url.href);
    if (pending) {
      return pending.catch((error) => {
        const isLimitOfOther =
          error instanceof TooManyPictures &&
          customerSubnetOf(error.client) !== customerSubnetOf(client);
        if (isLimitOfOther) return this.loadOnce(url, client);
        throw error;
      });
    }
    const picture = this.load(url, client)
      .catch((error) => {
        const failure = Failure.from(error);
        if (!(failure instanceof TooManyPictures)) this.rememberFailure(url, failure);
        throw failure;
      })
      .finally(() => this.loading.delete(url.href));
    this.loading.set(url.href, picture);
    return picture;
  }

  private rememberFailure(url: URL, failure: Failure): void {
    if (this.failures.size >= MAX_FAILURES) this.failures.clear();
    this.failures.set(url.href, { failure, until: performance.now() + FAILURE_CACHE_MS });
  }

  private async load(url: URL, client: string): Promise<StoredPicture> {
    const oldCopy = await this.cache.find(url.href);
    const reply = await requestUpstream(url, {
      headers: { accept: PICTURE_TYPES.join() },
      signal: AbortSignal.timeout(oldCopy ? REFRESH_TIMEOUT_MS : FETCH_TIMEOUT_MS),
      client,
      getHostSource: this.targets.mediaHostSource,
    });
    if (reply.statusCode !== 200) {
      reply.destroy();
      if (GONE_STATUSES.includes(reply.statusCode ?? 0)) this.cache.remove(url.href);
      throw new Failure('other', `The server answered ${reply.statusCode}`);
    }
    return this.cache.receive(url.href, client, reply, (file) =>
      this.requirePictureType(file, url),
    );
  }

  /**
   * Returns the type of a picture. Throws if it would take too much memory on a phone, or if
   * it is an SVG that isn't from the service.
   */
  private requirePictureType(file: Buffer, url: URL): string {
    const type = pictureType(file);
    if (!type) throw new Failure('denied', 'Not a picture');
    const isTrusted = type === 'image/svg+xml' && this.targets.serviceHostSource(url);
    if (!isTrusted && decodedSize(file)! > MAX_DECODED_BYTES) {
      this.cache.remove(url.href);
      throw new Failure('limit', 'The picture takes too much memory');
    }
    return type;
  }
}
