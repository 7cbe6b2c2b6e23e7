/*
 * Accepts photos as base64 text in a form and replies with the stored path between two markers, or
 * with an error text.
 */
import type { FastifyInstance } from 'fastify';
import { formOf } from './forms';
import { StoredPictures } from './stored_pictures';

const MAX_PHOTOS = 100;

/** Stores and serves the photos that members send in messages. */
export function servePhotos(http: FastifyInstance): void {
  const photos = new StoredPictures(http, 'uploadsRoom/photos', MAX_PHOTOS);

  http.post('/users/uploadsRoom/upTmps.php', (request, reply) => {
    // Decoding skips invalid characters instead of throwing, so unusable input is left for `add`
    // to reject.
    const photo = Buffer.from(formOf(request).get('image') ?? '', 'base64');
    const path = photos.add(photo, request.ip);
    reply.type('text/plain; charset=utf-8');
    return path ? `SFILE00${path}SFILE01` : 'ERROR00not a photo of at most 2 MBERROR01';
  });
}
