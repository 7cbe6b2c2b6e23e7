import type { Timer } from '../platform/clock';
import type { TcpSocket } from '../platform/network';
import { platform } from '../platform/platform';
import { isJsonObject, type JsonObject } from '../text/lenient_json';
import { Envelope } from './envelope';
import { isRefusal, OperationFailure, RequestTimeout } from './failures';
import { encodeFrame, FrameReader } from './frames';
import { MessageStream } from './message_stream';
import { nextTask } from './next_task';
import { serverConfig } from './server_config';

const CONNECT_TIMEOUT_MS = 8000;
const REQUEST_TIMEOUT_MS = 12_000;

interface PendingRequest {
  resolve(reply: Envelope): void;
  reject(failure: Error): void;
}

/** One TCP connection to the realtime server: requests, messages and the heartbeat. */
export class Connection {
  /** Set only while the connection is open. A closed connection is never opened again. */
  socket: TcpSocket | null = null;
  /**
   * Everything that the server sends. Replies are included, but only after the code that sent the
   * request has handled them.
   */
  readonly messages = new MessageStream();
  /** The id that the server has assigned to the session, which is sent with every frame. */
  sessionId: string | null = null;
  /** How many chunks of data have arrived from the server. */
  receivedCount = 0;

  private readonly frames = new FrameReader();
  private readonly pending = new Map<string, PendingRequest>();
  /**
   * Messages that have arrived, but haven't been passed on yet. An error stands for the loss of the
   * connection.
   */
  private undelivered: (Envelope | Error)[] = [];
  private isDelivering = false;
  private heartbeat: Timer | null = null;

  async connect(): Promise<void> {
    await serverConfig.ensureConfig();
    const { socketHost, socketPort } = serverConfig;
    this.socket = await platform.network.connectTcp(socketHost, socketPort, CONNECT_TIMEOUT_MS, {
      onData: (bytes) => this.receive(bytes),
      onEnd: () => this.drop(new OperationFailure('V2 socket closed')),
      onError: (failure) => this.drop(failure),
    });
  }

  /**
   * Resolves with the server's reply, even if that is an error. Rejects on a timeout or when the
   * connection closes.
   */
  request(op: string, data?: JsonObject, timeoutMs = REQUEST_TIMEOUT_MS): Promise<Envelope> {
    const rid = newRequestId();
    return new Promise<Envelope>((resolve, reject) => {
      const timer = platform.clock.after(timeoutMs, () => {
        this.pending.delete(rid);
        reject(new RequestTimeout(op));
      });
      this.pending.set(rid, {
        resolve: (reply) => {
          timer.cancel();
          resolve(reply);
        },
        reject: (failure) => {
          timer.cancel();
          reject(failure);
        },
      });
      const envelope = new Envelope(op, { rid, sid: this.sessionId, data });
      this.socket?.write(encodeFrame(envelope.toString()));
    });
  }

  /** Checks whether the server still responds, and drops the connection if it doesn't. */
  async probeConnection(timeoutMs: number): Promise<boolean> {
    if (!this.socket) return false;
    const { receivedCount } = this;
    try {
      const reply = await this.request('PING', undefined, timeoutMs);
      if (isRefusal(reply)) {
        throw new OperationFailure(`V2 PING returned ${reply.op}`);
      }
    } catch (error) {
      // During a flood of messages the reply comes late, though the server is alive.
      const isAlive = error instanceof RequestTimeout && this.receivedCount !== receivedCount;
      if (!isAlive) this.drop(new OperationFailure(`V2 health probe failed: ${error}`));
    }
    return this.socket !== null;
  }

  /** Closes the connection. Listeners receive no more messages. */
  async close(): Promise<void> {
    const socket = this.release();
    this.messages.end();
    this.failPending(new OperationFailure('V2 transport closed'));
    try {
      await socket?.close();
    } catch {
      // The socket counts as closed even if this fails.
    }
  }

  protected startHeartbeat(): void {
    this.heartbeat?.cancel();
    const periodMs = Math.max(serverConfig.heartbeatMs - 5000, 5000);
    const timeoutMs = Math.min(Math.max(Math.floor(periodMs / 2), 4000), 8000);
    this.heartbeat = platform.clock.every(periodMs, () => void this.probeConnection(timeoutMs));
  }

  private receive(bytes: Uint8Array): void {
    if (!this.socket) {
      return;
    }
    this.receivedCount += 1;
    const { frames } = this;
    const dropped = frames.droppedFrames;
    for (const json of frames.read(bytes, serverConfig.maxFrameBytes)) {
      if (isJsonObject(json)) {
        this.undelivered.push(Envelope.fromJson(json));
      }
    }
    if (frames.droppedFrames > dropped) {
      trace(`Unreadable frames dropped: ${frames.droppedFrames}`);
    }
    if (frames.invalidLength !== null) {
      this.drop(new OperationFailure(`Invalid V2 frame length: ${frames.invalidLength}`));
    }
    void this.deliverReceived();
  }

  /**
   * Drops the connection immediately. Listeners still get the messages that arrived before the
   * loss, then the loss.
   */
  drop(failure: Error): void {
    const socket = this.release();
    if (socket) {
      serverConfig.expire();
      socket.destroy();
      this.undelivered.push(failure);
      void this.deliverReceived();
    }
  }

  private release(): TcpSocket | null {
    const { socket } = this;
    this.socket = null;
    this.heartbeat?.cancel();
    this.heartbeat = null;
    return socket;
  }

  private async deliverReceived(): Promise<void> {
    if (this.isDelivering) {
      return;
    }
    this.isDelivering = true;
    while (this.undelivered.length > 0) {
      const events = this.undelivered;
      this.undelivered = [];
      for (const event of events) {
        if (event instanceof Error) {
          this.failPending(event);
          this.messages.publishDisconnect(event);
        } else {
          const listeners = this.messages.listeners;
          if (this.resolveRequest(event)) {
            await nextTask();
          }
          this.messages.publish(event, listeners);
        }
      }
    }
    this.isDelivering = false;
  }

  /** Settles the request that this message replies to; false if there is none. */
  private resolveRequest(envelope: Envelope): boolean {
    const request = envelope.rid === null ? undefined : this.pending.get(envelope.rid);
    if (!request) {
      return false;
    }
    this.pending.delete(envelope.rid!);
    request.resolve(envelope);
    return true;
  }

  private failPending(failure: Error): void {
    for (const request of this.pending.values()) {
      request.reject(failure);
    }
    this.pending.clear();
  }
}

/** The time in microseconds and a random number, so that no two requests share an id. */
function newRequestId(): string {
  const [random] = crypto.getRandomValues(new Uint32Array(1));
  const microseconds = Math.floor(platform.clock.now() * 1000);
  return `${microseconds}-${random!.toString(16).padStart(8, '0')}`;
}

export function trace(text: string): void {
  console.debug(`[Kestro V2] ${text}`);
}
