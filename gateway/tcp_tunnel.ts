import { once } from 'node:events';
import { connect as connectPlain, isIP, type Socket } from 'node:net';
import { connect as connectSecure } from 'node:tls';
import type { WebSocket } from 'ws';
import { isLoopback } from './addresses';
import { findAddresses, fixedLookup, type HostSource } from './dns_lookup';
import { Failure } from './failure';
import { logOutages } from './outages';
import { endTunnel, sendEvent } from './page_socket';
import { proxyLine } from './proxy_protocol';

const CONNECT_TIMEOUT_MS = 10_000;
const FLUSH_TIMEOUT_MS = 5_000;
/**
 * Pages wait up to 24 s for the first reply. If a tunnel stays open longer, the phone has lost its network, and
 * the server closes an idle connection. Longer than the heartbeat interval of connected pages.
 */
const REPLY_TIMEOUT_MS = 30_000;
/** The gateway stops reading from the server when this much data is waiting for a slow page. */
const MAX_BUFFERED_BYTES = 256 * 1024;

export interface TcpServer {
  host: string;
  port: number;
  hostSource: HostSource;
  secure: boolean;
  /** The client's address, if the server expects it in the first line; otherwise undefined. */
  clientAddress: string | undefined;
  /** Whether data from the page is passed on to the server. */
  acceptsInput: boolean;
  /**
   * Reserves memory for data that the server hasn't accepted yet. Returns a function that
   * releases it, or undefined if no memory is left.
   */
  reserve(bytes: number): (() => void) | undefined;
}

/** When the realtime server last sent data to any page. */
let lastReplyAt = Number.NEGATIVE_INFINITY;

/** Connects a page to a server, and forwards bytes in both directions with backpressure. */
export async function tunnelTcp(page: WebSocket, server: TcpServer): Promise<void> {
  const { acceptsInput } = server;
  const connecting = connect(server);
  if (acceptsInput) {
    const replying = connecting.then((socket) => firstData(socket, page));
    logOutages('The realtime server', replying, tlsHint(server)).catch(() => {});
  }
  const socket = await connecting;
  if (page.readyState !== page.OPEN) return void socket.destroy();
  let finished = false;

  function finishOnce(lastEvent: { type: 'end' } | Failure) {
    if (finished) return;
    finished = true;
    endTunnel(page, lastEvent);
  }

  socket.on('data', (bytes) => {
    if (acceptsInput) lastReplyAt = performance.now();
    page.send(bytes, () => {
      if (page.bufferedAmount < MAX_BUFFERED_BYTES / 2) socket.resume();
    });
    if (page.bufferedAmount > MAX_BUFFERED_BYTES) socket.pause();
  });
  socket.on('drain', () => page.resume());
  socket.on('end', () => finishOnce({ type: 'end' }));
  socket.on('error', (error) => finishOnce(Failure.from(error)));

  page.on('message', (bytes: Buffer, isBinary) => {
    if (!isBinary || !server.acceptsInput || !socket.writable) return;
    // A paused WebSocket still delivers messages that have already arrived, which may be
    // large after decompression.
    const release = server.reserve(bytes.length);
    if (!release) socket.destroy(new Failure('limit', 'Too much data waits for the server'));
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

/** Names the settings that may have caused a failed TLS handshake. */
function tlsHint({ host, port, clientAddress }: TcpServer): string {
  const hint = `If ${host}:${port} has no TLS, set REALTIME_TLS=off.`;
  if (clientAddress === undefined) return `. ${hint}`;
  // A server without the PROXY protocol takes its first line for an invalid handshake.
  return `. If it does not support the PROXY protocol, set REALTIME_PROXY_PROTOCOL=off. ${hint}`;
}

/**
 * Resolves when the server sends its first data, and rejects if it closes the connection instead while the page
 * is waiting. A connection alone proves little: a server that is starting or overloaded may accept connections
 * only to drop them, and so does a proxy in front of a server that is down.
 */
function firstData(socket: Socket, page: WebSocket): Promise<unknown> {
  const connectedAt = performance.now();
  return new Promise((resolve, reject) => {
    const onClose = () => {
      const now = performance.now();
      const isLate = now - connectedAt > REPLY_TIMEOUT_MS;
      // A server that replies to others has dropped only this client, for example for sending invalid data.
      const isUp = now - lastReplyAt < REPLY_TIMEOUT_MS;
      if (isLate || isUp || page.readyState !== page.OPEN) return;
      reject(new Failure('reset', 'it closed a connection without a reply'));
    };
    socket.once('data', resolve);
    socket.once('end', onClose);
    socket.once('error', (error) => {
      if (Failure.from(error).kind === 'reset') onClose();
    });
  });
}

async function connect(server: TcpServer): Promise<Socket> {
  const { host, port, hostSource, secure, clientAddress } = server;
  const lookup = fixedLookup(await findAddresses(host, hostSource));
  const plain = connectPlain({ host, port, lookup, noDelay: true });
  await waitForEvent(plain, 'connect', server);
  if (clientAddress !== undefined) plain.write(proxyLine(clientAddress, plain));
  return secure && !isLoopback(host) ? encrypt(plain, server) : plain;
}

async function encrypt(plain: Socket, server: TcpServer): Promise<Socket> {
  const { host } = server;
  const servername = isIP(host) ? undefined : host;
  // From here on, errors are reported by the secure socket.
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
