import type { FastifyReply, FastifyRequest } from 'fastify';
import { Failure } from './failure';
import type { Limits } from './limits';

/**
 * Asks for the address that a request names. The request's place is free again when it is over and
 * nothing is fetched for it any more: whoever hangs up at once could else have any site flooded.
 * Fails with a `Failure` when there is no address, or too many requests are open.
 */
export async function admit<Reply>(
  request: FastifyRequest<{ Querystring: { url?: string } }>,
  reply: FastifyReply,
  limits: Limits,
  send: (url: URL) => Promise<Reply>,
): Promise<Reply> {
  const { url: urlText = '' } = request.query;
  if (!URL.canParse(urlText)) throw new Failure('denied', `Not an address: ${urlText}`);
  const release = limits.enter(request.ip);
  if (!release) throw new Failure('limit', 'Too many requests at once');
  const closed = new Promise((resolve) => reply.raw.once('close', resolve));
  const upstreamReply = send(new URL(urlText));
  void Promise.allSettled([closed, upstreamReply]).then(release);
  return upstreamReply;
}
