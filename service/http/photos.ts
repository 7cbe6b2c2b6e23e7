import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import { RecentMap } from '../shared/recent_map';
import { formOf } from './forms';

const MAX_PHOTO_BYTES = 1_048_576;
const MAX_PHOTOS = 100;

const SIGNATURES = [
  { type: 'jpeg', starts: 'ffd8ff' },
  { type: 'png', starts: '89504e47' },
  { type: 'gif', starts: '47494638' },
  { type: 'webp', starts: '52494646' },
];

/** Photos for messages: kept in memory, the oldest go first. */
export function servePhotos(http: FastifyInstance): void {
  const photos = new RecentMap<string, { type: string; bytes: Buffer }>(MAX_PHOTOS);

  http.post('/users/uploadsRoom/upTmps.php', (request, reply) => {
    const bytes = Buffer.from(formOf(request).get('image') ?? '', 'base64');
    const start = bytes.toString('hex', 0, 4);
    const type = SIGNATURES.find(({ starts }) => start.startsWith(starts))?.type;
    reply.type('text/plain; charset=utf-8');
    if (!type || bytes.length > MAX_PHOTO_BYTES) return 'ERROR00not a photo of at most 1 MBERROR01';

    const name = `${randomUUID()}.${type}`;
    photos.set(name, { type: `image/${type}`, bytes });
    return `SFILE00uploadsRoom/photos/${name}SFILE01`;
  });

  http.get<{ Params: { name: string } }>('/users/uploadsRoom/photos/:name', (request, reply) => {
    const photo = photos.get(request.params.name);
    if (!photo) return reply.code(404).send();
    return reply.type(photo.type).header('x-content-type-options', 'nosniff').send(photo.bytes);
  });
}
