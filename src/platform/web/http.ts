import type { Clock } from '../clock';
import { type HttpReply, type HttpRequest, NetworkFailure } from '../network';

/** Has the gateway make a request that a page may not make itself. */
export async function requestThroughGateway(
  clock: Clock,
  { method, url, headers, body, timeoutMs }: HttpRequest,
): Promise<HttpReply> {
  const carried = Object.entries(headers).map(([name, value]) => [`x-send-${name}`, value]);
  const request: RequestInit = {
    method,
    headers: new Headers(carried as [string, string][]),
    body: body as BodyInit | undefined,
    cache: 'no-store',
  };
  const late = new AbortController();
  const timer = clock.after(timeoutMs, () => late.abort());
  let reached = false;
  try {
    const address = new URL(`/tunnel/http?url=${encodeURIComponent(url)}`, location.href);
    const reply = await fetch(address, { ...request, signal: late.signal });
    reached = true;
    if (reply.headers.get('x-tunnel') !== 'reply') throw await failureOf(reply);
    return {
      status: reply.status,
      contentType: reply.headers.get('content-type') ?? '',
      body: new Uint8Array(await reply.arrayBuffer()),
    };
  } catch (error) {
    if (late.signal.aborted) throw new NetworkFailure('timeout', 'No reply in time');
    if (error instanceof NetworkFailure) throw error;
    throw new NetworkFailure(reached ? 'reset' : 'unreachable', String(error));
  } finally {
    timer.cancel();
  }
}

async function failureOf(reply: Response): Promise<NetworkFailure> {
  if (!reply.headers.has('x-tunnel')) {
    return new NetworkFailure('other', `The gateway answered with status ${reply.status}`);
  }
  const { kind, message } = await reply.json();
  return new NetworkFailure(kind, message);
}
