import type { WebSocket } from 'ws';
import type { LastEvent, TunnelEvent } from '../src/platform/web/tunnel_words';
import type { Failure } from './failure';

const PING_INTERVAL_MS = 30_000;
const MAX_SILENT_PINGS = 4;

export function tell(page: WebSocket, event: TunnelEvent): void {
  page.send(JSON.stringify(event), () => {});
}

/** The last event of a tunnel: everything sent before it reaches the page, then the page is left. */
export function finish(page: WebSocket, last: { type: 'end' } | Failure): void {
  const event: LastEvent =
    'kind' in last ? { type: 'error', kind: last.kind, message: last.message } : last;
  page.resume();
  page.send(JSON.stringify(event), () => page.close());
}

/** A phone that lost its network says no goodbye: ends the tunnels of pages that no longer answer. */
export function endWhenSilent(page: WebSocket): void {
  let silentPings = 0;
  const timer = setInterval(() => {
    if (silentPings++ >= MAX_SILENT_PINGS) page.terminate();
    else page.ping();
  }, PING_INTERVAL_MS);
  page.on('pong', () => {
    silentPings = 0;
  });
  page.on('close', () => clearInterval(timer));
}
