import { oneOf, optional, type Read, record, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { Member } from '../rooms/member';

/**
 * The fields of a public or private message: text, a photo or both. Clients also support types that only a
 * server may send, such as announcements.
 */
export const messageFields = {
  text: text(4000),
  messageType: optional(oneOf('media')),
  mediaKind: optional(oneOf('image')),
  mediaUrl: optional(text(2000)),
  legacyType: optional(oneOf('Image')),
  extra: optional(record(8000)),
};

/**
 * Throws if the message is empty, or if it has a photo that the member may not send or
 * whose URL has another scheme than HTTP or HTTPS.
 */
export function requireSendable(
  { rank, tier }: Member,
  { text, mediaUrl }: Read<typeof messageFields>,
): void {
  if (!text.trim() && !mediaUrl?.trim()) throw new Refusal('MESSAGE_EMPTY');
  if (mediaUrl && /^[^/?#]*:/.test(mediaUrl) && !/^https?:/i.test(mediaUrl)) {
    throw new Refusal('MEDIA_URL_INVALID');
  }
  const maySendPhotos = rank >= 6 || (rank >= 1 && tier > 0);
  if (mediaUrl && !maySendPhotos) throw new Refusal('MEDIA_NOT_ALLOWED');
}
