import type { LookupAddress } from 'node:dns';
import { connect as connectPlain, isIP, type Socket } from 'node:net';
import { connect as connectSecure } from 'node:tls';
import type { WebSocket } from 'ws';
import { isLoopback } from './addresses';
import { Failure } from './failure';
import { lookupOf } from './name_lookup';
import { finish, tell } from './page_socket';

const CONNECT_TIMEOUT_MS = 10_000;
const FLUSH_TIMEOUT_MS = 5_000;
/** What may wait for a slow page before the server is asked to pause. */
const MAX_WAITING_BYTES = 256 * 1024;

export interface TcpServer {
  host: string;
  port: number;
  /** Where the host was found. */
  addresses: LookupAddress[];
  secure: boolean;
}

/** Joins a page to a server: bytes both ways, each side as fast as the other one reads. */
export function tunnelTcp(page: WebSocket, server: TcpServer): void {
  const { socket, ready } = connect(server);
  let finished = false;

  function finishOnce(last: { type: 'end' } | Failure) {
    if (finished) return;
    finished = true;
    finish(page, last);
  }

  socket.setNoDelay(true);
  socket.setTimeout(CONNECT_TIMEOUT_MS, () =>
    socket.destroy(new Failure('timeout', `${server.host}:${server.port} does not answer`)),
  );
  socket.once(ready, () => {
    socket.setTimeout(0);
    tell(page, { type: 'open' });
  });
  socket.on('data', (bytes) => {
    page.send(bytes, () => {
      if (page.bufferedAmount < MAX_WAITING_BYTES / 2) socket.resume();
    });
    if (page.bufferedAmount > MAX_WAITING_BYTES) socket.pause();
  });
  socket.on('drain', () => page.resume());
  socket.on('end', () => finishOnce({ type: 'end' }));
  socket.on('error', (error) => finishOnce(Failure.from(error)));

  page.on('message', (bytes: Buffer, isBinary) => {
    if (isBinary && socket.writable && !socket.write(bytes)) page.pause();
  });
  page.on('close', () => {
    finished = true;
    socket.resume();
    socket.destroySoon();
    const timer = setTimeout(() => socket.destroy(), FLUSH_TIMEOUT_MS);
    socket.once('close', () => clearTimeout(timer));
  });
}

function connect({ host, port, addresses, secure }: TcpServer): { socket: Socket; ready: string } {
  const lookup = lookupOf(addresses);
  if (!secure || isLoopback(host)) {
    return { socket: connectPlain({ host, port, lookup }), ready: 'connect' };
  }
  const servername = isIP(host) ? undefined : host;
  const socket = connectSecure({ host, port, lookup, servername, rejectUnauthorized: true });
  return { socket, ready: 'secureConnect' };
}
