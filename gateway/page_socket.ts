import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import type { LastEvent, TunnelEvent } from '../src/platform/web/tunnel_protocol';
import type { Failure } from './failure';

/** Proxies end a line on which nothing went for a minute. */
const CHECK_INTERVAL_MS = 25_000;
const MAX_SILENT_CHECKS = 5;

export function sendEvent(page: WebSocket, event: TunnelEvent): void {
  page.send(JSON.stringify(event), () => {});
}

/** The last event of a tunnel: everything sent before it reaches the page, then the page is left. */
export function finish(page: WebSocket, lastEvent: { type: 'end' } | Failure): void {
  const event: LastEvent =
    'kind' in lastEvent
      ? { type: 'error', kind: lastEvent.kind, message: lastEvent.message }
      : lastEvent;
  page.resume();
  page.send(JSON.stringify(event), () => page.close());
}

/**
 * A phone that lost its network says no goodbye: ends the tunnels of pages from which nothing comes. What goes both
 * ways tells as much as a ping, and keeps the line open to proxies as well: a ping would only wake the phone.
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
