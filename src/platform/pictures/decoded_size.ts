import { decodedGifSize } from './gif';
import { decodedJpegSize } from './jpeg';
import { type PictureType, pictureType } from './picture_type';
import { decodedPngSize } from './png';
import { decodedWebpSize } from './webp';

/** The maximum size of a picture file. The gateway doesn't pass on larger files. */
export const MAX_PICTURE_BYTES = 10 * 1024 * 1024;
/**
 * The memory that a picture with the size of an 8K screen needs. A few larger pictures crash the page on
 * a cheap phone.
 */
export const MAX_DECODED_BYTES = 128 * 1024 * 1024;

const READERS: Record<PictureType, (file: DataView) => number> = {
  'image/png': decodedPngSize,
  'image/jpeg': decodedJpegSize,
  'image/gif': decodedGifSize,
  'image/webp': decodedWebpSize,
  // A few lines of SVG can draw a picture that needs more memory than any phone has.
  'image/svg+xml': () => Number.POSITIVE_INFINITY,
};

/**
 * Returns the memory, in bytes, that a browser needs to display a picture, including all frames of an
 * animation. A tiny file can declare 16,000 by 16,000 black pixels, and not only at its start, so every
 * declared size counts. The file is read only once from start to end, so that no file can keep the
 * gateway busy.
 *
 * Returns `Infinity` for pictures that would keep browsers busy, with far more frames or scans than real
 * pictures have, and undefined for unknown formats.
 */
export function decodedSize(file: Uint8Array): number | undefined {
  const type = pictureType(file);
  if (!type) return undefined;
  try {
    return READERS[type](new DataView(file.buffer, file.byteOffset, file.byteLength));
  } catch {
    // The file ends before it has declared a size.
    return Number.POSITIVE_INFINITY;
  }
}
