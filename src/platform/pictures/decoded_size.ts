import { decodedGifSize } from './gif';
import { decodedJpegSize } from './jpeg';
import { type PictureType, pictureType } from './picture_type';
import { decodedPngSize } from './png';
import { decodedWebpSize } from './webp';

/** The maximum size of a picture's file. The gateway passes on no larger ones. */
export const MAX_PICTURE_BYTES = 10 * 1024 * 1024;
/** The memory for a picture as large as an 8K screen. A few larger ones crash the page on a cheap phone. */
export const MAX_DECODED_BYTES = 128 * 1024 * 1024;

const READERS: Record<PictureType, (file: DataView) => number> = {
  'image/png': decodedPngSize,
  'image/jpeg': decodedJpegSize,
  'image/gif': decodedGifSize,
  'image/webp': decodedWebpSize,
  // A few lines of SVG can draw more than fits into any phone's memory.
  'image/svg+xml': () => Number.POSITIVE_INFINITY,
};

/**
 * The memory, in bytes, that a browser needs to show a picture, including all frames of an animation.
 * A tiny file can declare 16,000 by 16,000 black pixels, and not only at its start: so every declared
 * size counts. The file is read once from start to end, so that none can keep the gateway busy.
 *
 * `Infinity` for pictures that would keep browsers busy, with more frames or scans than anybody draws.
 * Undefined for unknown formats.
 */
export function decodedSize(file: Uint8Array): number | undefined {
  const type = pictureType(file);
  if (!type) return undefined;
  try {
    return READERS[type](new DataView(file.buffer, file.byteOffset, file.byteLength));
  } catch {
    // The file ends before it declares a size.
    return Number.POSITIVE_INFINITY;
  }
}
