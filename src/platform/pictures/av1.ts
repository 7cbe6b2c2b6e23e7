/**
 * Steps through the units of AV1 data and reads the frame size from each sequence header among
 * them. `codedPixels` skips from unit to unit by their lengths, and `largestFrame` reads a header
 * bit by bit, because its fields don't align with bytes.
 */
const SEQUENCE_HEADER = 1;

/** The largest size that a coded part of a picture tells of itself, 0 when it is something else. */
export function codedPixels(file: DataView, start: number, end: number): number {
  let pixels = 0;
  for (let at = start; at < end; ) {
    const header = file.getUint8(at);
    const hasExtension = header & 4;
    const hasSize = header & 2;
    at += hasExtension ? 2 : 1;
    let size = hasSize ? 0 : end - at;
    if (hasSize) {
      let byte = 0x80;
      for (let shift = 0; byte & 0x80; shift += 7) {
        byte = file.getUint8(at);
        // The length comes in groups of seven bits, lowest first, and a set top bit announces
        // another byte: 0x85, 0x01 gives 5 + 128 = 133.
        size += (byte & 0x7f) * 2 ** shift;
        at += 1;
      }
    }
    if (((header >> 3) & 15) === SEQUENCE_HEADER) pixels = Math.max(pixels, largestFrame(file, at));
    at += size;
  }
  return pixels;
}

function largestFrame(file: DataView, start: number): number {
  let bit = start * 8;
  const read = (bits: number) => {
    let value = 0;
    for (const end = bit + bits; bit < end; bit += 1) {
      value = value * 2 + ((file.getUint8(bit >> 3) >> (7 - (bit & 7))) & 1);
    }
    return value;
  };
  read(4);
  const isShort = read(1);
  if (isShort) read(5);
  else {
    // Pictures have no clock.
    if (read(1)) return Number.POSITIVE_INFINITY;
    const hasDelays = read(1);
    for (let points = read(5) + 1; points > 0; points -= 1) {
      read(12);
      if (read(5) > 7) read(1);
      if (hasDelays && read(1)) read(4);
    }
  }
  const widthBits = read(4) + 1;
  const heightBits = read(4) + 1;
  // Both sides are stored minus one, so a stored 99 means 100 pixels.
  return (read(widthBits) + 1) * (read(heightBits) + 1);
}
