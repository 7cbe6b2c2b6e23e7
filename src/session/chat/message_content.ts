import { tr } from '../../i18n/translations';
import type { Media, Reply } from '../../model/lines';
import { messageMediaUrl } from '../../remote/endpoints';
import { escapeHtml } from '../../text/html_tokenizer';
import { integerOf, type JsonObject, objectOf, pickText, textOf } from '../../text/lenient_json';
import { messageColor, messageMarkup, messageReply } from '../../text/message_markup';
import { plainTextLine } from '../../text/plain_text';

/** The content of a public or private message, as stored in its line. */
export interface MessageContent {
  readonly body: string;
  readonly textColor: string;
  readonly media: Media | null;
  readonly reply: Reply | null;
}

/**
 * The names that older and newer servers use for kinds of media. If a message contains two different
 * names, the one that comes first in this list counts.
 */
const MEDIA_KINDS: readonly (readonly [name: string, kind: Media['kind']])[] = [
  ['video_sticker', 'sticker'],
  ['VideoP', 'sticker'],
  ['image', 'photo'],
  ['Image', 'photo'],
  ['video', 'video'],
  ['Video', 'video'],
];

function mediaKind(data: JsonObject): Media['kind'] | undefined {
  const kind = pickText(data, 'mediaKind', 'media_kind').toLowerCase().replaceAll('-', '_');
  const kinds = [kind, pickText(data, 'legacyType', 'legacy_type')];
  return MEDIA_KINDS.find(([name]) => kinds.includes(name))?.[1];
}

type MediaAddresses = Pick<Media, 'url' | 'thumbnailUrl'>;

/**
 * Older clients write the URLs of a sticker and its picture into the text. Returns null if the text
 * contains none.
 */
function readAddressesFromText(text: string, addresses: MediaAddresses): MediaAddresses | null {
  const [, url, thumbnailUrl = ''] = text.split(/Line\(0[123]\)/);
  if (url !== undefined) {
    return { url: url.trim(), thumbnailUrl: thumbnailUrl.trim() || addresses.thumbnailUrl };
  }
  const isAddress = !/\s/.test(text.trim()) && messageMediaUrl(text) !== '';
  return isAddress && !addresses.url ? { ...addresses, url: text.trim() } : null;
}

function readMedia(kind: Media['kind'], addresses: MediaAddresses, extra: JsonObject): Media {
  return {
    kind,
    ...addresses,
    id: pickText(extra, 'stickerId', 'sticker_id', 'vddId', 'vdd_id'),
    title: pickText(extra, 'stickerTitle', 'sticker_title', 'title', 'name'),
    durationMs: integerOf(pickText(extra, 'durationMs', 'duration_ms', 'duration')),
  };
}

/** Returns null for a message without content. */
export function readContent(data: JsonObject): MessageContent | null {
  const text = typeof data.text === 'string' ? data.text : textOf(data.text);
  const url = pickText(data, 'mediaUrl', 'media_url');
  if (text.trim() === '' && url === '') return null;
  const extra = objectOf(data.extra);
  const kind = mediaKind(data);
  const addresses = { url, thumbnailUrl: pickText(data, 'thumbUrl', 'thumb_url') };
  const addressesFromText = kind === 'sticker' ? readAddressesFromText(text, addresses) : null;
  const media =
    kind && (addressesFromText || url)
      ? readMedia(kind, addressesFromText ?? addresses, extra)
      : null;
  const markup = addressesFromText ? '' : text.trim() && messageMarkup(text, extra);
  return {
    // If the kind of media is unknown, its URL is shown as text.
    body: markup || (media ? '' : escapeHtml(url)),
    textColor: messageColor(objectOf(extra.style)),
    media,
    reply: messageReply(extra),
  };
}

/** A short form of the message, for lists and notifications. */
export function previewOf({ media, body }: Pick<MessageContent, 'media' | 'body'>): string {
  return media ? tr(`media_${media.kind}`) : plainTextLine(body);
}
