/** Why a connection or a request failed. */
export type NetworkFailureKind =
  'refused' | 'unreachable' | 'dns' | 'timeout' | 'reset' | 'tls' | 'denied' | 'limit' | 'other';

export class NetworkFailure extends Error {
  constructor(
    readonly kind: NetworkFailureKind,
    message: string,
  ) {
    super(message);
    this.name = 'NetworkFailure';
  }
}

/** Receives the events of a TCP connection, in order. No events follow `onEnd` or `onError`. */
export interface TcpListener {
  onData(bytes: Uint8Array): void;
  onEnd(): void;
  onError(failure: NetworkFailure): void;
}

export interface TcpSocket {
  write(bytes: Uint8Array): void;
  /** Closes the connection after sending all data that was written. */
  close(): Promise<void>;
  /** Like `close`, for callers that don't wait for the result. */
  destroy(): void;
}

/** Exchanges datagrams with one host. The voice worker opens this socket directly, not through `Network`. */
export interface UdpSocket {
  readonly localPort: number;
  send(bytes: Uint8Array, port: number): void;
  /**
   * Stops or resumes receiving. While stopped, only one datagram per second arrives, as a sign that the
   * other side is still there.
   */
  setListening(isListening: boolean): void;
  /**
   * Makes the socket yield the bandwidth to all other traffic, in both directions. While it yields,
   * datagrams are dropped as soon as the connection falls behind.
   */
  setYielding(isYielding: boolean): void;
  onDatagram: ((bytes: Uint8Array, port: number) => void) | null;
  onClosed: (() => void) | null;
  close(): void;
}

export interface HttpRequest {
  readonly method: 'GET' | 'POST' | 'PATCH' | 'DELETE';
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array;
  /** The timeout for the whole request, including the reply. */
  readonly timeoutMs: number;
}

export interface HttpReply {
  readonly status: number;
  /** The Content-Type header; "" if it is missing. */
  readonly contentType: string;
  readonly body: Uint8Array;
}

export interface Network {
  /** Opens a connection with TCP_NODELAY. Rejects with a `NetworkFailure`. */
  connectTcp(
    host: string,
    port: number,
    timeoutMs: number,
    listener: TcpListener,
  ): Promise<TcpSocket>;
  /** Resolves with any reply, whatever its status. Rejects with a `NetworkFailure` if no reply arrives. */
  http(request: HttpRequest): Promise<HttpReply>;
  /** The `src` from which an `img` element can load the picture at this URL. */
  pictureSource(url: string): string;
  /** The `src` from which a `video` element can load the video at this URL. */
  videoSource(url: string): string;
  /** The addresses of the service's servers. */
  readonly servers: Servers;
}

export interface Servers {
  /** Origins such as "https://api.example", without a trailing slash. */
  readonly api: string;
  readonly web: string;
  readonly panel: string;
  /** The host of the realtime servers, used unless the public configuration names another. */
  readonly realtimeHost: string;
}
