import type { FastifyReply, FastifyRequest } from 'fastify';
import { Failure } from './failure';
import type { Limits } from './limits';

/**
 * Asks for the address that a request names. The request's place is free again when it is over and
 * nothing is fetched for it any more: whoever hangs up at once could else have any site flooded.
 * Fails with a `Failure` when there is no address, or too many requests are open.
 */
export async function admit<Answer>(
  request: FastifyRequest<{ Querystring: { url?: string } }>,
  reply: FastifyReply,
  limits: Limits,
  ask: (url: URL) => Promise<Answer>,
): Promise<Answer> {
  const { url: address = '' } = request.query;
  if (!URL.canParse(address)) throw new Failure('denied', `Not an address: ${address}`);
  const leave = limits.enter(request.ip);
  if (!leave) throw new Failure('limit', 'Too many requests at once');
  const closed = new Promise((resolve) => reply.raw.once('close', resolve));
  const answer = ask(new URL(address));
  void Promise.allSettled([closed, answer]).then(leave);
  return answer;
}
