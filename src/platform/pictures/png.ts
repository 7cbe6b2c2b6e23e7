/*
 * Counts the frames by stepping from chunk to chunk, and multiplies them by the size that the
 * header declares.
 */
import { chunkType, memoryForFrames } from './pixels';

const HEADER = chunkType('IHDR');
const FRAME = chunkType('fcTL');

export function decodedPngSize(file: DataView): number {
  if (file.getUint32(12) !== HEADER) return Number.POSITIVE_INFINITY;
  let frames = 0;
  // Besides its content, a chunk has 12 bytes: length, name and checksum.
  for (let offset = 8; offset + 8 <= file.byteLength; offset += 12 + file.getUint32(offset)) {
    if (file.getUint32(offset + 4) === FRAME) frames += 1;
  }
  return memoryForFrames(file.getUint32(16) * file.getUint32(20), frames);
}
