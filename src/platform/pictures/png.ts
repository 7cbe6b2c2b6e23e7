import { framesBytes, partName } from './pixels';

const HEADER = partName('IHDR');
const FRAME = partName('fcTL');

export function pngBytes(file: DataView): number {
  if (file.getUint32(12) !== HEADER) return Number.POSITIVE_INFINITY;
  let frames = 0;
  for (let at = 8; at + 8 <= file.byteLength; at += 12 + file.getUint32(at)) {
    if (file.getUint32(at + 4) === FRAME) frames += 1;
  }
  return framesBytes(file.getUint32(16) * file.getUint32(20), frames);
}
