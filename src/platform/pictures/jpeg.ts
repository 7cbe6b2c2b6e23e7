import { PIXEL_BYTES } from './pixels';

/**
 * Browsers on phones sample a photo down while they read it. A fourth of it is reckoned, so that the
 * 108 megapixels of a camera pass.
 */
const SAMPLED_PIXEL_BYTES = 1;
/** Some programs write a dozen. Each goes over the whole picture, however few bytes it has. */
const MAX_PASSES = 50;

const PASS = 0xda;
const END = 0xd9;

export function jpegBytes(file: DataView): number {
  let pixels = 0;
  let colors = 0;
  let isProgressive = false;
  let passes = 0;
  let at = markerFrom(file, 2);
  // Browsers show what has come of a file that was cut off.
  while (at + 2 < file.byteLength && file.getUint8(at) !== END) {
    const marker = file.getUint8(at);
    if (isFrame(marker)) {
      pixels = Math.max(pixels, file.getUint16(at + 4) * file.getUint16(at + 6));
      colors = file.getUint8(at + 8);
      isProgressive = (marker & 3) === 2;
    } else if (marker === PASS) {
      passes += 1;
      const isOnlyOne = passes === 1 && !isProgressive && file.getUint8(at + 3) === colors;
      if (isOnlyOne) return pixels * SAMPLED_PIXEL_BYTES;
    }
    at = markerFrom(file, at + 1 + file.getUint16(at + 1));
  }
  // What comes in several passes is kept whole until the last.
  return passes > 0 && passes <= MAX_PASSES ? pixels * PIXEL_BYTES : Number.POSITIVE_INFINITY;
}

/** Where the next marker ends of a part that tells its length. Anything may stand before it. */
function markerFrom(file: DataView, start: number): number {
  let at = start + 1;
  while (at < file.byteLength && !(file.getUint8(at - 1) === 0xff && isPart(file.getUint8(at)))) {
    at += 1;
  }
  return at;
}

function isPart(marker: number): boolean {
  return marker >= 0xc0 && marker !== 0xff && (marker < 0xd0 || marker > 0xd8);
}

function isFrame(marker: number): boolean {
  return marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
}
