import { parseServerJson } from './json';

// A frame consists of the payload's length in four bytes (big-endian) and the payload, which is JSON in
// UTF-8.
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
 * Reads JSON values from a stream of frames, wherever the chunks are split. Parsing many short strings
 * takes much longer than parsing one long string, so the payloads of a chunk are joined into one JSON
 * array.
 */
export class FrameReader {
  /** Set if a frame was empty or longer than the limit. The rest of the stream can't be read. */
  invalidLength: number | null = null;
  /** The number of payloads that were not valid JSON in UTF-8. Other frames are not affected. */
  droppedFrames = 0;

  private headerBytes = 0;
  private length = 0;
  /** How many bytes of the current payload have not arrived yet. */
  private missingBytes = 0;
  private buffer = new Uint8Array(8192).fill(OPENING_BRACKET!, 0, 1);
  private bufferLength = 1;
  /** Where the complete payloads end in `buffer`; a comma follows each of them. */
  private payloadEnds: number[] = [];

  /** Returns the values whose last bytes are in this chunk. */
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
    // An invalid payload can break the whole array, or merge with the next payload. In that case, each
    // payload is parsed separately.
    const result =
      Array.isArray(values) && values.length === payloadEnds.length
        ? values
        : payloadEnds.flatMap((end, i) => {
            const value = this.parse(i === 0 ? 1 : payloadEnds[i - 1]! + 1, end);
            this.droppedFrames += value === undefined ? 1 : 0;
            return value === undefined ? [] : [value];
          });
    // Move the beginning of the next payload to the front.
    this.buffer.copyWithin(1, end + 1, this.bufferLength);
    this.bufferLength -= end;
    this.payloadEnds = [];
    return result;
  }

  /** Returns undefined for anything but valid JSON in UTF-8. */
  private parse(start: number, end: number): unknown {
    try {
      return parseServerJson(decoder.decode(this.buffer.subarray(start, end)));
    } catch {
      return undefined;
    }
  }
}
