import { fileURLToPath } from 'node:url';
import fastifyWebsocket from '@fastify/websocket';
import Fastify, { type FastifyRequest } from 'fastify';
import type { WebSocket } from 'ws';
import { ownPagesOnly } from './access';
import { readServers, type ServerSettings } from './addresses';
import { serveApp } from './app_files';
import { Failure } from './failure';
import { serveHttpTunnel } from './http_tunnel';
import { Limits } from './limits';
import { endWhenSilent, finish } from './page_socket';
import { PictureStore } from './picture_store';
import { servePictures } from './pictures';
import { Targets } from './targets';
import { tunnelTcp } from './tcp_tunnel';
import { tunnelUdp } from './udp_tunnel';

export interface GatewayOptions extends ServerSettings {
  /** Address to listen on; loopback unless given. */
  host?: string;
  /** Any free port unless given. */
  port?: number;
  /** Origins under which a reverse proxy shows this gateway, such as `https://chat.example.com`. */
  publicOrigins?: string[];
  /**
   * Whether the realtime server is reached under TLS beyond this machine: names, passwords and keys
   * travel there. True unless given.
   */
  realtimeTls?: boolean;
  /** Folder of the built app. */
  appDirectory?: string;
  /** Tunnels and requests open at once. */
  maxPerClient?: number;
  maxInAll?: number;
  /** Folder of the picture cache, and what it may hold. */
  pictureDirectory?: string;
  pictureBytes?: number;
}

export interface Gateway {
  url: string;
  close(): Promise<void>;
}

const MAX_MESSAGE_BYTES = 1024 * 1024;

/**
 * Phones pay for every byte, and the member lists of big rooms shrink to a tenth. Each message is
 * compressed for itself, so that the length of one tells nothing about another.
 */
const COMPRESSION = {
  threshold: 1024,
  serverNoContextTakeover: true,
  clientNoContextTakeover: true,
  zlibDeflateOptions: { level: 3 },
};

export async function startGateway(options: GatewayOptions): Promise<Gateway> {
  const { host = '127.0.0.1', port = 0, publicOrigins = [] } = options;
  const servers = readServers(options);
  const targets = new Targets(servers);
  // Many phones share one address of their mobile network.
  const limits = new Limits(options.maxPerClient ?? 300, options.maxInAll ?? 5_000);

  const pictures = new PictureStore(
    options.pictureDirectory ?? fromRoot('.cache/pictures'),
    options.pictureBytes ?? 512 * 1024 * 1024,
  );

  const app = Fastify({
    forceCloseConnections: true,
    // Only a reverse proxy in front knows the clients' addresses.
    trustProxy: publicOrigins.length ? 'loopback, uniquelocal' : false,
  });
  await app.register(fastifyWebsocket, {
    options: { maxPayload: MAX_MESSAGE_BYTES, perMessageDeflate: COMPRESSION },
    errorHandler: (_error, page) => page.terminate(),
    preClose(done) {
      for (const page of app.websocketServer.clients) page.terminate();
      app.websocketServer.close();
      done();
    },
  });

  /** Opens a tunnel once its target is found allowed; what the page sends meanwhile waits. */
  async function openTunnel(
    page: WebSocket,
    request: FastifyRequest,
    allowed: () => Promise<boolean>,
    open: () => void | Promise<void>,
  ) {
    const leave = limits.enter(request.ip);
    if (!leave) return finish(page, new Failure('limit', 'Too many connections at once'));
    page.once('close', leave);
    endWhenSilent(page);
    page.pause();
    try {
      if (!(await allowed())) throw new Failure('denied', 'Not a server of the service');
      if (page.readyState === page.OPEN) await open();
      page.resume();
    } catch (error) {
      finish(page, Failure.from(error));
    }
  }

  await app.register(async (own) => {
    own.addHook('onRequest', ownPagesOnly(publicOrigins));
    serveHttpTunnel(own, targets, limits);
    servePictures(own, pictures, targets, limits);

    own.get<{ Querystring: { host?: string; port?: string } }>(
      '/tunnel/tcp',
      { websocket: true },
      (page, request) => {
        const target = (request.query.host ?? '').toLowerCase();
        const targetPort = Number(request.query.port);
        return openTunnel(
          page,
          request,
          () => targets.allowsTcp(target, targetPort),
          () => tunnelTcp(page, target, targetPort, options.realtimeTls ?? true),
        );
      },
    );

    own.get<{ Querystring: { host?: string } }>(
      '/tunnel/udp',
      {
        websocket: true,
        // Speech doesn't shrink: phones shall not try.
        onRequest: async ({ raw }) => void delete raw.headers['sec-websocket-extensions'],
      },
      (page, request) => {
        const target = (request.query.host ?? '').toLowerCase();
        return openTunnel(
          page,
          request,
          () => targets.allowsUdp(target),
          () => tunnelUdp(page, target, (port) => targets.allowsUdpPort(port)),
        );
      },
    );
  });

  await serveApp(app, options.appDirectory ?? fromRoot('dist'), servers);

  const url = await app.listen({ host, port });
  return { url, close: () => app.close() };
}

function fromRoot(path: string): string {
  return fileURLToPath(new URL(`../${path}`, import.meta.url));
}
