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

/**
 * The network as seen by a web page. A page can't open sockets, so the gateway that serves the page
 * opens them.
 */
export class WebNetwork implements Network {
  private pendingRefresh: Promise<void> | null = null;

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
    return this.refreshIfDenied(openTcp(this.clock, path, timeoutMs, listener));
  }

  http(request: HttpRequest): Promise<HttpReply> {
    return this.refreshIfDenied(requestThroughGateway(this.clock, request));
  }

  /**
   * If the gateway denies a request, the service may have moved to new addresses since the page was
   * loaded. The gateway knows them, so they are fetched for the next attempt.
   */
  private refreshIfDenied<Reply>(reply: Promise<Reply>): Promise<Reply> {
    return reply.catch((failure) => {
      if (failure instanceof NetworkFailure && failure.kind === 'denied') this.refreshServers();
      throw failure;
    });
  }

  /** Fetches the service's current addresses in the background, because the gateway may not respond. */
  private refreshServers(): void {
    this.pendingRefresh ??= this.fetchServers()
      .catch(() => {})
      .finally(() => {
        this.pendingRefresh = null;
      });
  }

  private async fetchServers(): Promise<void> {
    const reply = await fetch('/', { cache: 'no-store' });
    const indexPage = new DOMParser().parseFromString(await reply.text(), 'text/html');
    const { appBuild, ...servers } = readPageSettings(indexPage);
    this.servers = servers;
  }

  pictureSource(url: string): string {
    return `/picture?url=${encodeURIComponent(url)}`;
  }

  videoSource(url: string): string {
    return `/video?url=${encodeURIComponent(url)}`;
  }
}
