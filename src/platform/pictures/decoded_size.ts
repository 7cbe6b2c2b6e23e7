import { gifBytes } from './gif';
import { jpegBytes } from './jpeg';
import { type PictureType, pictureType } from './picture_type';
import { pngBytes } from './png';
import { webpBytes } from './webp';

/** What the file of a picture has at most: the gateway passes on no larger one. */
export const MAX_PICTURE_BYTES = 10 * 1024 * 1024;
/** What a picture as large as an 8K screen takes. A few larger ones end the page on a cheap phone. */
export const MAX_DECODED_BYTES = 128 * 1024 * 1024;

const READERS: Record<PictureType, (file: DataView) => number> = {
  'image/png': pngBytes,
  'image/jpeg': jpegBytes,
  'image/gif': gifBytes,
  'image/webp': webpBytes,
  // A few lines of it can draw more than any phone holds.
  'image/svg+xml': () => Number.POSITIVE_INFINITY,
};

/**
 * How much memory a browser needs to show a picture, with all the frames of a moving one. A few bytes
 * can say "black, 16,000 times 16,000", and not only the first ones: all that tell a size are read,
 * each once, on the way from the start of the file to its end. So no file can keep the gateway busy.
 * Endless for what would keep browsers busy, with more frames or passes than anybody draws; undefined
 * for what is no known picture.
 */
export function decodedSize(file: Uint8Array): number | undefined {
  const type = pictureType(file);
  if (!type) return undefined;
  try {
    return READERS[type](new DataView(file.buffer, file.byteOffset, file.byteLength));
  } catch {
    // It ends before it has told its size.
    return Number.POSITIVE_INFINITY;
  }
}
