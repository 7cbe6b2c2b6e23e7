import type { FastifyReply, FastifyRequest } from 'fastify';
import { Failure } from './failure';
import type { Limits } from './limits';

/**
 * Reads the address that a request names, and gives the request's place back when it is over.
 * Throws a `Failure` when there is no address, or too many requests are open.
 */
export function admit(
  request: FastifyRequest<{ Querystring: { url?: string } }>,
  reply: FastifyReply,
  limits: Limits,
): URL {
  const { url: address = '' } = request.query;
  if (!URL.canParse(address)) throw new Failure('denied', `Not an address: ${address}`);
  const leave = limits.enter(request.ip);
  if (!leave) throw new Failure('limit', 'Too many requests at once');
  reply.raw.once('close', leave);
  return new URL(address);
}
