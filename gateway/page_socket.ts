import type { Socket } from 'node:net';
import type { FastifyRequest } from 'fastify';
import type { WebSocket } from 'ws';
import type { EndEvent, TunnelEvent } from '../src/platform/web/tunnel_protocol';
import type { Failure } from './failure';

/** Some proxies close connections that are idle for a minute. */
const CHECK_INTERVAL_MS = 25_000;
const MAX_SILENT_CHECKS = 5;

export function sendEvent(page: WebSocket, event: TunnelEvent): void {
  page.send(JSON.stringify(event), () => {});
}

/**
 * Returns a hook that logs once if a request for a WebSocket arrives as a plain one, because a reverse proxy
 * has removed its `Upgrade` header.
 */
export function logMissingUpgrade() {
  let isLogged = false;
  return async ({ headers, ws }: FastifyRequest) => {
    if (isLogged || ws || !headers['sec-websocket-key']) return;
    isLogged = true;
    console.error('A user could not enter a room: the reverse proxy must pass on WebSockets.');
  };
}

/** Sends the last event of a tunnel and closes the socket. Everything sent before still reaches the page. */
export function endTunnel(page: WebSocket, lastEvent: { type: 'end' } | Failure): void {
  const event: EndEvent =
    'kind' in lastEvent
      ? { type: 'error', kind: lastEvent.kind, message: lastEvent.message }
      : lastEvent;
  page.resume();
  page.send(JSON.stringify(event), () => page.close());
}

/**
 * Ends the tunnels of pages that no longer respond: a phone that loses its network can't close its
 * connections. Sends a ping only if one direction was idle. Traffic in both directions already proves that
 * the page responds, and keeps proxies from closing the connection, so a ping would only wake the phone.
 */
export function endWhenSilent(page: WebSocket, socket: Socket): void {
  let [read, written, silentChecks] = [0, 0, 0];
  const timer = setInterval(() => {
    const [hasReceived, hasSent] = [socket.bytesRead > read, socket.bytesWritten > written];
    silentChecks = hasReceived ? 0 : silentChecks + 1;
    if (silentChecks >= MAX_SILENT_CHECKS) page.terminate();
    else if (!hasReceived || !hasSent) page.ping();
    [read, written] = [socket.bytesRead, socket.bytesWritten];
  }, CHECK_INTERVAL_MS);
  page.on('close', () => clearInterval(timer));
}
