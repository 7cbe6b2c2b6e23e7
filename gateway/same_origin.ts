import { isIP } from 'node:net';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { isFromGateway } from './loop_guard';

/** A client could forge any number of addresses. */
const MAX_LOGGED_ADDRESSES = 10;

/**
 * Accepts only requests from the app's own pages, not from other sites or gateways. A page from
 * another site is recognized by its Origin header. If that site has pointed its own name at this
 * machine (DNS rebinding), the Host header gives it away: IP addresses and `localhost` can't be
 * rebound, and any other name must be in `publicOrigins`.
 */
export function requireSameOrigin(publicOrigins: string[]) {
  const origins = new Set(publicOrigins);
  const hosts = new Set(publicOrigins.map((origin) => new URL(origin).host));
  const loggedAddresses = new Set<string>();

  function isSameOrigin({ headers }: FastifyRequest): boolean {
    const { host = '', origin } = headers;
    if (isFromGateway(headers)) return false;
    // Some proxies add the default port, which the hosts of URLs leave out.
    if (!hosts.has(host.replace(/:443$/, '')) && !cannotBeRebound(host)) return false;
    if (origin !== undefined) return origins.has(origin) || origin === `http://${host}`;
    const site = headers['sec-fetch-site'];
    return site === undefined || site === 'same-origin' || site === 'none';
  }

  /** Logs once for each address at which the app was opened, but which is missing in `publicOrigins`. */
  function logRefusedAddress({ headers }: FastifyRequest): void {
    const { host = '', origin } = headers;
    // Other sites and gateways are rightly refused.
    if (headers['sec-fetch-site'] !== 'same-origin' || isFromGateway(headers)) return;
    // Browsers send `Sec-Fetch-Site` only over HTTPS, except on localhost.
    const url = origin === undefined || origins.has(origin) ? `https://${host}` : origin;
    if (!URL.canParse(url) || loggedAddresses.size >= MAX_LOGGED_ADDRESSES) return;
    const address = new URL(url).origin;
    if (loggedAddresses.has(address)) return;
    loggedAddresses.add(address);
    console.error(
      `Refused requests from ${address}. If this is the app's address, add it to PUBLIC_ORIGIN.`,
    );
  }

  return async (request: FastifyRequest, reply: FastifyReply) => {
    if (isSameOrigin(request)) return;
    logRefusedAddress(request);
    return reply
      .code(403)
      .header('x-tunnel', 'denied')
      .send({ kind: 'denied', message: 'Only the pages of this server may use this.' });
  };
}

function cannotBeRebound(host: string): boolean {
  const name = host.replace(/:\d+$/, '').replace(/^\[(.*)\]$/, '$1');
  return name === 'localhost' || isIP(name) !== 0;
}
