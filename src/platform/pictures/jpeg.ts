import { PIXEL_BYTES } from './pixels';

/**
 * Browsers on phones scale a photo down while decoding it. We assume a quarter of its full size, which
 * accepts the 108 megapixels of some cameras.
 */
const DOWNSAMPLED_PIXEL_BYTES = 1;
/**
 * The maximum number of scans. Some programs write a dozen. Each scan covers the whole picture, even if
 * it is only a few bytes long.
 */
const MAX_SCANS = 50;

const SCAN = 0xda;
const END_OF_IMAGE = 0xd9;

export function decodedJpegSize(file: DataView): number {
  let pixels = 0;
  let componentCount = 0;
  let isProgressive = false;
  let scans = 0;
  let offset = findMarker(file, 2);
  // Truncated files are accepted, because browsers display the part that exists.
  while (offset + 2 < file.byteLength && file.getUint8(offset) !== END_OF_IMAGE) {
    const marker = file.getUint8(offset);
    if (isFrameMarker(marker)) {
      pixels = Math.max(pixels, file.getUint16(offset + 4) * file.getUint16(offset + 6));
      componentCount = file.getUint8(offset + 8);
      isProgressive = (marker & 3) === 2;
    } else if (marker === SCAN) {
      scans += 1;
      const isOnlyScan =
        scans === 1 && !isProgressive && file.getUint8(offset + 3) === componentCount;
      if (isOnlyScan) return pixels * DOWNSAMPLED_PIXEL_BYTES;
    }
    offset = findMarker(file, offset + 1 + file.getUint16(offset + 1));
  }
  // Browsers keep a picture with several scans in memory at full size until the last scan.
  return scans > 0 && scans <= MAX_SCANS ? pixels * PIXEL_BYTES : Number.POSITIVE_INFINITY;
}

/**
 * Returns the offset of the second byte of the next marker that starts a segment or ends the picture,
 * skipping any data before it.
 */
function findMarker(file: DataView, start: number): number {
  let offset = start + 1;
  while (
    offset < file.byteLength &&
    !(file.getUint8(offset - 1) === 0xff && isSegmentMarker(file.getUint8(offset)))
  ) {
    offset += 1;
  }
  return offset;
}

function isSegmentMarker(marker: number): boolean {
  return marker >= 0xc0 && marker !== 0xff && (marker < 0xd0 || marker > 0xd8);
}

function isFrameMarker(marker: number): boolean {
  return marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
}
