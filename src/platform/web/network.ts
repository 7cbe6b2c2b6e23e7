import type { Clock } from '../clock';
import type { HttpReply, HttpRequest, Network, Servers, TcpListener, TcpSocket } from '../network';
import { requestThroughGateway } from './http';
import { openTcp } from './tcp';

/** A page has no sockets of its own: the gateway that it came from opens them. */
export class WebNetwork implements Network {
  constructor(
    private readonly clock: Clock,
    readonly servers: Servers,
  ) {}

  connectTcp(
    host: string,
    port: number,
    timeoutMs: number,
    listener: TcpListener,
  ): Promise<TcpSocket> {
    const path = `/tunnel/tcp?${new URLSearchParams({ host, port: String(port) })}`;
    return openTcp(this.clock, path, timeoutMs, listener);
  }

  http(request: HttpRequest): Promise<HttpReply> {
    return requestThroughGateway(this.clock, request);
  }

  pictureSource(url: string): string {
    return `/picture?url=${encodeURIComponent(url)}`;
  }

  videoSource(url: string): string {
    return `/video?url=${encodeURIComponent(url)}`;
  }
}
