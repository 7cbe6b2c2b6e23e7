/*
 * A datagram on its way between a page and its gateway, its numbers big-endian:
 *    0  port of the relay
 *    2  the datagram
 * Where both know how, one that ends with speech shrinks by a third and more:
 *    2  length of the datagram
 *    4  the datagram, where it doesn't shrink; else its start as it is, then what is new in each sample
 * Whatever a datagram holds comes out as it was.
 */

/** In a voice packet the sound begins before this. */
const START_BYTES = 41;
/** What is so many times more than usual is written in full. */
const MOST_TIMES = 16;

export function writeDatagram(port: number, datagram: Uint8Array, packs: boolean): Uint8Array {
  const body = packs ? pack(datagram) : datagram;
  const message = new Uint8Array(2 + body.length);
  message.set([port >> 8, port]);
  message.set(body, 2);
  return message;
}

/** Null for what cannot have been written so. */
export function readDatagram(
  message: Uint8Array,
  packs: boolean,
): { readonly port: number; readonly datagram: Uint8Array } | null {
  if (message.length < 2) return null;
  const body = message.subarray(2);
  const datagram = packs ? unpack(body) : body;
  return datagram && { port: numberAt(message, 0), datagram };
}

function pack(datagram: Uint8Array): Uint8Array {
  const { length } = datagram;
  const start = startOf(length);
  const samples = viewOf(datagram);
  const packed = new Uint8Array(2 + length + 4);
  const words = viewOf(packed);
  words.setUint16(0, length);
  packed.set(datagram.subarray(0, start), 2);
  let bit = 8 * (2 + start);
  let usual = 0;
  for (let at = start; at < length && bit < 8 * (2 + length); at += 2) {
    const difference = ((samples.getInt16(at, true) - foretell(samples, at)) << 16) >> 16;
    // Little becomes a small number, be it more or less.
    const news = (difference << 1) ^ (difference >> 31);
    const lowBits = lowBitsOf(usual);
    const times = news >> lowBits;
    // As many zeros, a one, and the low bits.
    const isShort = times < MOST_TIMES;
    const size = isShort ? times + 1 + lowBits : 32;
    const code = isShort ? (1 << lowBits) | (news & ((1 << lowBits) - 1)) : news;
    const word = code << (32 - size);
    const byte = bit >> 3;
    words.setUint32(byte, words.getUint32(byte) | (word >>> (bit & 7)));
    packed[byte + 4] = word << (8 - (bit & 7));
    bit += size;
    usual = usualAfter(usual, news);
  }
  const size = (bit + 7) >> 3;
  if (size < 2 + length) return packed.subarray(0, size);
  packed.set(datagram, 2);
  return packed.subarray(0, 2 + length);
}

function unpack(packed: Uint8Array): Uint8Array | null {
  const length = numberAt(packed, 0);
  if (packed.length >= 2 + length) return packed.subarray(2);
  const start = startOf(length);
  const end = 8 * packed.length;
  let bit = 8 * (2 + start);
  // Each sample takes a bit at least, so that little never becomes much.
  if (bit + (length - start) / 2 > end) return null;
  const datagram = new Uint8Array(length);
  datagram.set(packed.subarray(2, 2 + start));
  const samples = viewOf(datagram);
  let usual = 0;
  for (let at = start; at < length; at += 2) {
    const lowBits = lowBitsOf(usual);
    const word = wordAt(packed, bit);
    const times = Math.clz32(word);
    const isShort = times < MOST_TIMES;
    const size = isShort ? times + 1 + lowBits : 32;
    const code = word >>> (32 - size);
    const news = isShort ? (times << lowBits) | (code & ((1 << lowBits) - 1)) : code;
    const difference = (news >> 1) ^ -(news & 1);
    samples.setInt16(at, foretell(samples, at) + difference, true);
    bit += size;
    usual = usualAfter(usual, news);
  }
  return bit <= end ? datagram : null;
}

/** Where the samples begin that are packed: they fill the rest. */
function startOf(length: number): number {
  return START_BYTES + ((length + 1) & 1);
}

/** What a sample is likely to be after the two before it. */
function foretell(samples: DataView, at: number): number {
  return (21 * samples.getInt16(at - 2, true) - 6 * samples.getInt16(at - 4, true)) >> 4;
}

/** Eight times what the last samples brought in the mean. */
function usualAfter(usual: number, news: number): number {
  return usual + news - (usual >> 3);
}

function lowBitsOf(usual: number): number {
  return 31 - Math.clz32((usual >> 3) | 1);
}

function wordAt(bytes: Uint8Array, bit: number): number {
  const at = bit >> 3;
  const high = (numberAt(bytes, at) << 16) | numberAt(bytes, at + 2);
  return (high << (bit & 7)) | (bytes[at + 4]! >> (8 - (bit & 7)));
}

function numberAt(bytes: Uint8Array, at: number): number {
  return (bytes[at]! << 8) | bytes[at + 1]!;
}

function viewOf({ buffer, byteOffset, byteLength }: Uint8Array): DataView {
  return new DataView(buffer, byteOffset, byteLength);
}
