import type { IncomingHttpHeaders, OutgoingHttpHeaders } from 'node:http';
import type { Readable } from 'node:stream';
import type { FastifyInstance, FastifyReply } from 'fastify';
import { admit } from './admission';
import { Failure } from './failure';
import type { Limits } from './limits';
import type { Targets } from './targets';
import { ask } from './upstream';

const SENT_PREFIX = 'x-send-';
/** These describe the connection, which is not the page's. Some servers read `_` in a name as `-`. */
const NOT_THE_PAGES =
  /^(host|connection|keep-alive|te|trailer|transfer-encoding|content-length|accept-encoding|upgrade|expect|proxy-.*|forwarded|x-forwarded-.*|x-real-ip)$/;

/** Carries requests to servers that a page cannot ask itself. */
export function serveHttpTunnel(app: FastifyInstance, targets: Targets, limits: Limits): void {
  app.removeAllContentTypeParsers();
  app.addContentTypeParser('*', (_request, body, done) => done(null, body));

  app.all<{ Querystring: { url?: string } }>('/tunnel/http', async (request, reply) => {
    reply.headers({
      'cache-control': 'no-store',
      'content-security-policy': "default-src 'none'; sandbox",
      'cross-origin-resource-policy': 'same-origin',
      'x-content-type-options': 'nosniff',
    });
    const gone = new AbortController();
    reply.raw.once('close', () => gone.abort());
    const body = request.body as Readable | undefined;
    try {
      const answer = await admit(request, reply, limits, (url) =>
        ask(url, {
          method: request.method,
          headers: {
            ...headersToSend(request.headers),
            ...(body && framingOf(request.headers)),
          },
          body,
          signal: gone.signal,
          client: request.ip,
          whoNames: targets.ofService,
        }),
      );
      for (const name of ['content-type', 'content-encoding']) {
        const value = answer.headers[name];
        if (value) reply.header(name, value);
      }
      return reply.code(answer.statusCode!).header('x-tunnel', 'reply').send(answer);
    } catch (error) {
      body?.unpipe().resume();
      return fail(reply, Failure.from(error));
    }
  });
}

function headersToSend(headers: IncomingHttpHeaders): OutgoingHttpHeaders {
  const sent: OutgoingHttpHeaders = {};
  for (const [name, value] of Object.entries(headers)) {
    if (!name.startsWith(SENT_PREFIX)) continue;
    const ownName = name.slice(SENT_PREFIX.length);
    if (!NOT_THE_PAGES.test(ownName.replaceAll('_', '-'))) sent[ownName] = value;
  }
  // The body passes as it comes, so it may be compressed when the page's browser can read that.
  sent['accept-encoding'] = /\bgzip\b/.test(String(headers['accept-encoding']))
    ? 'gzip'
    : 'identity';
  return sent;
}

/** Where the body ends. Without it, Node sends that of some methods bare: a second request to whoever reads it. */
function framingOf({ 'content-length': length }: IncomingHttpHeaders): OutgoingHttpHeaders {
  return length === undefined ? { 'transfer-encoding': 'chunked' } : { 'content-length': length };
}

export function fail(reply: FastifyReply, { kind, message }: Failure): FastifyReply {
  const denied = kind === 'denied';
  return reply
    .code(denied ? 403 : 502)
    .header('x-tunnel', denied ? 'denied' : 'failed')
    .send({ kind, message });
}
