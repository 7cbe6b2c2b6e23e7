import type { Clock } from '../clock';
import { NetworkFailure, type NetworkFailureKind } from '../network';
import type { SoundCommand, TunnelEvent } from './tunnel_protocol';

interface TunnelListener {
  onBytes(bytes: Uint8Array): void;
  onMarked?(sent: number): void;
  /**
   * Called when the other side has closed the tunnel (null) or the connection has failed. No other calls
   * follow.
   */
  onClosed(failure: NetworkFailure | null): void;
}

/** A socket that the gateway has opened for this page. */
export class Tunnel {
  private readonly closed: Promise<void>;

  private constructor(
    private readonly socket: WebSocket,
    /** The local port of a UDP socket; 0 for TCP. */
    readonly localPort: number,
    /** Whether datagrams are packed. */
    readonly packs: boolean,
  ) {
    this.closed = new Promise((resolve) => {
      socket.addEventListener('close', () => resolve());
    });
  }

  /** Opens a tunnel; `path` is a path on the gateway. Rejects with a `NetworkFailure`. */
  static open(
    clock: Clock,
    path: string,
    timeoutMs: number,
    listener: TunnelListener,
  ): Promise<Tunnel> {
    return new Promise((resolve, reject) => {
      const address = new URL(path, location.origin);
      address.protocol = address.protocol.replace('http', 'ws');
      const socket = new WebSocket(address);
      socket.binaryType = 'arraybuffer';
      let isGatewayReached = false;
      let isOpen = false;

      const finish = (failure: NetworkFailure | null) => {
        timer.cancel();
        closeSocket(socket);
        if (isOpen) listener.onClosed(failure);
        else
          reject(failure ?? new NetworkFailure('reset', 'The connection was closed immediately'));
      };
      const failure = (kind: NetworkFailureKind, message: string) =>
        isGatewayReached
          ? new NetworkFailure(kind, message)
          : new NetworkFailure('unreachable', 'The gateway cannot be reached');
      const timer = clock.after(timeoutMs, () =>
        finish(failure('timeout', 'The connection timed out')),
      );

      socket.onopen = () => {
        isGatewayReached = true;
      };
      socket.onmessage = ({ data }: MessageEvent<ArrayBuffer | string>) => {
        if (typeof data !== 'string') return listener.onBytes(new Uint8Array(data));
        const event: TunnelEvent = JSON.parse(data);
        if (event.type === 'error') return finish(new NetworkFailure(event.kind, event.message));
        if (event.type === 'end') return finish(null);
        if (event.type === 'marked') return listener.onMarked?.(event.sent);
        timer.cancel();
        isOpen = true;
        resolve(new Tunnel(socket, event.localPort ?? 0, event.packs ?? false));
      };
      socket.onclose = () => finish(failure('reset', 'The connection was lost'));
    });
  }

  /** The number of bytes that haven't left this page yet. */
  get waitingBytes(): number {
    return this.socket.bufferedAmount;
  }

  send(message: Uint8Array): void {
    this.socket.send(message as BufferSource);
  }

  /** Sends a command to the gateway itself. */
  sendCommand(...command: SoundCommand): void {
    this.socket.send(command.join(' '));
  }

  /** Sends all waiting data, then closes the tunnel. Resolves once the web socket is closed. */
  close(): Promise<void> {
    closeSocket(this.socket);
    return this.closed;
  }
}

function closeSocket(socket: WebSocket): void {
  socket.onmessage = null;
  socket.onclose = null;
  socket.close();
}
