import { readJson } from './json';

// A frame is the length of its payload in four bytes, the highest first, and the payload: the
// UTF-8 bytes of a JSON text.
const HEADER_BYTES = 4;
const [OPENING, COMMA, CLOSING] = new TextEncoder().encode('[,]');

const encoder = new TextEncoder();
const decoder = new TextDecoder('utf-8', { fatal: true });

export function encodeFrame(text: string): Uint8Array {
  const payload = encoder.encode(text);
  const frame = new Uint8Array(HEADER_BYTES + payload.length);
  new DataView(frame.buffer).setUint32(0, payload.length);
  frame.set(payload, HEADER_BYTES);
  return frame;
}

/**
 * Reads the JSON values from a stream of frames, however it is cut. Many short texts cost much more
 * to decode and parse than a long one, so the payloads of a chunk are joined to one JSON array.
 */
export class FrameReader {
  /** Set once a length was outside the limit: the stream cannot be read any further. */
  invalidLength: number | null = null;
  /** Payloads that were not JSON in UTF-8. Each is lost alone. */
  droppedFrames = 0;

  private headerBytes = 0;
  private length = 0;
  /** Bytes of the current payload that are still to come. */
  private missing = 0;
  private joined = new Uint8Array(8192).fill(OPENING!, 0, 1);
  private joinedBytes = 1;
  /** Where the complete payloads lie in `joined`, each followed by a comma. */
  private ends: number[] = [];

  /** The values whose last bytes this chunk brings. */
  read(chunk: Uint8Array, limit: number): unknown[] {
    for (let at = 0; at < chunk.length && this.invalidLength === null; ) {
      if (this.missing === 0) {
        this.readHeader(chunk[at]!, limit);
        at += 1;
      } else {
        const piece = chunk.subarray(at, at + this.missing);
        this.join(piece);
        at += piece.length;
      }
    }
    return this.ends.length > 0 ? this.takeValues() : [];
  }

  private readHeader(byte: number, limit: number): void {
    this.length = this.length * 256 + byte;
    this.headerBytes += 1;
    if (this.headerBytes === HEADER_BYTES) {
      if (this.length < 1 || this.length > limit) {
        this.invalidLength = this.length;
      }
      this.missing = this.length;
      this.headerBytes = 0;
      this.length = 0;
    }
  }

  private join(piece: Uint8Array): void {
    const end = this.joinedBytes + piece.length;
    if (end >= this.joined.length) {
      const larger = new Uint8Array(2 * end);
      larger.set(this.joined.subarray(0, this.joinedBytes));
      this.joined = larger;
    }
    this.joined.set(piece, this.joinedBytes);
    this.joinedBytes = end;
    this.missing -= piece.length;
    if (this.missing === 0) {
      this.ends.push(end);
      this.joined[end] = COMMA!;
      this.joinedBytes += 1;
    }
  }

  private takeValues(): unknown[] {
    const { ends } = this;
    const end = ends.at(-1)!;
    this.joined[end] = CLOSING!;
    const values = this.parse(0, end + 1);
    // A payload that is broken can spoil its neighbours, or become one with them.
    const result =
      Array.isArray(values) && values.length === ends.length
        ? values
        : ends.flatMap((end, i) => {
            const value = this.parse(i === 0 ? 1 : ends[i - 1]! + 1, end);
            this.droppedFrames += value === undefined ? 1 : 0;
            return value === undefined ? [] : [value];
          });
    // The beginning of the next payload moves to the front.
    this.joined.copyWithin(1, end + 1, this.joinedBytes);
    this.joinedBytes -= end;
    this.ends = [];
    return result;
  }

  /** undefined for what is no JSON in UTF-8. */
  private parse(start: number, end: number): unknown {
    try {
      return readJson(decoder.decode(this.joined.subarray(start, end)));
    } catch {
      return undefined;
    }
  }
}
