import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import fastifyWebsocket from '@fastify/websocket';
import Fastify, { type FastifyInstance, type FastifyRequest } from 'fastify';
import type { WebSocket } from 'ws';
import { plainAddress } from '../src/text/ip_subnet';
import { requireInterfaceList } from './address_ranges';
import { readServers, type ServerSettings } from './addresses';
import { serveApp } from './app_files';
import { limitSockets } from './client_sockets';
import { Failure } from './failure';
import { serveHttpTunnel } from './http_tunnel';
import { Limits } from './limits';
import { endTunnel, endWhenSilent, logMissingUpgrade } from './page_socket';
import { PictureCache } from './picture_cache';
import { servePictures } from './pictures';
import { isOwnProxy } from './proxy_protocol';
import { requireSameOrigin } from './same_origin';
import { Targets } from './targets';
import { tunnelTcp } from './tcp_tunnel';
import { tunnelUdp } from './udp_tunnel';
import { serveVideos } from './videos';

export interface GatewayOptions extends ServerSettings {
  /** Address to listen on; loopback by default. */
  host?: string;
  /** Any free port by default. */
  port?: number;
  /** Origins at which a reverse proxy publishes this gateway, such as `https://chat.example.com`. */
  publicOrigins?: string[];
  /**
   * Whether connections to a realtime server on another machine use TLS: they carry names,
   * passwords and keys. True by default.
   */
  realtimeTls?: boolean;
  /** Whether to send each client's address to the realtime server, using the PROXY protocol. */
  proxyProtocol?: boolean;
  /** Folder of the built app. */
  appDirectory?: string;
  /** The build number that the app reports to the service. */
  appBuild?: number;
  /** The maximum number of tunnels and requests that are open at the same time. */
  maxOpen?: number;
  /** How long a client may take to send a request with its whole body, such as a photo on a bad network. */
  requestTimeoutMs?: number;
  /**
   * Folder for the picture cache and for the service's last known configuration.
   * `pictureBytes` limits the cache.
   */
  pictureDirectory?: string;
  pictureBytes?: number;
}

export interface Gateway {
  url: string;
  /** Accepts nothing new and ends tunnels immediately. Pending requests have `graceMs` to finish. */
  close(graceMs?: number): Promise<void>;
}

/**
 * Pages split longer messages. Small, since it applies after decompression: by sending a thousandth of this,
 * a client can leave an unfinished message of the full size in memory.
 */
const MAX_MESSAGE_BYTES = 64 * 1024;
/** Limits the data that pages have sent, but the realtime server hasn't accepted yet. */
const MAX_UNSENT_BYTES = 64 * 1024 * 1024;

/**
 * Saves mobile data, for which users pay: the member lists of big rooms shrink to a tenth. Each message is
 * compressed separately, so that its length reveals nothing about other messages.
 */
const COMPRESSION = {
  threshold: 1024,
  serverNoContextTakeover: true,
  clientNoContextTakeover: true,
  // Each connection keeps its compressor in memory. With these settings it takes 50 kB instead of 260, and
  // the compressed lists are only a tenth longer.
  serverMaxWindowBits: 13,
  zlibDeflateOptions: { level: 3, memLevel: 5 },
};

export async function startGateway(options: GatewayOptions): Promise<Gateway> {
  requireInterfaceList();
  const { host = '127.0.0.1', port = 0, publicOrigins = [] } = options;
  const { realtimeTls = true, proxyProtocol = false } = options;
  const servers = readServers(options);
  const directory = options.pictureDirectory ?? fromRoot('.cache/pictures');
  const targets = new Targets(servers, join(directory, 'service'));
  const { maxOpen = 5_000, requestTimeoutMs = 60_000 } = options;
  const limits = new Limits(maxOpen);
  const unsentBytes = new Limits(MAX_UNSENT_BYTES);
  const pictures = new PictureCache(directory, options.pictureBytes ?? 512 * 1024 * 1024);

  const app = Fastify({
    forceCloseConnections: 'idle',
    requestTimeout: requestTimeoutMs,
    http: {
      // Node applies the longer of the two timeouts to the whole request.
      headersTimeout: requestTimeoutMs,
      connectionsCheckingInterval: requestTimeoutMs / 10,
    },
    // Only a reverse proxy in front knows the clients' addresses. Without one, clients could forge them.
    trustProxy: publicOrigins.length ? isOwnProxy : false,
  });
  // Twice as many sockets as tunnels, so that a client that has opened
  // too many tunnels can still receive an error.
  limitSockets(app, new Limits(2 * maxOpen));
  await app.register(fastifyWebsocket, {
    options: { maxPayload: MAX_MESSAGE_BYTES, perMessageDeflate: COMPRESSION },
    errorHandler: (_error, page) => page.terminate(),
    preClose(done) {
      for (const page of app.websocketServer.clients) page.terminate();
      app.websocketServer.close();
      done();
    },
  });

  /** Opens a tunnel within the client's limit. Messages from the page wait until it is open. */
  async function openTunnel(page: WebSocket, request: FastifyRequest, open: () => Promise<void>) {
    const release = limits.acquire(request.ip);
    if (!release) return endTunnel(page, new Failure('limit', 'Too many connections at once'));
    page.once('close', release);
    endWhenSilent(page, request.socket);
    page.pause();
    try {
      await open();
      page.resume();
    } catch (error) {
      endTunnel(page, Failure.from(error));
    }
  }

  await app.register(async (sameOriginApp) => {
    sameOriginApp.addHook('onRequest', requireSameOrigin(publicOrigins));
    serveHttpTunnel(sameOriginApp, targets, limits);
    servePictures(sameOriginApp, pictures, targets, limits);
    serveVideos(sameOriginApp, targets, limits);

    sameOriginApp.get<{ Querystring: { host?: string; port?: string } }>(
      '/tunnel/tcp',
      { websocket: true, onRequest: logMissingUpgrade() },
      (page, request) => {
        const host = (request.query.host ?? '').toLowerCase();
        const port = Number(request.query.port);
        return openTunnel(page, request, async () => {
          const { hostSource, isSeat } = await targets.findTcpTarget(host, port);
          await tunnelTcp(page, {
            host,
            port,
            hostSource,
            // A seat's port belongs to the older room audio, which sends unencrypted samples to
            // everybody who connects, and reads nothing.
            secure: realtimeTls && !isSeat,
            clientAddress: proxyProtocol && !isSeat ? plainAddress(request.ip) : undefined,
            acceptsInput: !isSeat,
            reserve: (bytes) => unsentBytes.acquire(request.ip, bytes),
          });
        });
      },
    );

    sameOriginApp.get<{ Querystring: { host?: string; packs?: string } }>(
      '/tunnel/udp',
      {
        websocket: true,
        // Compression is useless for speech. Without this header, phones don't try it.
        onRequest: async ({ raw }) => void delete raw.headers['sec-websocket-extensions'],
      },
      (page, request) => {
        const host = (request.query.host ?? '').toLowerCase();
        return openTunnel(page, request, async () => {
          const relay = await targets.findRelayAddress(host);
          if (page.readyState !== page.OPEN) return;
          const packs = request.query.packs !== undefined;
          tunnelUdp(page, relay, (port) => targets.allowsUdpPort(port), packs);
        });
      },
    );
  });

  const { appDirectory = fromRoot('dist'), appBuild = 1 } = options;
  await serveApp(app, appDirectory, { ...servers, appBuild });

  const url = await app.listen({ host, port });
  return { url, close: (graceMs = 0) => closeWithin(app, graceMs) };
}

async function closeWithin(app: FastifyInstance, graceMs: number): Promise<void> {
  const { server } = app;
  // Repeatedly closes idle connections, which clients keep open for their next request.
  const idle = setInterval(() => server.closeIdleConnections(), 50);
  const late = setTimeout(() => server.closeAllConnections(), graceMs);
  await app.close();
  clearInterval(idle);
  clearTimeout(late);
}

function fromRoot(path: string): string {
  return fileURLToPath(new URL(`../${path}`, import.meta.url));
}
