import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import type { LastEvent, TunnelEvent } from '../src/platform/web/tunnel_protocol';
import type { Failure } from './failure';

/** Proxies end a line on which nothing went for a minute. */
const ROUND_MS = 25_000;
const MAX_SILENT_ROUNDS = 5;

export function sendEvent(page: WebSocket, event: TunnelEvent): void {
  page.send(JSON.stringify(event), () => {});
}

/** The last event of a tunnel: everything sent before it reaches the page, then the page is left. */
export function finish(page: WebSocket, last: { type: 'end' } | Failure): void {
  const event: LastEvent =
    'kind' in last ? { type: 'error', kind: last.kind, message: last.message } : last;
  page.resume();
  page.send(JSON.stringify(event), () => page.close());
}

/**
 * A phone that lost its network says no goodbye: ends the tunnels of pages from which nothing comes. What goes both
 * ways tells as much as a ping, and keeps the line open to proxies as well: a ping would only wake the phone.
 */
export function endWhenSilent(page: WebSocket, line: Socket): void {
  let [read, written, silentRounds] = [0, 0, 0];
  const timer = setInterval(() => {
    const [hears, speaks] = [line.bytesRead > read, line.bytesWritten > written];
    silentRounds = hears ? 0 : silentRounds + 1;
    if (silentRounds >= MAX_SILENT_ROUNDS) page.terminate();
    else if (!hears || !speaks) page.ping();
    [read, written] = [line.bytesRead, line.bytesWritten];
  }, ROUND_MS);
  page.on('close', () => clearInterval(timer));
}
