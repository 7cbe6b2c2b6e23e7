import { StateFailure } from './failures';

// A frame is the length of its payload in four bytes, the highest first, and the payload.
const HEADER_BYTES = 4;

const encoder = new TextEncoder();

export function encodeFrame(text: string): Uint8Array {
  const payload = encoder.encode(text);
  const frame = new Uint8Array(HEADER_BYTES + payload.length);
  new DataView(frame.buffer).setUint32(0, payload.length);
  frame.set(payload, HEADER_BYTES);
  return frame;
}

/** Cuts a stream of bytes, however it arrives, into the payloads of its frames. */
export class FrameReader {
  // The beginning of a frame whose end is still to come. Other frames are read where they lie.
  private held = new Uint8Array(4096);
  private heldBytes = 0;

  /**
   * The payloads that this chunk completes. Each is valid only until the next one is asked for.
   * Throws at a length outside 1 to `limit`, after which the stream cannot be read any further.
   */
  *payloads(chunk: Uint8Array, limit: number): Generator<Uint8Array, void> {
    let at = 0;
    while (this.heldBytes > 0) {
      const wanted = this.heldBytes < HEADER_BYTES ? HEADER_BYTES : frameBytes(this.held, 0, limit);
      const piece = chunk.subarray(at, at + wanted - this.heldBytes);
      this.hold(piece);
      at += piece.length;
      if (this.heldBytes < wanted) {
        return;
      }
      if (wanted > HEADER_BYTES) {
        this.heldBytes = 0;
        yield this.held.subarray(HEADER_BYTES, wanted);
      }
    }
    while (chunk.length - at >= HEADER_BYTES) {
      const end = at + frameBytes(chunk, at, limit);
      if (end > chunk.length) {
        break;
      }
      yield chunk.subarray(at + HEADER_BYTES, end);
      at = end;
    }
    this.hold(chunk.subarray(at));
  }

  private hold(piece: Uint8Array): void {
    const bytes = this.heldBytes + piece.length;
    if (bytes > this.held.length) {
      const larger = new Uint8Array(Math.max(bytes, 2 * this.held.length));
      larger.set(this.held.subarray(0, this.heldBytes));
      this.held = larger;
    }
    this.held.set(piece, this.heldBytes);
    this.heldBytes = bytes;
  }
}

/** The size of the whole frame that begins at this place. */
function frameBytes(bytes: Uint8Array, at: number, limit: number): number {
  const length =
    bytes[at]! * 0x1000000 + ((bytes[at + 1]! << 16) | (bytes[at + 2]! << 8) | bytes[at + 3]!);
  if (length < 1 || length > limit) {
    throw new StateFailure(`Invalid V2 frame length: ${length}`);
  }
  return HEADER_BYTES + length;
}
