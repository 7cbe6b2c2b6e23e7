/** Why a connection or an exchange could not be had. */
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

/** What a TCP connection reports, in order. Nothing follows `onEnd` or `onError`. */
export interface TcpListener {
  onData(bytes: Uint8Array): void;
  onEnd(): void;
  onError(failure: NetworkFailure): void;
}

export interface TcpSocket {
  write(bytes: Uint8Array): void;
  /** Ends the connection after what was written has gone out. */
  close(): Promise<void>;
  /** Drops the connection at once. */
  destroy(): void;
}

/** Exchanges datagrams with one host. Sound opens it beside the page, and not through `Network`. */
export interface UdpSocket {
  readonly localPort: number;
  send(bytes: Uint8Array, port: number): void;
  /** Who doesn't want all datagrams gets one a second: it tells that the other side is there. */
  setListening(isListening: boolean): void;
  /** While it isn't what matters, it leaves the line to all else: what the line doesn't take at once is dropped. */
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
  /** For the whole exchange. */
  readonly timeoutMs: number;
}

export interface HttpReply {
  readonly status: number;
  /** The Content-Type as sent, "" without one. */
  readonly contentType: string;
  readonly body: Uint8Array;
}

export interface Network {
  /** Rejects with a NetworkFailure. TCP no-delay is on. */
  connectTcp(
    host: string,
    port: number,
    timeoutMs: number,
    listener: TcpListener,
  ): Promise<TcpSocket>;
  /** Any reply resolves, whatever its status; rejects with a NetworkFailure when there was none. */
  http(request: HttpRequest): Promise<HttpReply>;
  /** Where an `img` element finds the picture of an absolute address. */
  pictureSource(url: string): string;
  /** Where a `video` element finds the video of an absolute address. */
  videoSource(url: string): string;
  /** The addresses of the service's servers. */
  readonly servers: Servers;
}

export interface Servers {
  /** Origins such as "https://api.example", without a trailing slash. */
  readonly api: string;
  readonly web: string;
  readonly panel: string;
  /** The host of the realtime servers where the public configuration names none. */
  readonly realtimeHost: string;
}
