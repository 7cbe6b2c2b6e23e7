import type { FastifyReply, FastifyRequest } from 'fastify';
import { Failure } from './failure';
import type { Limits } from './limits';

/**
 * Calls `send` with the URL from the request's query, if the client is within its limit. The request counts
 * until `send` has settled, and the reply has been sent or the client has hung up. If hanging up were enough,
 * a client could flood any site. Rejects with a `Failure` if the URL is invalid or too many requests are open.
 */
export async function admit<Reply>(
  request: FastifyRequest<{ Querystring: { url?: string } }>,
  reply: FastifyReply,
  limits: Limits,
  send: (url: URL) => Promise<Reply>,
): Promise<Reply> {
  const { url: urlText = '' } = request.query;
  if (!URL.canParse(urlText)) throw new Failure('denied', `Invalid URL: ${urlText}`);
  const release = limits.acquire(request.ip);
  if (!release) throw new Failure('limit', 'Too many requests at once');
  const closed = new Promise((resolve) => reply.raw.once('close', resolve));
  const upstreamReply = send(new URL(urlText));
  void Promise.allSettled([closed, upstreamReply]).then(release);
  return upstreamReply;
}
