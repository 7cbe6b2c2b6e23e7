import { type IncomingMessage, type OutgoingHttpHeaders, request as requestPlain } from 'node:http';
import { request as requestSecure } from 'node:https';
import type { Readable } from 'node:stream';
import { plainAddress } from '../src/text/ip_subnet';
import { hostOf } from './addresses';
import { findAddresses, fixedLookup, type HostSource } from './dns_lookup';
import { Failure } from './failure';
import { LOOP_HEADER } from './loop_guard';
import { logOutages } from './outages';

const CONNECT_TIMEOUT_MS = 12_000;
/** The app's own timeout for uploads. For all other requests, the app times out sooner. */
const SILENCE_TIMEOUT_MS = 60_000;
const MAX_REDIRECTS = 3;

interface UpstreamRequest {
  method?: string;
  headers?: OutgoingHttpHeaders;
  body?: Readable;
  signal?: AbortSignal;
  /** The address of the client. Only the service receives it, other sites don't. */
  client?: string;
  /**
   * Returns the source of the URL's host, or undefined if no request may be sent there. Also applies to
   * redirects.
   */
  getHostSource: GetHostSource;
}

export type GetHostSource = (url: URL) => HostSource | undefined;

/** Sends a request and follows redirects. Rejects with a `Failure` only if there is no reply. */
export async function requestUpstream(
  url: URL,
  request: UpstreamRequest,
): Promise<IncomingMessage> {
  let address = url;
  let headers = request.headers;
  for (let redirects = 0; ; redirects++) {
    const reply = await exchange(address, { ...request, headers });
    const next = redirects < MAX_REDIRECTS ? redirectOf(reply, address, request) : undefined;
    if (!next) return reply;
    reply.destroy();
    // Credentials are meant only for the original server.
    if (next.origin !== address.origin) headers = withoutCredentials(headers);
    address = next;
  }
}

function redirectOf(
  reply: IncomingMessage,
  currentUrl: URL,
  request: UpstreamRequest,
): URL | undefined {
  const { method = 'GET', getHostSource } = request;
  const { location } = reply.headers;
  if (!location || (method !== 'GET' && method !== 'HEAD')) return undefined;
  if (![301, 302, 303, 307, 308].includes(reply.statusCode ?? 0)) return undefined;
  if (!URL.canParse(location, currentUrl)) return undefined;
  const next = new URL(location, currentUrl);
  return getHostSource(next) ? next : undefined;
}

function withoutCredentials(headers: OutgoingHttpHeaders = {}): OutgoingHttpHeaders {
  const { authorization: _, cookie: _cookie, ...rest } = headers;
  return rest;
}

async function exchange(url: URL, request: UpstreamRequest): Promise<IncomingMessage> {
  const hostSource = request.getHostSource(url);
  if (!hostSource) throw new Failure('denied', `Not a server of the service: ${url.href}`);
  const reply = send(url, request, hostSource);
  return hostSource === 'settings' ? logOutages(url.host, reply) : reply;
}

async function send(
  url: URL,
  { method, headers, body, signal, client }: UpstreamRequest,
  hostSource: HostSource,
): Promise<IncomingMessage> {
  const lookup = fixedLookup(await findAddresses(hostOf(url), hostSource));
  return new Promise<IncomingMessage>((resolve, reject) => {
    const request = (url.protocol === 'https:' ? requestSecure : requestPlain)(url, {
      method,
      headers: {
        // Some sites reject requests without a user agent.
        'user-agent': 'KestroChat',
        ...headers,
        ...(client && hostSource === 'settings' && { 'x-forwarded-for': plainAddress(client) }),
        ...LOOP_HEADER,
      },
      signal,
      lookup,
      agent: false,
      rejectUnauthorized: true,
      timeout: CONNECT_TIMEOUT_MS,
    });
    request.on('socket', (socket) => {
      const ready = url.protocol === 'https:' ? 'secureConnect' : 'connect';
      socket.once(ready, () => socket.setTimeout(SILENCE_TIMEOUT_MS));
    });
    request.on('timeout', () =>
      request.destroy(new Failure('timeout', `${url.host} does not answer`)),
    );
    request.on('error', (error) => reject(Failure.from(error)));
    request.on('response', resolve);
    if (body) body.pipe(request);
    else request.end();
  });
}
