import type { Clock } from '../clock';
import {
  type HttpReply,
  type HttpRequest,
  type Network,
  NetworkFailure,
  type NetworkFailureKind,
  type Servers,
  type TcpListener,
  type TcpSocket,
  type UdpSocket,
} from '../network';
import { settle } from './settle';

/** The server's side of a TCP connection, controlled by the test. */
export class FakeConnection {
  /** What the client has written; one entry per write. */
  readonly received: Uint8Array[] = [];
  /** Called with everything that the client writes from now on. */
  onData: ((bytes: Uint8Array) => void) | null = null;
  /** True once either side has ended the connection. */
  closed = false;
  // Data must not arrive before the client has its socket.
  private arrivals: Promise<void> = settle();

  constructor(
    readonly host: string,
    readonly port: number,
    private readonly listener: TcpListener,
  ) {}

  send(bytes: Uint8Array): void {
    this.arrive(() => this.listener.onData(bytes));
  }

  end(): void {
    this.arrive(() => {
      this.closed = true;
      this.listener.onEnd();
    });
  }

  fail(kind: NetworkFailureKind = 'reset'): void {
    this.arrive(() => {
      this.closed = true;
      this.listener.onError(new NetworkFailure(kind, `Connection failed: ${kind}`));
    });
  }

  /** The client's side of the connection. */
  readonly socket: TcpSocket = {
    write: (bytes) => {
      if (this.closed) {
        return;
      }
      this.received.push(bytes);
      this.onData?.(bytes);
    },
    close: async () => {
      this.closed = true;
    },
    destroy: () => {
      this.closed = true;
    },
  };

  private arrive(event: () => void): void {
    this.arrivals = this.arrivals.then(() => {
      if (!this.closed) {
        event();
      }
    });
  }
}

/** The remote side of a UDP socket, controlled by the test. */
export class FakeUdpPeer {
  readonly received: { bytes: Uint8Array; port: number }[] = [];
  onDatagram: ((bytes: Uint8Array, port: number) => void) | null = null;
  closed = false;
  isClientListening = true;
  isYielding = false;
  readonly socket: UdpSocket;

  constructor(localPort = 40_000) {
    this.socket = {
      localPort,
      onDatagram: null,
      onClosed: null,
      send: (bytes, port) => {
        if (!this.closed) {
          this.received.push({ bytes, port });
          this.onDatagram?.(bytes, port);
        }
      },
      setListening: (isListening) => {
        this.isClientListening = isListening;
      },
      setYielding: (isYielding) => {
        this.isYielding = isYielding;
      },
      close: () => {
        this.closed = true;
      },
    };
  }

  /** Sends a datagram to the client from this port. */
  send(bytes: Uint8Array, port: number): void {
    if (!this.closed) {
      this.socket.onDatagram?.(bytes, port);
    }
  }

  /** Closes the socket as if the client had lost its connection. */
  drop(): void {
    if (!this.closed) {
      this.closed = true;
      this.socket.onClosed?.();
    }
  }
}

/** A network in which the test acts as the servers. They are unreachable until the test sets a handler. */
export class FakeNetwork implements Network {
  servers: Servers = {
    api: 'https://api.test',
    web: 'https://web.test',
    panel: 'https://panel.test',
    realtimeHost: 'realtime.test',
  };
  /** All connections in order, whether or not they were accepted. */
  readonly connections: FakeConnection[] = [];
  readonly requests: HttpRequest[] = [];

  /**
   * Accepts a connection. Throw a `NetworkFailure` to refuse it, or return a promise that never resolves
   * to let it time out.
   */
  onConnect: (connection: FakeConnection) => void | Promise<void> = unreachable;
  /**
   * Replies to an HTTP request. Throw a `NetworkFailure` to send no reply, or return a promise that
   * never resolves to let the request time out.
   */
  onHttp: (request: HttpRequest) => HttpReply | Promise<HttpReply> = unreachable;

  constructor(private readonly clock: Clock) {}

  async connectTcp(
    host: string,
    port: number,
    timeoutMs: number,
    listener: TcpListener,
  ): Promise<TcpSocket> {
    const connection = new FakeConnection(host, port, listener);
    this.connections.push(connection);
    try {
      await this.within(timeoutMs, async () => this.onConnect(connection));
    } catch (error) {
      connection.closed = true;
      throw error;
    }
    return connection.socket;
  }

  http(request: HttpRequest): Promise<HttpReply> {
    this.requests.push(request);
    return this.within(request.timeoutMs, async () => this.onHttp(request));
  }

  pictureSource(url: string): string {
    return url;
  }

  videoSource(url: string): string {
    return url;
  }

  private within<T>(timeoutMs: number, attempt: () => Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      const timer = this.clock.after(timeoutMs, () =>
        reject(new NetworkFailure('timeout', 'Timed out')),
      );
      attempt()
        .finally(() => timer.cancel())
        .then(resolve, reject);
    });
  }
}

function unreachable(): never {
  throw new NetworkFailure('unreachable', 'No server in this test');
}

/** Creates an HTTP reply. A string becomes the body unchanged, anything else is sent as JSON. */
export function reply(body: unknown, status = 200): HttpReply {
  const isText = typeof body === 'string';
  return {
    status,
    contentType: isText ? 'text/plain; charset=utf-8' : 'application/json',
    body: new TextEncoder().encode(isText ? body : JSON.stringify(body)),
  };
}
