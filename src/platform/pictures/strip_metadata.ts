/*
 * Takes a picture file apart and puts it together again from only the parts that affect its
 * display. `stripMetadata` picks the reader for the type, which returns the parts to keep in file
 * order and counts the frames, and then joins them. Parts are copied whole rather than encoded
 * again, so the pixels don't change. The lists name what stays, so a chunk of an unknown kind is
 * dropped.
 */
import { gifParts } from './gif';
import type { PictureType } from './picture_type';
import { chunkType } from './pixels';

interface StrippedPicture {
  readonly file: Uint8Array<ArrayBuffer>;
  readonly isAnimated: boolean;
}

/**
 * The parts of a file that are needed to display it. All other parts may reveal where or when the
 * picture was taken.
 */
interface VisibleParts {
  readonly parts: readonly Uint8Array[];
  readonly frames: number;
}

const PNG_FRAME = chunkType('fcTL');
const PNG_END = chunkType('IEND');
const VISIBLE_PNG_CHUNKS = chunkNames(
  'IHDR PLTE IDAT IEND tRNS gAMA cHRM sRGB iCCP cICP acTL fcTL fdAT',
);
const WEBP_FRAME = chunkType('ANMF');
const WEBP_CANVAS = chunkType('VP8X');
/**
 * 'VP8 ' is added separately, because its name ends with a space, at which `chunkNames` would
 * split.
 */
const VISIBLE_WEBP_CHUNKS = new Set([
  ...chunkNames('VP8X VP8L ICCP ANIM ANMF ALPH'),
  chunkType('VP8 '),
]);
/** The header flags that announce EXIF and XMP metadata. */
const WEBP_METADATA_FLAGS = 0b1100;

const READERS: Partial<Record<PictureType, (file: Uint8Array) => VisibleParts>> = {
  'image/png': visiblePngParts,
  'image/gif': visibleGifParts,
  'image/webp': visibleWebpParts,
};

/**
 * Returns the same picture without metadata. Supports only PNG, GIF and WebP. Returns undefined for other
 * types: their metadata is lost when they are redrawn.
 */
export function stripMetadata(file: Uint8Array, type: PictureType): StrippedPicture | undefined {
  const visible = READERS[type]?.(file);
  // A still PNG or WebP may have 0 frames here, because only animation frames are counted, whereas
  // a still GIF has 1.
  return visible && { file: concatenate(visible.parts), isAnimated: visible.frames > 1 };
}

function visiblePngParts(file: Uint8Array): VisibleParts {
  const view = viewOf(file);
  const parts = [file.subarray(0, 8)];
  let frames = 0;
  for (let offset = 8, end = 0; offset + 8 <= file.length; offset = end) {
    // A chunk's length covers only its content; name, length and checksum take 12 bytes more. The
    // checksum stays valid, because the chunk is kept unchanged.
    end = offset + 12 + view.getUint32(offset);
    const name = view.getUint32(offset + 4);
    if (VISIBLE_PNG_CHUNKS.has(name)) parts.push(file.subarray(offset, end));
    if (name === PNG_FRAME) frames += 1;
    // Anything after the end chunk is left out, such as data that another program has appended.
    if (name === PNG_END) break;
  }
  return { parts, frames };
}

function visibleWebpParts(file: Uint8Array): VisibleParts {
  const view = viewOf(file);
  const header = file.slice(0, 12);
  const parts = [header];
  let frames = 0;
  for (let offset = 12, end = 0; offset + 8 <= file.length; offset = end) {
    const size = view.getUint32(offset + 4, true);
    // Chunks are padded to an even length, which their size doesn't include: a size of 13 takes 8
    // + 13 + 1 = 22 bytes.
    end = offset + 8 + size + (size % 2);
    const name = view.getUint32(offset);
    if (!VISIBLE_WEBP_CHUNKS.has(name)) continue;
    const part = file.slice(offset, end);
    // The flags are the first byte after the name and size. If they stayed set, the header would
    // announce chunks that are no longer there.
    if (name === WEBP_CANVAS) part[8]! &= ~WEBP_METADATA_FLAGS;
    if (name === WEBP_FRAME) frames += 1;
    parts.push(part);
  }
  // This must come last, when all parts are known. The length leaves out the first eight bytes of
  // the file, which are 'RIFF' and the length itself.
  viewOf(header).setUint32(4, totalLength(parts) - 8, true);
  return { parts, frames };
}

function visibleGifParts(file: Uint8Array): VisibleParts {
  const parts = [...gifParts(viewOf(file))];
  const visible = parts.filter(({ kind }) => kind !== 'metadata');
  // The bytes before the first part are the header and the global palette. `gifParts` stops at the
  // end marker without yielding it, so 0x3b is added again, and whatever followed it is gone.
  return {
    parts: [
      file.subarray(0, parts[0]?.start),
      ...visible.map(({ start, end }) => file.subarray(start, end)),
      Uint8Array.of(0x3b),
    ],
    frames: visible.filter(({ kind }) => kind === 'frame').length,
  };
}

function chunkNames(list: string): ReadonlySet<number> {
  return new Set(list.split(' ').map(chunkType));
}

function viewOf(file: Uint8Array): DataView {
  // The array may be a section of a larger buffer, so the view needs its offset and length too.
  return new DataView(file.buffer, file.byteOffset, file.byteLength);
}

function totalLength(parts: readonly Uint8Array[]): number {
  return parts.reduce((length, part) => length + part.length, 0);
}

function concatenate(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const file = new Uint8Array(totalLength(parts));
  let offset = 0;
  for (const part of parts) {
    file.set(part, offset);
    offset += part.length;
  }
  return file;
}
