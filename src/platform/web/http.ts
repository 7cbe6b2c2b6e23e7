/*
 * Wraps a request in a call to the gateway and turns the outcome into a reply or a
 * `NetworkFailure`. The `x-tunnel` header tells the cases apart: "reply" marks the reply of the
 * requested server, another value a failure described in JSON, and no header a reply that has no
 * such description.
 */
import type { Clock } from '../clock';
import { type HttpReply, type HttpRequest, NetworkFailure } from '../network';

/** Sends a request through the gateway, because browsers don't allow the page to send it directly. */
export async function requestThroughGateway(
  clock: Clock,
  { method, url, headers, body, timeoutMs }: HttpRequest,
): Promise<HttpReply> {
  const forwardedHeaders = Object.entries(headers).map(([name, value]) => [
    `x-send-${name}`,
    value,
  ]);
  const request: RequestInit = {
    method,
    headers: new Headers(forwardedHeaders as [string, string][]),
    body: body as BodyInit | undefined,
    cache: 'no-store',
  };
  const timeout = new AbortController();
  // The timer runs until `finally`, so the time limit includes reading the body.
  const timer = clock.after(timeoutMs, () => timeout.abort());
  let isGatewayReached = false;
  try {
    const address = new URL(`/tunnel/http?url=${encodeURIComponent(url)}`, location.href);
    const reply = await fetch(address, { ...request, signal: timeout.signal });
    isGatewayReached = true;
    if (reply.headers.get('x-tunnel') !== 'reply') throw await readFailure(reply);
    return {
      status: reply.status,
      contentType: reply.headers.get('content-type') ?? '',
      body: new Uint8Array(await reply.arrayBuffer()),
    };
  } catch (error) {
    // Checked first, because an aborted `fetch` also rejects and would otherwise count as
    // "unreachable" or "reset".
    if (timeout.signal.aborted) throw new NetworkFailure('timeout', 'The request timed out');
    if (error instanceof NetworkFailure) throw error;
    throw new NetworkFailure(isGatewayReached ? 'reset' : 'unreachable', String(error));
  } finally {
    timer.cancel();
  }
}

async function readFailure(reply: Response): Promise<NetworkFailure> {
  if (!reply.headers.has('x-tunnel')) {
    return new NetworkFailure('other', `The gateway replied with status ${reply.status}`);
  }
  const { kind, message } = await reply.json();
  return new NetworkFailure(kind, message);
}
