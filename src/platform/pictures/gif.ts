import { framesBytes, partName } from './pixels';

const FRAME = 0x2c;
const EXTENSION = 0x21;
const TIMING = 0xf9;
const APPLICATION = 0xff;
/** How two applications begin their part that says how often the picture moves. */
const REPEATERS = [partName('NETS'), partName('ANIM')];

export function gifBytes(file: DataView): number {
  let width = file.getUint16(6, true);
  let height = file.getUint16(8, true);
  let frames = 0;
  let at = 13 + paletteBytes(file.getUint8(10));
  while (at < file.byteLength) {
    const block = file.getUint8(at);
    if (block === FRAME) {
      // Browsers enlarge a picture that is smaller than what it shows.
      width = Math.max(width, file.getUint16(at + 1, true) + file.getUint16(at + 5, true));
      height = Math.max(height, file.getUint16(at + 3, true) + file.getUint16(at + 7, true));
      frames += 1;
      at += 11 + paletteBytes(file.getUint8(at + 9));
    } else if (block === EXTENSION) {
      if (hasManyEnds(file, at + 1)) return Number.POSITIVE_INFINITY;
      at += 2;
    } else break;
    while (at < file.byteLength && file.getUint8(at) > 0) at += 1 + file.getUint8(at);
    at += 1;
  }
  return framesBytes(width * height, frames);
}

function paletteBytes(flags: number): number {
  return flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0;
}

/** Some browsers take such parts for as long as they should be, and find other frames behind them. */
function hasManyEnds(file: DataView, at: number): boolean {
  const kind = file.getUint8(at);
  if (kind === TIMING) return file.getUint8(at + 1) !== 4;
  if (kind !== APPLICATION || !REPEATERS.includes(file.getUint32(at + 2))) return false;
  return file.getUint8(at + 13) !== 3 || file.getUint8(at + 17) !== 0;
}
