import type { Clock } from '../clock';
import type { HttpReply, HttpRequest, Network, Servers, TcpListener, TcpSocket } from '../network';
import { requestThroughGateway } from './http';
import { Tunnel } from './tunnel';

/** The gateway takes no larger message. */
const MAX_MESSAGE_BYTES = 256 * 1024;

/** A page has no sockets of its own: the gateway that it came from opens them. */
export class WebNetwork implements Network {
  constructor(
    private readonly clock: Clock,
    readonly servers: Servers,
  ) {}

  async connectTcp(
    host: string,
    port: number,
    timeoutMs: number,
    listener: TcpListener,
  ): Promise<TcpSocket> {
    const path = `/tunnel/tcp?${new URLSearchParams({ host, port: String(port) })}`;
    const tunnel = await Tunnel.open(this.clock, path, timeoutMs, {
      onBytes: (bytes) => listener.onData(bytes),
      onOver: (failure) => (failure ? listener.onError(failure) : listener.onEnd()),
    });
    return {
      write(bytes) {
        for (let start = 0; start < bytes.length; start += MAX_MESSAGE_BYTES) {
          tunnel.send(bytes.subarray(start, start + MAX_MESSAGE_BYTES));
        }
      },
      close: () => tunnel.close(),
      destroy: () => void tunnel.close(),
    };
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

/** The addresses that the gateway has written into the page. */
export function readServers(): Servers {
  return JSON.parse(document.getElementById('servers')!.textContent!);
}
