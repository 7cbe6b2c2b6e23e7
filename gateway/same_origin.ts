import { isIP } from 'node:net';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { isFromGateway } from './loop_guard';

/**
 * Keeps gateways and other web sites out of what only the app's own pages may use. A foreign page
 * betrays itself by its Origin, or, when its name was made to point at this machine, by the Host it
 * asks for: an address or `localhost` cannot be made to point elsewhere, a name must be one of ours.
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
