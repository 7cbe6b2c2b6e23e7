import { codedPixels } from './av1';
import { PIXEL_BYTES, partName } from './pixels';

/** Boxes that hold others, and how far in these begin. */
const CONTAINERS = new Map([
  [partName('meta'), 4],
  [partName('iprp'), 0],
  [partName('ipco'), 0],
]);
const SHOWN_SIZE = partName('ispe');
const PLACES = partName('iloc');
const INNER_DATA = partName('idat');
const FILM = partName('moov');

/**
 * One box tells how large the picture is shown, and each coded part of it how large it is itself:
 * browsers draw it in both sizes. A moving one isn't measured, and so too large.
 */
export function avifBytes(file: DataView): number {
  let shown = 0;
  let innerData = 0;
  const places: number[] = [];
  for (const { name, at } of boxesOf(file)) {
    if (name === FILM) return Number.POSITIVE_INFINITY;
    if (name === SHOWN_SIZE) {
      shown = Math.max(shown, file.getUint32(at + 4) * file.getUint32(at + 8));
    } else if (name === PLACES) places.push(at);
    else if (name === INNER_DATA) innerData = at;
  }
  let coded = 0;
  let bytesLeft = file.byteLength;
  for (const { isInner, offset, length } of places.flatMap((at) => partsAt(file, at))) {
    const start = isInner ? innerData + offset : offset;
    const size = length || Math.max(0, file.byteLength - start);
    bytesLeft -= size;
    // Parts that overlap could take for ever to read.
    if (bytesLeft < 0) return Number.POSITIVE_INFINITY;
    coded += codedPixels(file, start, start + size);
  }
  return Math.max(shown, coded) * PIXEL_BYTES;
}

/** All boxes in their order, those within others too. */
function* boxesOf(file: DataView): Generator<{ name: number; at: number }> {
  for (let start = 0; start + 8 <= file.byteLength; ) {
    const name = file.getUint32(start + 4);
    let size = file.getUint32(start);
    let at = start + 8;
    if (size === 1) {
      size = Number(file.getBigUint64(at));
      at += 8;
    }
    yield { name, at };
    const inset = CONTAINERS.get(name);
    if (inset !== undefined) start = at + inset;
    else if (start + size >= at) start += size;
    else return;
  }
}

interface Part {
  /** Whether `offset` counts from the inner data, and not from the start of the file. */
  readonly isInner: boolean;
  readonly offset: number;
  /** 0 for all that follows. */
  readonly length: number;
}

function partsAt(file: DataView, start: number): Part[] {
  let at = start + 6;
  const read = (bytes: number) => {
    at += bytes;
    if (bytes === 8) return Number(file.getBigUint64(at - 8));
    if (bytes === 4) return file.getUint32(at - 4);
    return bytes === 2 ? file.getUint16(at - 2) : 0;
  };
  const version = file.getUint8(start);
  const sizes = file.getUint16(start + 4);
  const idBytes = version < 2 ? 2 : 4;
  return Array.from({ length: Math.min(read(idBytes), file.byteLength) }, () => {
    read(idBytes);
    const isInner = version > 0 && (read(2) & 15) === 1;
    read(2);
    const base = read((sizes >> 4) & 15);
    if (read(2) !== 1) throw new RangeError('A part in pieces');
    if (version > 0) read(sizes & 15);
    const offset = base + read(sizes >> 12);
    return { isInner, offset, length: read((sizes >> 8) & 15) };
  });
}
