import { tr } from '../../i18n/translations';
import type { Media, Reply } from '../../model/lines';
import { messageMediaUrl } from '../../remote/endpoints';
import { escapeHtml } from '../../text/html_tokenizer';
import { integerOf, type JsonObject, objectOf, pickText, textOf } from '../../text/lenient_json';
import { messageColor, messageMarkup, messageReply } from '../../text/message_markup';
import { plainLine } from '../../text/plain_text';

/** What somebody said, publicly or privately, as its line holds it. */
export interface MessageContent {
  readonly body: string;
  readonly textColor: string;
  readonly media: Media | null;
  readonly reply: Reply | null;
}

/** By what servers call them, now and before. Where a message has two names that differ, the first here counts. */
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

/** Where a sticker and its picture are, when an older client has written that into the text. */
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

/** Reads a message; null when there is nothing in it. */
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
    // An address of nobody knows what is shown itself.
    body: markup || (media ? '' : escapeHtml(url)),
    textColor: messageColor(objectOf(extra.style)),
    media,
    reply: messageReply(extra),
  };
}

/** The message where only a few words fit. */
export function previewOf({ media, body }: Pick<MessageContent, 'media' | 'body'>): string {
  return media ? tr(`media_${media.kind}`) : plainLine(body);
}
