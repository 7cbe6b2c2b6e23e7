import { PIXEL_BYTES } from './pixels';

const FRAME = 0x2c;
const EXTENSION = 0x21;

export function gifBytes(file: DataView): number {
  let width = file.getUint16(6, true);
  let height = file.getUint16(8, true);
  let frames = 0;
  let at = 13 + paletteBytes(file.getUint8(10));
  while (at + 10 < file.byteLength) {
    const block = file.getUint8(at);
    if (block === FRAME) {
      // Browsers enlarge a picture that is smaller than what it shows.
      width = Math.max(width, file.getUint16(at + 1, true) + file.getUint16(at + 5, true));
      height = Math.max(height, file.getUint16(at + 3, true) + file.getUint16(at + 7, true));
      frames += 1;
      at += 11 + paletteBytes(file.getUint8(at + 9));
    } else if (block === EXTENSION) at += 2;
    else break;
    while (at < file.byteLength && file.getUint8(at) > 0) at += 1 + file.getUint8(at);
    at += 1;
  }
  return width * height * Math.max(frames, 1) * PIXEL_BYTES;
}

function paletteBytes(flags: number): number {
  return flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0;
}
