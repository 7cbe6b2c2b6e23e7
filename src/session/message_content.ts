import { escapeHtml } from '../text/html_pieces';
import { formatTextForLegacyView, messageColor } from '../text/legacy_view';
import { type Data, mapOf, pickText, textOf } from '../text/lenient';
import { writeStickerBody } from '../text/sticker_body';
import type { TagEntries } from '../text/tags';

type MediaKind = 'image' | 'video' | 'video_sticker';

/** What somebody said, publicly or privately, as its line holds it. */
export interface MessageContent {
  readonly entryType: 'chat' | 'VideoP';
  readonly body: string;
  /** The colour of the text. */
  readonly color: string;
  /** The address of a picture or video; "" also for a sticker, whose body holds it. */
  readonly mediaUrl: string;
  readonly tag: TagEntries;
  /** What stands for the medium where only words fit, "" for a text. */
  readonly mediaLabel: string;
}

const LEGACY_KINDS: Readonly<Record<string, MediaKind | undefined>> = {
  Image: 'image',
  Video: 'video',
  VideoP: 'video_sticker',
};

const LABELS: Readonly<Record<MediaKind, string>> = {
  image: '📷 صورة',
  video: '🎬 فيديو',
  video_sticker: '🎞️ ملصق فيديو',
};

function mediaKind(data: Data): MediaKind | undefined {
  const kind = pickText(data, 'mediaKind', 'media_kind').toLowerCase().replaceAll('-', '_');
  return (
    Object.values(LEGACY_KINDS).find((known) => known === kind) ??
    LEGACY_KINDS[pickText(data, 'legacyType', 'legacy_type')]
  );
}

function stickerTag(extra: Data): TagEntries {
  return {
    sticker: pickText(extra, 'stickerId', 'sticker_id', 'vddId', 'vdd_id'),
    title: pickText(extra, 'stickerTitle', 'sticker_title', 'title', 'name'),
    duration: pickText(extra, 'durationMs', 'duration_ms', 'duration'),
  };
}

/** Reads a message; null when there is nothing in it. */
export function readContent(data: Data): MessageContent | null {
  const text = typeof data.text === 'string' ? data.text : textOf(data.text);
  const url = pickText(data, 'mediaUrl', 'media_url');
  if (text.trim() === '' && url === '') return null;
  const extra = mapOf(data.extra);
  const words = text.trim() && formatTextForLegacyView(text, extra);
  const color = messageColor(mapOf(extra.style));
  const kind = url === '' ? undefined : mediaKind(data);
  if (!kind) {
    const body = words || escapeHtml(url);
    return { entryType: 'chat', body, color, mediaUrl: '', tag: {}, mediaLabel: '' };
  }
  const thumb = pickText(data, 'thumbUrl', 'thumb_url');
  const isSticker = kind === 'video_sticker';
  return {
    entryType: isSticker ? 'VideoP' : 'chat',
    body: isSticker ? writeStickerBody(url, thumb, words) : words,
    color,
    mediaUrl: isSticker ? '' : url,
    tag: {
      media: kind,
      legacy: kind === 'image' ? 'photo' : undefined,
      thumb,
      ...(isSticker && stickerTag(extra)),
    },
    mediaLabel: LABELS[kind],
  };
}
