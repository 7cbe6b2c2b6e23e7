import { PIXEL_BYTES } from './pixels';

/**
 * Browsers on phones sample a photo down while they read it. A fourth of it is reckoned, so that the
 * 108 megapixels of a camera pass.
 */
const SAMPLED_PIXEL_BYTES = 1;

export function jpegBytes(file: DataView): number {
  let pixels = 0;
  let colors = 0;
  let isProgressive = false;
  for (let at = 2; ; at += file.getUint16(at)) {
    let marker = 0;
    // Anything may stand before a marker; some markers stand alone.
    while (marker === 0 || marker === 0xff || marker === 0x01 || (marker & 0xf8) === 0xd0) {
      while (file.getUint8(at) !== 0xff) at += 1;
      at += 1;
      marker = file.getUint8(at);
    }
    at += 1;
    if (isFrame(marker)) {
      pixels = Math.max(pixels, file.getUint16(at + 3) * file.getUint16(at + 5));
      colors = file.getUint8(at + 7);
      isProgressive = (marker & 3) === 2;
    } else if (marker === 0xda) {
      // What comes in several passes is kept whole until the last.
      const isOnePass = !isProgressive && file.getUint8(at + 2) === colors;
      return pixels * (isOnePass ? SAMPLED_PIXEL_BYTES : PIXEL_BYTES);
    }
  }
}

function isFrame(marker: number): boolean {
  return marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
}
