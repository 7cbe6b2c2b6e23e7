import { chunkType, MAX_FRAMES, memoryForFrames } from './pixels';

const CANVAS = chunkType('VP8X');
const LOSSY = chunkType('VP8 ');
const LOSSLESS = chunkType('VP8L');
const FRAME = chunkType('ANMF');
/**
 * The maximum number of chunks. A frame has up to three. Browsers go through all chunks again each time
 * more of the file arrives.
 */
const MAX_CHUNKS = 4 * MAX_FRAMES;

export function decodedWebpSize(file: DataView): number {
  let pixels = 0;
  let frames = 0;
  let chunks = 0;
  for (let offset = 12; offset + 8 < file.byteLength && chunks <= MAX_CHUNKS; chunks += 1) {
    const name = file.getUint32(offset);
    const size = file.getUint32(offset + 4, true);
    offset += 8;
    pixels = Math.max(pixels, pixelCount(file, name, offset));
    if (name === FRAME) {
      frames += 1;
      // Skip only the frame's header: its picture follows as a separate chunk.
      offset += 16;
    } else offset += size + (size % 2);
  }
  return pixels > 0 && chunks <= MAX_CHUNKS
    ? memoryForFrames(pixels, frames)
    : Number.POSITIVE_INFINITY;
}

function pixelCount(file: DataView, name: number, offset: number): number {
  if (name === CANVAS) return (uint24(file, offset + 4) + 1) * (uint24(file, offset + 7) + 1);
  if (name === LOSSY) {
    return (
      (file.getUint16(offset + 6, true) & 0x3fff) * (file.getUint16(offset + 8, true) & 0x3fff)
    );
  }
  if (name !== LOSSLESS) return 0;
  const packedSize = file.getUint32(offset + 1, true);
  return ((packedSize & 0x3fff) + 1) * (((packedSize >>> 14) & 0x3fff) + 1);
}

function uint24(file: DataView, offset: number): number {
  return file.getUint16(offset, true) + file.getUint8(offset + 2) * 2 ** 16;
}
