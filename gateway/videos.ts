import type { IncomingMessage } from 'node:http';
import type { FastifyInstance } from 'fastify';
import { admit } from './admission';
import { Failure } from './failure';
import { sendFailure } from './http_tunnel';
import type { Limits } from './limits';
import type { Targets } from './targets';
import { requestUpstream } from './upstream';

/** Headers that tell a player which part it has received, and whether the video has changed. */
const FORWARDED_HEADERS = [
  'accept-ranges',
  'content-length',
  'content-range',
  'etag',
  'last-modified',
];

/** Matches the first type only, without parameters: if there are several, browsers use the last one. */
const VIDEO_TYPE = /^(video\/[\w.+-]+)\s*(;|$)/i;

/** Ends endless streams. If a long video is cut off, the player requests the rest. */
const MAX_PART_MS = 3_600_000;

/** Forwards videos from the service and the web, in the byte ranges that players request. */
export function serveVideos(app: FastifyInstance, targets: Targets, limits: Limits): void {
  app.get<{ Querystring: { url?: string } }>('/video', async (request, reply) => {
    reply.headers({
      // A video that is opened directly may play, but do nothing else. A
      // `sandbox` directive would prevent it from playing.
      'content-security-policy': "default-src 'none'; media-src 'self'",
      'cross-origin-resource-policy': 'same-origin',
      'x-content-type-options': 'nosniff',
    });
    const abort = new AbortController();
    reply.raw.once('close', () => abort.abort());
    const { range } = request.headers;
    try {
      const upstreamReply = await admit(request, reply, limits, (url) =>
        requestUpstream(url, {
          headers: { accept: 'video/*', ...(range && { range }) },
          signal: AbortSignal.any([abort.signal, AbortSignal.timeout(MAX_PART_MS)]),
          client: request.ip,
          getHostSource: targets.mediaHostSource,
        }),
      );
      const { statusCode = 0, headers } = upstreamReply;
      const [, type] = VIDEO_TYPE.exec(headers['content-type'] ?? '') ?? [];
      const isLaterPart = statusCode === 206 && /^bytes=0*[1-9]/.test(range ?? '');
      if (
        ![200, 206].includes(statusCode) ||
        !type ||
        !(isLaterPart || (await isVideo(upstreamReply)))
      ) {
        upstreamReply.destroy();
        throw new Failure('other', `No video: the server answered ${statusCode}`);
      }
      for (const name of FORWARDED_HEADERS) if (headers[name]) reply.header(name, headers[name]);
      return reply
        .code(statusCode)
        .type(type)
        .header('cache-control', 'private, max-age=86400')
        .send(upstreamReply);
    } catch (error) {
      return sendFailure(reply, Failure.from(error));
    }
  });
}

/**
 * Whether a reply is really a video, and not a playlist with a video's content type, which would make the
 * phone request each part directly from other sites. Playlists are text, and no video starts like text.
 */
async function isVideo(upstreamReply: IncomingMessage): Promise<boolean> {
  for await (const start of upstreamReply.iterator({ destroyOnReturn: false })) {
    upstreamReply.unshift(start);
    return start[0] < 0x09 || start[0] === 0x1a;
  }
  return false;
}
