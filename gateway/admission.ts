import type { FastifyReply, FastifyRequest } from 'fastify';
import { Failure } from './failure';
import type { Limits } from './limits';
import type { Targets } from './targets';

/**
 * Lets a request through to the address that it names, and gives its place back when it is over.
 * Throws a `Failure` when the address is no server of the service, or too many requests are open.
 */
export function admit(
  request: FastifyRequest<{ Querystring: { url?: string } }>,
  reply: FastifyReply,
  targets: Targets,
  limits: Limits,
): URL {
  const { url: address = '' } = request.query;
  const url = URL.canParse(address) ? new URL(address) : null;
  if (!url || !targets.allowsUrl(url)) {
    throw new Failure('denied', `Not a server of the service: ${address}`);
  }
  const leave = limits.enter(request.ip);
  if (!leave) throw new Failure('limit', 'Too many requests at once');
  reply.raw.once('close', leave);
  return url;
}
