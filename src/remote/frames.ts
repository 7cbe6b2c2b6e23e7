import { readJson } from './json';

// A frame is the length of its payload in four bytes, the highest first, and the payload: the
// UTF-8 bytes of a JSON text.
const HEADER_BYTES = 4;
const [OPENING_BRACKET, COMMA, CLOSING_BRACKET] = new TextEncoder().encode('[,]');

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
  private missingBytes = 0;
  private buffer = new Uint8Array(8192).fill(OPENING_BRACKET!, 0, 1);
  private bufferLength = 1;
  /** Where the complete payloads lie in `joined`, each followed by a comma. */
  private payloadEnds: number[] = [];

  /** The values whose last bytes this chunk brings. */
  read(chunk: Uint8Array, limit: number): unknown[] {
    for (let offset = 0; offset < chunk.length && this.invalidLength === null; ) {
      if (this.missingBytes === 0) {
        this.readHeader(chunk[offset]!, limit);
        offset += 1;
      } else {
        const part = chunk.subarray(offset, offset + this.missingBytes);
        this.appendPayload(part);
        offset += part.length;
      }
    }
    return this.payloadEnds.length > 0 ? this.takeValues() : [];
  }

  private readHeader(byte: number, limit: number): void {
    this.length = this.length * 256 + byte;
    this.headerBytes += 1;
    if (this.headerBytes === HEADER_BYTES) {
      if (this.length < 1 || this.length > limit) {
        this.invalidLength = this.length;
      }
      this.missingBytes = this.length;
      this.headerBytes = 0;
      this.length = 0;
    }
  }

  private appendPayload(part: Uint8Array): void {
    const end = this.bufferLength + part.length;
    if (end >= this.buffer.length) {
      const larger = new Uint8Array(2 * end);
      larger.set(this.buffer.subarray(0, this.bufferLength));
      this.buffer = larger;
    }
    this.buffer.set(part, this.bufferLength);
    this.bufferLength = end;
    this.missingBytes -= part.length;
    if (this.missingBytes === 0) {
      this.payloadEnds.push(end);
      this.buffer[end] = COMMA!;
      this.bufferLength += 1;
    }
  }

  private takeValues(): unknown[] {
    const { payloadEnds } = this;
    const end = payloadEnds.at(-1)!;
    this.buffer[end] = CLOSING_BRACKET!;
    const values = this.parse(0, end + 1);
    // A payload that is broken can spoil its neighbours, or become one with them.
    const result =
      Array.isArray(values) && values.length === payloadEnds.length
        ? values
        : payloadEnds.flatMap((end, i) => {
            const value = this.parse(i === 0 ? 1 : payloadEnds[i - 1]! + 1, end);
            this.droppedFrames += value === undefined ? 1 : 0;
            return value === undefined ? [] : [value];
          });
    // The beginning of the next payload moves to the front.
    this.buffer.copyWithin(1, end + 1, this.bufferLength);
    this.bufferLength -= end;
    this.payloadEnds = [];
    return result;
  }

  /** undefined for what is no JSON in UTF-8. */
  private parse(start: number, end: number): unknown {
    try {
      return readJson(decoder.decode(this.buffer.subarray(start, end)));
    } catch {
      return undefined;
    }
  }
}
