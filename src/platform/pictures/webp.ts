import { framesBytes, MAX_FRAMES, partName } from './pixels';

const CANVAS = partName('VP8X');
const LOSSY = partName('VP8 ');
const LOSSLESS = partName('VP8L');
const FRAME = partName('ANMF');
/** A frame has up to three. Browsers go through all parts again whenever more of the file has come. */
const MAX_PARTS = 4 * MAX_FRAMES;

export function webpBytes(file: DataView): number {
  let pixels = 0;
  let frames = 0;
  let parts = 0;
  for (let at = 12; at + 8 < file.byteLength && parts <= MAX_PARTS; parts += 1) {
    const name = file.getUint32(at);
    const size = file.getUint32(at + 4, true);
    at += 8;
    pixels = Math.max(pixels, pixelsOf(file, name, at));
    if (name === FRAME) {
      frames += 1;
      // The picture of the frame follows as a part of its own.
      at += 16;
    } else at += size + (size % 2);
  }
  return pixels > 0 && parts <= MAX_PARTS ? framesBytes(pixels, frames) : Number.POSITIVE_INFINITY;
}

function pixelsOf(file: DataView, name: number, at: number): number {
  if (name === CANVAS) return (uint24(file, at + 4) + 1) * (uint24(file, at + 7) + 1);
  if (name === LOSSY) {
    return (file.getUint16(at + 6, true) & 0x3fff) * (file.getUint16(at + 8, true) & 0x3fff);
  }
  if (name !== LOSSLESS) return 0;
  const sides = file.getUint32(at + 1, true);
  return ((sides & 0x3fff) + 1) * (((sides >>> 14) & 0x3fff) + 1);
}

function uint24(file: DataView, at: number): number {
  return file.getUint16(at, true) + file.getUint8(at + 2) * 2 ** 16;
}
