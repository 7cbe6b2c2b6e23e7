import type { IncomingHttpHeaders, OutgoingHttpHeaders } from 'node:http';
import type { Readable } from 'node:stream';
import type { FastifyInstance, FastifyReply } from 'fastify';
import { admit } from './admission';
import { Failure } from './failure';
import type { Limits } from './limits';
import type { Targets } from './targets';
import { requestUpstream } from './upstream';

const FORWARDED_PREFIX = 'x-send-';
/**
 * Headers that describe the gateway's own connection: pages can't set them. Some servers read `_`
 * in a header name as `-`.
 */
const CONNECTION_HEADERS =
  /^(host|connection|keep-alive|te|trailer|transfer-encoding|content-length|accept-encoding|upgrade|expect|proxy-.*|forwarded|x-forwarded-.*|x-real-ip)$/;

/** Forwards requests to the service's servers, which a page can't reach itself. */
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
    const abort = new AbortController();
    reply.raw.once('close', () => abort.abort());
    const body = request.body as Readable | undefined;
    try {
      const upstreamReply = await admit(request, reply, limits, (url) =>
        requestUpstream(url, {
          method: request.method,
          headers: {
            ...headersToSend(request.headers),
            ...(body && bodyLengthHeader(request.headers)),
          },
          body,
          signal: abort.signal,
          client: request.ip,
          getHostSource: targets.serviceHostSource,
        }),
      );
      for (const name of ['content-type', 'content-encoding']) {
        const value = upstreamReply.headers[name];
        if (value) reply.header(name, value);
      }
      return reply.code(upstreamReply.statusCode!).header('x-tunnel', 'reply').send(upstreamReply);
    } catch (error) {
      body?.unpipe().resume();
      return sendFailure(reply, Failure.from(error));
    }
  });
}

function headersToSend(headers: IncomingHttpHeaders): OutgoingHttpHeaders {
  const sent: OutgoingHttpHeaders = {};
  for (const [name, value] of Object.entries(headers)) {
    if (!name.startsWith(FORWARDED_PREFIX)) continue;
    const targetName = name.slice(FORWARDED_PREFIX.length);
    if (!CONNECTION_HEADERS.test(targetName.replaceAll('_', '-'))) sent[targetName] = value;
  }
  // The reply is passed on unchanged, so the server may only compress it if the page's browser supports that.
  sent['accept-encoding'] = /\bgzip\b/.test(String(headers['accept-encoding']))
    ? 'gzip'
    : 'identity';
  return sent;
}

/**
 * The header that marks the end of the body. Without it, Node sends the bodies of some methods
 * without framing, and the server would read them as a second request.
 */
function bodyLengthHeader({ 'content-length': length }: IncomingHttpHeaders): OutgoingHttpHeaders {
  return length === undefined ? { 'transfer-encoding': 'chunked' } : { 'content-length': length };
}

export function sendFailure(reply: FastifyReply, { kind, message }: Failure): FastifyReply {
  const denied = kind === 'denied';
  return reply
    .code(denied ? 403 : 502)
    .header('x-tunnel', denied ? 'denied' : 'failed')
    .send({ kind, message });
}
