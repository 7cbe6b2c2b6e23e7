import { tagValue } from './tags';

/** A video sticker as a line holds it. */
export interface Sticker {
  readonly url: string;
  readonly thumb: string;
  readonly id: string;
  readonly title: string;
}

const URL_MARK = 'Line(01)';
const THUMB_MARK = 'Line(02)';
const END_MARK = 'Line(03)';

/** The body of a sticker's line: its addresses, then the words sent with it, if any, as HTML. */
export function writeStickerBody(url: string, thumb: string, words = ''): string {
  return URL_MARK + url.trim() + THUMB_MARK + thumb.trim() + END_MARK + words;
}

/** What a sticker's line shows. A body without marks is the address alone, or only words. */
export function readStickerBody(body: string, tag: string): { sticker: Sticker; words: string } {
  const [thumbAt, endAt] = [body.indexOf(THUMB_MARK), body.indexOf(END_MARK)];
  const isMarked = body.startsWith(URL_MARK) && thumbAt !== -1 && endAt > thumbAt;
  const isAddress = !isMarked && /^[^\s<]+$/.test(body.trim());
  const url = isMarked ? body.slice(URL_MARK.length, thumbAt) : isAddress ? body.trim() : '';
  const thumb = isMarked ? body.slice(thumbAt + THUMB_MARK.length, endAt) : '';
  return {
    sticker: {
      url,
      thumb: thumb || tagValue(tag, 'thumb'),
      id: tagValue(tag, 'sticker'),
      title: tagValue(tag, 'title'),
    },
    words: isMarked ? body.slice(endAt + END_MARK.length) : isAddress ? '' : body,
  };
}
