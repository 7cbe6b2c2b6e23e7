import type { Socket } from 'node:net';
import { plainAddress } from '../../src/text/ip_subnet';
import { isJsonObject, objectOf } from '../../src/text/lenient_json';
import { isGateway, readProxyLine } from './client_address';

/** The maximum frame size announced to clients: enough for a list of several thousand members. */
export const MAX_FRAME_BYTES = 1_048_576;
const MAX_REQUEST_BYTES = 262_144;
/** A client with this much unsent data is disconnected, so that it reconnects and loads the current state. */
const MAX_UNSENT_BYTES = 4 * 1_048_576;

/** Several times as many as a busy client sends. More would delay the requests of other clients. */
const MAX_REQUESTS_PER_SECOND = 1000;

export const HEARTBEAT_MS = 25_000;
const SILENCE_TIMEOUT_MS = 3.5 * HEARTBEAT_MS;

export interface Request {
  op: string;
  rid: string | null;
  data: Record<string, unknown>;
}

const asText = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : null;

/** Null if the payload is not a message object. */
function readRequest(payload: Buffer): Request | null {
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(payload);
    const envelope: unknown = JSON.parse(text);
    if (!isJsonObject(envelope)) return null;
    return {
      op: asText(envelope.op) ?? '',
      rid: asText(envelope.rid),
      data: objectOf(envelope.data),
    };
  } catch {
    return null;
  }
}

/** The TCP connection of one client. Limits the client's requests, and the data that waits to be sent to it. */
export class Connection {
  private clientAddress: string;
  private awaitsProxyLine: boolean;
  private received: Buffer = Buffer.alloc(0);
  private lastReceivedAt = Date.now();
  private requests = 0;

  constructor(
    private readonly socket: Socket,
    private readonly onRequest: (request: Request | null) => void,
    onEnd: () => void,
  ) {
    this.clientAddress = plainAddress(socket.remoteAddress ?? '');
    this.awaitsProxyLine = isGateway(this.clientAddress);
    socket.setNoDelay(true);
    socket.on('data', (chunk) => this.read(chunk));
    socket.on('error', () => socket.destroy());
    socket.on('close', onEnd);
  }

  /** The client's address, even if the gateway connects on its behalf. */
  get address(): string {
    return this.clientAddress;
  }

  send(frame: Buffer): void {
    if (!this.socket.writable) return;
    if (this.socket.writableLength > MAX_UNSENT_BYTES) this.close();
    else this.socket.write(frame);
  }

  /** Closes the connection, after sending `finalFrame` if there is one. */
  close(finalFrame?: Buffer): void {
    if (finalFrame) this.socket.end(finalFrame);
    else this.socket.destroy();
  }

  /** Called once a second. */
  tick(now: number): void {
    this.requests = 0;
    if (now - this.lastReceivedAt > SILENCE_TIMEOUT_MS) this.close();
  }

  private read(chunk: Buffer): void {
    if (!this.socket.writable) return;
    this.lastReceivedAt = Date.now();
    this.received = this.received.length ? Buffer.concat([this.received, chunk]) : chunk;
    if (this.awaitsProxyLine && !this.consumeProxyLine()) return;
    while (this.received.length >= 4 && this.socket.writable) {
      const length = this.received.readUInt32BE();
      if (length < 1 || length > MAX_REQUEST_BYTES || this.requests >= MAX_REQUESTS_PER_SECOND) {
        this.close();
        return;
      }
      if (this.received.length < length + 4) return;
      const payload = this.received.subarray(4, length + 4);
      this.received = this.received.subarray(length + 4);
      this.requests += 1;
      this.onRequest(readRequest(payload));
    }
  }

  /** Returns false while the line is incomplete. */
  private consumeProxyLine(): boolean {
    const line = readProxyLine(this.received);
    if (!line) return false;
    this.awaitsProxyLine = false;
    this.received = this.received.subarray(line.length);
    if (line.address) this.clientAddress = line.address;
    return true;
  }
}
