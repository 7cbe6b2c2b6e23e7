import { once } from 'node:events';
import { connect as connectPlain, isIP, type Socket } from 'node:net';
import { connect as connectSecure } from 'node:tls';
import type { WebSocket } from 'ws';
import { isLoopback } from './addresses';
import { findAddresses, lookupOf, type NamedBy } from './dns_lookup';
import { Failure } from './failure';
import { logOutages } from './outages';
import { finish, sendEvent } from './page_socket';
import { proxyLine } from './proxy_protocol';

const CONNECT_TIMEOUT_MS = 10_000;
const FLUSH_TIMEOUT_MS = 5_000;
/** What may wait for a slow page before the server is asked to pause. */
const MAX_BUFFERED_BYTES = 256 * 1024;

export interface TcpServer {
  host: string;
  port: number;
  namedBy: NamedBy;
  secure: boolean;
  /** The phone's address, for a server that wants to be told it first. */
  phone: string | undefined;
  /** Whether what the page sends is for the server. */
  listens: boolean;
  /** Takes room for what waits for the server, and returns what gives it back; undefined without any. */
  hold(bytes: number): (() => void) | undefined;
}

/** Joins a page to a server: bytes both ways, each side as fast as the other one reads. */
export async function tunnelTcp(page: WebSocket, server: TcpServer): Promise<void> {
  const { host, port, listens } = server;
  const connecting = connect(server);
  if (listens) {
    const hint = `. If ${host}:${port} has no TLS, set REALTIME_TLS=off.`;
    logOutages('The realtime server', connecting.then(firstData), hint).catch(() => {});
  }
  const socket = await connecting;
  if (page.readyState !== page.OPEN) return void socket.destroy();
  let finished = false;

  function finishOnce(lastEvent: { type: 'end' } | Failure) {
    if (finished) return;
    finished = true;
    finish(page, lastEvent);
  }

  socket.on('data', (bytes) => {
    page.send(bytes, () => {
      if (page.bufferedAmount < MAX_BUFFERED_BYTES / 2) socket.resume();
    });
    if (page.bufferedAmount > MAX_BUFFERED_BYTES) socket.pause();
  });
  socket.on('drain', () => page.resume());
  socket.on('end', () => finishOnce({ type: 'end' }));
  socket.on('error', (error) => finishOnce(Failure.from(error)));

  page.on('message', (bytes: Buffer, isBinary) => {
    if (!isBinary || !server.listens || !socket.writable) return;
    // A paused page still hands over what has come already, which may be much once it is unpacked.
    const release = server.hold(bytes.length);
    if (!release) socket.destroy(new Failure('limit', 'Too much waits for the server'));
    else if (!socket.write(bytes, release)) page.pause();
  });
  page.on('close', () => {
    finished = true;
    socket.resume();
    socket.destroySoon();
    const timer = setTimeout(() => socket.destroy(), FLUSH_TIMEOUT_MS);
    socket.once('close', () => clearTimeout(timer));
  });
  sendEvent(page, { type: 'open' });
}

/** A server that is starting or overloaded may take a connection only to drop it: it is there once it says something. */
function firstData(socket: Socket): Promise<unknown> {
  return new Promise((resolve) => socket.once('data', resolve));
}

async function connect(server: TcpServer): Promise<Socket> {
  const { host, port, namedBy, secure, phone } = server;
  const lookup = lookupOf(await findAddresses(host, namedBy));
  const plain = connectPlain({ host, port, lookup, noDelay: true });
  await waitForEvent(plain, 'connect', server);
  if (phone !== undefined) plain.write(proxyLine(phone, plain));
  return secure && !isLoopback(host) ? encrypt(plain, server) : plain;
}

async function encrypt(plain: Socket, server: TcpServer): Promise<Socket> {
  const { host } = server;
  const servername = isIP(host) ? undefined : host;
  // What goes wrong from here on shows at the secure socket.
  plain.on('error', () => {});
  const socket = connectSecure({ socket: plain, host, servername, rejectUnauthorized: true });
  await waitForEvent(socket, 'secureConnect', server);
  return socket;
}

async function waitForEvent(
  socket: Socket,
  event: string,
  { host, port }: TcpServer,
): Promise<void> {
  socket.setTimeout(CONNECT_TIMEOUT_MS, () =>
    socket.destroy(new Failure('timeout', `${host}:${port} does not answer`)),
  );
  await once(socket, event);
  socket.setTimeout(0);
}
