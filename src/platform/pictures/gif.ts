import { chunkType, memoryForFrames } from './pixels';

const FRAME = 0x2c;
const EXTENSION = 0x21;
const GRAPHIC_CONTROL = 0xf9;
const APPLICATION = 0xff;
/** The first four letters of the two application extensions that specify how often the animation repeats. */
const LOOPING_APPLICATIONS = [chunkType('NETS'), chunkType('ANIM')];

interface GifPart {
  /** Frames and animation parts affect what is displayed; metadata doesn't. */
  readonly kind: 'frame' | 'animation' | 'metadata';
  readonly start: number;
  readonly end: number;
}

/** Yields the parts of the file after the header and the global color table. */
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
      // If a frame exceeds the picture's declared size, browsers enlarge the picture.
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

/** Returns the kind of the part at this offset, or undefined at the end of the picture. */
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
 * Whether an animation part has an unusual length. Some browsers ignore the declared length, and would
 * find other frames after this part.
 */
function hasUnexpectedLength(file: DataView, offset: number): boolean {
  if (file.getUint8(offset + 1) === GRAPHIC_CONTROL) return file.getUint8(offset + 2) !== 4;
  return file.getUint8(offset + 14) !== 3 || file.getUint8(offset + 18) !== 0;
}
