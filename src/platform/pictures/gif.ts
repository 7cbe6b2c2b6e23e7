import { framesBytes, partName } from './pixels';

const FRAME = 0x2c;
const EXTENSION = 0x21;
const TIMING = 0xf9;
const APPLICATION = 0xff;
/** How two applications begin their part that says how often the picture moves. */
const REPEATERS = [partName('NETS'), partName('ANIM')];

interface GifPart {
  /** Notes are never drawn. */
  readonly kind: 'frame' | 'movement' | 'note';
  readonly start: number;
  readonly end: number;
}

/** What follows the size and the colours of the whole picture. */
export function* gifParts(file: DataView): Generator<GifPart> {
  let at = 13 + paletteBytes(file.getUint8(10));
  while (at < file.byteLength) {
    const start = at;
    const kind = kindOf(file, at);
    if (!kind) return;
    at += kind === 'frame' ? 11 + paletteBytes(file.getUint8(at + 9)) : 2;
    while (at < file.byteLength && file.getUint8(at) > 0) at += 1 + file.getUint8(at);
    at += 1;
    yield { kind, start, end: at };
  }
}

export function gifBytes(file: DataView): number {
  let width = file.getUint16(6, true);
  let height = file.getUint16(8, true);
  let frames = 0;
  for (const { kind, start: at } of gifParts(file)) {
    if (kind === 'frame') {
      // Browsers enlarge a picture that is smaller than what it shows.
      width = Math.max(width, file.getUint16(at + 1, true) + file.getUint16(at + 5, true));
      height = Math.max(height, file.getUint16(at + 3, true) + file.getUint16(at + 7, true));
      frames += 1;
    } else if (kind === 'movement' && hasManyEnds(file, at)) return Number.POSITIVE_INFINITY;
  }
  return framesBytes(width * height, frames);
}

/** Undefined where the picture ends. */
function kindOf(file: DataView, at: number): GifPart['kind'] | undefined {
  const block = file.getUint8(at);
  if (block === FRAME) return 'frame';
  if (block !== EXTENSION) return undefined;
  const extension = file.getUint8(at + 1);
  if (extension === TIMING) return 'movement';
  const isRepeater = extension === APPLICATION && REPEATERS.includes(file.getUint32(at + 3));
  return isRepeater ? 'movement' : 'note';
}

function paletteBytes(flags: number): number {
  return flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0;
}

/** Some browsers take such parts for as long as they should be, and find other frames behind them. */
function hasManyEnds(file: DataView, at: number): boolean {
  if (file.getUint8(at + 1) === TIMING) return file.getUint8(at + 2) !== 4;
  return file.getUint8(at + 14) !== 3 || file.getUint8(at + 18) !== 0;
}
