import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';

const MAX_PICTURE_BYTES = 2 * 1_048_576;

const SIGNATURES = [
  { type: 'jpeg', pattern: /^\xff\xd8\xff/ },
  { type: 'png', pattern: /^\x89PNG/ },
  { type: 'gif', pattern: /^GIF8/ },
  { type: 'webp', pattern: /^RIFF.{4}WEBP/s },
];

interface Picture {
  type: string;
  bytes: Buffer;
  sender: string;
}

/**
 * Keeps uploaded pictures in memory. Above the limit, the oldest
 * picture of the sender with the most is deleted.
 */
export class StoredPictures {
  private readonly pictures = new Map<string, Picture>();

  /** `folder` is the path of the pictures below "/users/". */
  constructor(
    http: FastifyInstance,
    private readonly folder: string,
    private readonly capacity: number,
  ) {
    http.get<{ Params: { name: string } }>(`/users/${folder}/:name`, (request, reply) => {
      const picture = this.pictures.get(request.params.name);
      if (!picture) return reply.code(404).send();
      return reply
        .type(picture.type)
        .header('x-content-type-options', 'nosniff')
        .send(picture.bytes);
    });
  }

  /**
   * Stores a picture. Returns its path below "/users/", or undefined if
   * the file isn't a picture or is too large.
   */
  add(bytes: Buffer, sender: string): string | undefined {
    const start = bytes.toString('latin1', 0, 12);
    const type = SIGNATURES.find(({ pattern }) => pattern.test(start))?.type;
    if (!type || bytes.length > MAX_PICTURE_BYTES) return undefined;
    const name = `${randomUUID()}.${type}`;
    this.pictures.set(name, { type: `image/${type}`, bytes, sender });
    if (this.pictures.size > this.capacity) this.evictOne();
    return `${this.folder}/${name}`;
  }

  has(path: string): boolean {
    const [name = ''] = path.split('/').slice(-1);
    return path === `${this.folder}/${name}` && this.pictures.has(name);
  }

  /** Expects the path, or a URL that ends with it. */
  remove(path: string): void {
    this.pictures.delete(path.slice(path.lastIndexOf('/') + 1));
  }

  private evictOne(): void {
    const bySender = new Map<string, string[]>();
    for (const [name, { sender }] of this.pictures) {
      bySender.set(sender, [...(bySender.get(sender) ?? []), name]);
    }
    const [largest = []] = [...bySender.values()].sort((a, b) => b.length - a.length);
    if (largest[0]) this.pictures.delete(largest[0]);
  }
}
