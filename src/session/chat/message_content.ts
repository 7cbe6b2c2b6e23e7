import { tr } from '../../i18n/translations';
import type { Media, Reply } from '../../model/lines';
import { escapeHtml } from '../../text/html_pieces';
import { type Data, integerOf, mapOf, pickText, textOf } from '../../text/lenient';
import { messageColor, messageMarkup, messageReply } from '../../text/message_markup';
import { plainLine } from '../../text/plain_text';

/** What somebody said, publicly or privately, as its line holds it. */
export interface MessageContent {
  readonly body: string;
  readonly textColor: string;
  readonly media: Media | null;
  readonly reply: Reply | null;
}

/** By what servers call them, older ones last. */
const MEDIA_KINDS: ReadonlyMap<string, Media['kind']> = new Map([
  ['image', 'photo'],
  ['video', 'video'],
  ['video_sticker', 'sticker'],
  ['Image', 'photo'],
  ['Video', 'video'],
  ['VideoP', 'sticker'],
]);

function mediaKind(data: Data): Media['kind'] | undefined {
  const kind = pickText(data, 'mediaKind', 'media_kind').toLowerCase().replaceAll('-', '_');
  return MEDIA_KINDS.get(kind) ?? MEDIA_KINDS.get(pickText(data, 'legacyType', 'legacy_type'));
}

function readMedia(url: string, data: Data, extra: Data): Media | null {
  const kind = url === '' ? undefined : mediaKind(data);
  if (!kind) return null;
  return {
    kind,
    url,
    thumbnailUrl: pickText(data, 'thumbUrl', 'thumb_url'),
    id: pickText(extra, 'stickerId', 'sticker_id', 'vddId', 'vdd_id'),
    title: pickText(extra, 'stickerTitle', 'sticker_title', 'title', 'name'),
    durationMs: integerOf(pickText(extra, 'durationMs', 'duration_ms', 'duration')),
  };
}

/** Reads a message; null when there is nothing in it. */
export function readContent(data: Data): MessageContent | null {
  const text = typeof data.text === 'string' ? data.text : textOf(data.text);
  const url = pickText(data, 'mediaUrl', 'media_url');
  if (text.trim() === '' && url === '') return null;
  const extra = mapOf(data.extra);
  const media = readMedia(url, data, extra);
  const words = text.trim() && messageMarkup(text, extra);
  return {
    // An address of nobody knows what is shown itself.
    body: words || (media ? '' : escapeHtml(url)),
    textColor: messageColor(mapOf(extra.style)),
    media,
    reply: messageReply(extra),
  };
}

/** The message where only a few words fit. */
export function previewOf({ media, body }: MessageContent): string {
  return media ? tr(`media_${media.kind}`) : plainLine(body);
}
