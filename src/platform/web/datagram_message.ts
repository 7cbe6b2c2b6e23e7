/*
 * A datagram in transit between a page and its gateway; numbers are big-endian:
 *    0  port of the relay
 *    2  the datagram
 * If both sides support packing, a datagram that ends with speech shrinks by a third or more:
 *    2  length of the datagram
 *    4  the whole datagram if packing doesn't shrink it; otherwise its header unchanged, followed by
 *       a Rice code for each sample: how much it differs from its prediction
 * Unpacking restores every datagram exactly.
 */

/** The maximum offset at which the samples in a voice packet start. */
const MAX_HEADER_BYTES = 41;
/** Residuals with at least this quotient are written in full instead of as a Rice code. */
const MAX_QUOTIENT = 16;

export function writeDatagram(port: number, datagram: Uint8Array, isPacked: boolean): Uint8Array {
  const body = isPacked ? pack(datagram) : datagram;
  const message = new Uint8Array(2 + body.length);
  message.set([port >> 8, port]);
  message.set(body, 2);
  return message;
}

/** Reads the datagram from a message. Returns null if the message is invalid. */
export function readDatagram(
  message: Uint8Array,
  isPacked: boolean,
): { readonly port: number; readonly datagram: Uint8Array } | null {
  if (message.length < 2) return null;
  const body = message.subarray(2);
  const datagram = isPacked ? unpack(body) : body;
  return datagram && { port: uint16At(message, 0), datagram };
}

function pack(datagram: Uint8Array): Uint8Array {
  const { length } = datagram;
  const headerLength = headerLengthOf(length);
  const samples = viewOf(datagram);
  const packed = new Uint8Array(2 + length + 4);
  const packedView = viewOf(packed);
  packedView.setUint16(0, length);
  packed.set(datagram.subarray(0, headerLength), 2);
  let bit = 8 * (2 + headerLength);
  let scaledMean = 0;
  for (let offset = headerLength; offset < length && bit < 8 * (2 + length); offset += 2) {
    const difference =
      ((samples.getInt16(offset, true) - predictSample(samples, offset)) << 16) >> 16;
    // Zigzag encoding: small differences become small numbers, whether they are positive or negative.
    const residual = (difference << 1) ^ (difference >> 31);
    const lowBits = lowBitCount(scaledMean);
    const quotient = residual >> lowBits;
    // The code consists of as many zeros as the quotient, a one, and the low bits.
    const isShort = quotient < MAX_QUOTIENT;
    const size = isShort ? quotient + 1 + lowBits : 32;
    const code = isShort ? (1 << lowBits) | (residual & ((1 << lowBits) - 1)) : residual;
    const word = code << (32 - size);
    const byte = bit >> 3;
    packedView.setUint32(byte, packedView.getUint32(byte) | (word >>> (bit & 7)));
    packed[byte + 4] = word << (8 - (bit & 7));
    bit += size;
    scaledMean = updateScaledMean(scaledMean, residual);
  }
  const size = (bit + 7) >> 3;
  if (size < 2 + length) return packed.subarray(0, size);
  packed.set(datagram, 2);
  return packed.subarray(0, 2 + length);
}

function unpack(packed: Uint8Array): Uint8Array | null {
  const length = uint16At(packed, 0);
  if (packed.length >= 2 + length) return packed.subarray(2);
  const headerLength = headerLengthOf(length);
  const end = 8 * packed.length;
  let bit = 8 * (2 + headerLength);
  // Each sample takes at least one bit. Checking this prevents a short message from expanding into a
  // long datagram.
  if (bit + (length - headerLength) / 2 > end) return null;
  const datagram = new Uint8Array(length);
  datagram.set(packed.subarray(2, 2 + headerLength));
  const samples = viewOf(datagram);
  let scaledMean = 0;
  for (let offset = headerLength; offset < length; offset += 2) {
    const lowBits = lowBitCount(scaledMean);
    const word = bitsAt(packed, bit);
    const quotient = Math.clz32(word);
    const isShort = quotient < MAX_QUOTIENT;
    const size = isShort ? quotient + 1 + lowBits : 32;
    const code = word >>> (32 - size);
    const residual = isShort ? (quotient << lowBits) | (code & ((1 << lowBits) - 1)) : code;
    const difference = (residual >> 1) ^ -(residual & 1);
    samples.setInt16(offset, predictSample(samples, offset) + difference, true);
    bit += size;
    scaledMean = updateScaledMean(scaledMean, residual);
  }
  return bit <= end ? datagram : null;
}

/** Returns the length of the unpacked header. Packed samples fill the rest of the datagram. */
function headerLengthOf(length: number): number {
  return MAX_HEADER_BYTES + ((length + 1) & 1);
}

/** Predicts a sample from the two samples before it. */
function predictSample(samples: DataView, offset: number): number {
  return (21 * samples.getInt16(offset - 2, true) - 6 * samples.getInt16(offset - 4, true)) >> 4;
}

/** Updates the moving average of the residuals, which is stored multiplied by eight. */
function updateScaledMean(scaledMean: number, residual: number): number {
  return scaledMean + residual - (scaledMean >> 3);
}

function lowBitCount(scaledMean: number): number {
  return 31 - Math.clz32((scaledMean >> 3) | 1);
}

function bitsAt(bytes: Uint8Array, bit: number): number {
  const offset = bit >> 3;
  const high = (uint16At(bytes, offset) << 16) | uint16At(bytes, offset + 2);
  return (high << (bit & 7)) | (bytes[offset + 4]! >> (8 - (bit & 7)));
}

function uint16At(bytes: Uint8Array, offset: number): number {
  return (bytes[offset]! << 8) | bytes[offset + 1]!;
}

function viewOf({ buffer, byteOffset, byteLength }: Uint8Array): DataView {
  return new DataView(buffer, byteOffset, byteLength);
}
