import { chunkType, memoryForFrames } from './pixels';

const FRAME = 0x2c;
const EXTENSION = 0x21;
const GRAPHIC_CONTROL = 0xf9;
const APPLICATION = 0xff;
/** The first letters of the two applications whose extensions say how often the animation repeats. */
const LOOPING_APPLICATIONS = [chunkType('NETS'), chunkType('ANIM')];

interface GifPart {
  /** Metadata is never drawn. */
  readonly kind: 'frame' | 'animation' | 'metadata';
  readonly start: number;
  readonly end: number;
}

/** The parts that follow the size and the color table of the whole picture. */
export function* gifParts(file: DataView): Generator<GifPart> {
  let offset = 13 + paletteBytes(file.getUint8(10));
  while (offset < file.byteLength) {
    const start = offset;
    const kind = kindOf(file, offset);
    if (!kind) return;
    offset += kind === 'frame' ? 11 + paletteBytes(file.getUint8(offset + 9)) : 2;
    while (offset < file.byteLength && file.getUint8(offset) > 0)
      offset += 1 + file.getUint8(offset);
    offset += 1;
    yield { kind, start, end: offset };
  }
}

export function decodedGifSize(file: DataView): number {
  let width = file.getUint16(6, true);
  let height = file.getUint16(8, true);
  let frames = 0;
  for (const { kind, start: offset } of gifParts(file)) {
    if (kind === 'frame') {
      // Browsers enlarge the picture if a frame exceeds it.
      width = Math.max(width, file.getUint16(offset + 1, true) + file.getUint16(offset + 5, true));
      height = Math.max(
        height,
        file.getUint16(offset + 3, true) + file.getUint16(offset + 7, true),
      );
      frames += 1;
    } else if (kind === 'animation' && hasUnexpectedLength(file, offset))
      return Number.POSITIVE_INFINITY;
  }
  return memoryForFrames(width * height, frames);
}

/** Undefined at the end of the picture. */
function kindOf(file: DataView, offset: number): GifPart['kind'] | undefined {
  const block = file.getUint8(offset);
  if (block === FRAME) return 'frame';
  if (block !== EXTENSION) return undefined;
  const extension = file.getUint8(offset + 1);
  if (extension === GRAPHIC_CONTROL) return 'animation';
  const isLooping =
    extension === APPLICATION && LOOPING_APPLICATIONS.includes(file.getUint32(offset + 3));
  return isLooping ? 'animation' : 'metadata';
}

function paletteBytes(flags: number): number {
  return flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0;
}

/**
 * Some browsers assume the usual length of these parts, whatever the file says, and find other frames
 * behind them.
 */
function hasUnexpectedLength(file: DataView, offset: number): boolean {
  if (file.getUint8(offset + 1) === GRAPHIC_CONTROL) return file.getUint8(offset + 2) !== 4;
  return file.getUint8(offset + 14) !== 3 || file.getUint8(offset + 18) !== 0;
}
