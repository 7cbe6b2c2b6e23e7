import type { Clock } from '../clock';
import {
  type HttpReply,
  type HttpRequest,
  type Network,
  NetworkFailure,
  type Servers,
  type TcpListener,
  type TcpSocket,
} from '../network';
import { requestThroughGateway } from './http';
import { readPageSettings } from './page_settings';
import { openTcp } from './tcp';

/** A page has no sockets of its own: the gateway that it came from opens them. */
export class WebNetwork implements Network {
  private finding: Promise<void> | null = null;

  constructor(
    private readonly clock: Clock,
    public servers: Servers,
  ) {}

  connectTcp(
    host: string,
    port: number,
    timeoutMs: number,
    listener: TcpListener,
  ): Promise<TcpSocket> {
    const path = `/tunnel/tcp?${new URLSearchParams({ host, port: String(port) })}`;
    return this.heeding(openTcp(this.clock, path, timeoutMs, listener));
  }

  http(request: HttpRequest): Promise<HttpReply> {
    return this.heeding(requestThroughGateway(this.clock, request));
  }

  /** The service may have moved since the page came: the gateway knows where to, and the next try goes there. */
  private heeding<Reply>(answer: Promise<Reply>): Promise<Reply> {
    return answer.catch((failure) => {
      if (failure instanceof NetworkFailure && failure.kind === 'denied') this.findServers();
      throw failure;
    });
  }

  /** Nobody waits for it: the gateway may fall silent. */
  private findServers(): void {
    this.finding ??= this.askForServers()
      .catch(() => {})
      .finally(() => {
        this.finding = null;
      });
  }

  private async askForServers(): Promise<void> {
    const reply = await fetch('/', { cache: 'no-store' });
    const page = new DOMParser().parseFromString(await reply.text(), 'text/html');
    const { appBuild, ...servers } = readPageSettings(page);
    this.servers = servers;
  }

  pictureSource(url: string): string {
    return `/picture?url=${encodeURIComponent(url)}`;
  }

  videoSource(url: string): string {
    return `/video?url=${encodeURIComponent(url)}`;
  }
}
