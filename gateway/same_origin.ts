import { isIP } from 'node:net';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { isFromGateway } from './loop_guard';

/**
 * Accepts only requests from the app's own pages, not from other sites or gateways. A page from
 * another site is recognized by its Origin header. If that site has pointed its own name at this
 * machine (DNS rebinding), the Host header gives it away: IP addresses and `localhost` can't be
 * rebound, and any other name must be in `publicOrigins`.
 */
export function requireSameOrigin(publicOrigins: string[]) {
  const origins = new Set(publicOrigins);
  const hosts = new Set(publicOrigins.map((origin) => new URL(origin).host));

  function isSameOrigin({ headers }: FastifyRequest): boolean {
    const { host = '', origin } = headers;
    if (isFromGateway(headers)) return false;
    if (!hosts.has(host) && !cannotBeRebound(host)) return false;
    if (origin !== undefined) return origins.has(origin) || origin === `http://${host}`;
    const site = headers['sec-fetch-site'];
    return site === undefined || site === 'same-origin' || site === 'none';
  }

  return async (request: FastifyRequest, reply: FastifyReply) => {
    if (isSameOrigin(request)) return;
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
