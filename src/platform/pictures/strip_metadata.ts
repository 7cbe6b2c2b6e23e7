import { gifParts } from './gif';
import type { PictureType } from './picture_type';
import { partName } from './pixels';

interface StrippedPicture {
  readonly file: Uint8Array<ArrayBuffer>;
  readonly isMoving: boolean;
}

/** The parts of a file that are drawn. Any other may tell where or when the picture was taken. */
interface DrawnParts {
  readonly parts: readonly Uint8Array[];
  readonly frames: number;
}

const PNG_FRAME = partName('fcTL');
const PNG_END = partName('IEND');
const PNG_PARTS = namesOf('IHDR PLTE IDAT IEND tRNS gAMA cHRM sRGB iCCP cICP acTL fcTL fdAT');
const WEBP_FRAME = partName('ANMF');
const WEBP_CANVAS = partName('VP8X');
const WEBP_PARTS = new Set([...namesOf('VP8X VP8L ICCP ANIM ANMF ALPH'), partName('VP8 ')]);
/** They announce notes. */
const WEBP_NOTES = 0b1100;

const READERS: Partial<Record<PictureType, (file: Uint8Array) => DrawnParts>> = {
  'image/png': pngParts,
  'image/gif': drawnGifParts,
  'image/webp': webpParts,
};

/**
 * The same picture in a file that tells nothing else. Undefined for kinds that move nowhere and hide nothing:
 * they lose what they tell when they are drawn anew.
 */
export function stripMetadata(file: Uint8Array, type: PictureType): StrippedPicture | undefined {
  const drawn = READERS[type]?.(file);
  return drawn && { file: joined(drawn.parts), isMoving: drawn.frames > 1 };
}

function pngParts(file: Uint8Array): DrawnParts {
  const view = viewOf(file);
  const parts = [file.subarray(0, 8)];
  let frames = 0;
  for (let at = 8, end = 0; at + 8 <= file.length; at = end) {
    end = at + 12 + view.getUint32(at);
    const name = view.getUint32(at + 4);
    if (PNG_PARTS.has(name)) parts.push(file.subarray(at, end));
    if (name === PNG_FRAME) frames += 1;
    if (name === PNG_END) break;
  }
  return { parts, frames };
}

function webpParts(file: Uint8Array): DrawnParts {
  const view = viewOf(file);
  const header = file.slice(0, 12);
  const parts = [header];
  let frames = 0;
  for (let at = 12, end = 0; at + 8 <= file.length; at = end) {
    const size = view.getUint32(at + 4, true);
    end = at + 8 + size + (size % 2);
    const name = view.getUint32(at);
    if (!WEBP_PARTS.has(name)) continue;
    const part = file.slice(at, end);
    if (name === WEBP_CANVAS) part[8]! &= ~WEBP_NOTES;
    if (name === WEBP_FRAME) frames += 1;
    parts.push(part);
  }
  viewOf(header).setUint32(4, lengthOf(parts) - 8, true);
  return { parts, frames };
}

function drawnGifParts(file: Uint8Array): DrawnParts {
  const parts = [...gifParts(viewOf(file))];
  const drawn = parts.filter(({ kind }) => kind !== 'note');
  return {
    parts: [
      file.subarray(0, parts[0]?.start),
      ...drawn.map(({ start, end }) => file.subarray(start, end)),
      Uint8Array.of(0x3b),
    ],
    frames: drawn.filter(({ kind }) => kind === 'frame').length,
  };
}

function namesOf(list: string): ReadonlySet<number> {
  return new Set(list.split(' ').map(partName));
}

function viewOf(file: Uint8Array): DataView {
  return new DataView(file.buffer, file.byteOffset, file.byteLength);
}

function lengthOf(parts: readonly Uint8Array[]): number {
  return parts.reduce((length, part) => length + part.length, 0);
}

function joined(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const file = new Uint8Array(lengthOf(parts));
  let at = 0;
  for (const part of parts) {
    file.set(part, at);
    at += part.length;
  }
  return file;
}
