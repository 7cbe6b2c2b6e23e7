/*
 * Fetches text with a GET request through the platform's network and reduces every failed request
 * to one short "GET failed" message, while the log gets the kind of failure.
 */
import { type HttpReply, NetworkFailure } from '../platform/network';
import { platform } from '../platform/platform';
import { bodyText } from './body_text';

/** An error whose string form is just its message. */
class HttpFailure extends Error {
  override toString(): string {
    return this.message;
  }
}

/** For public endpoints: resolves with the body of a reply with status 200, and rejects otherwise. */
export const plainHttp = {
  async get(url: string): Promise<string> {
    // Stays outside the try block, so an invalid URL rejects with the URL parser's own error and
    // nothing is sent.
    const { href } = new URL(url);
    let reply: HttpReply;
    try {
      reply = await platform.network.http({
        method: 'GET',
        url: href,
        headers: { 'User-Agent': 'KestroChat/1.0 (web)', Accept: 'application/json,*/*' },
        timeoutMs: 15_000,
      });
      if (reply.status === 200) {
        return bodyText(reply);
      }
    } catch (error) {
      const { kind, reason } = describeFailure(error);
      console.debug(`GET ${kind}: ${error}`);
      throw new HttpFailure(`GET failed: ${reason}`);
    }
    // Thrown after the try block, since the catch would otherwise wrap it again, as in "GET
    // failed: GET failed: HTTP 404".
    throw new HttpFailure(`GET failed: HTTP ${reply.status}`);
  },
};

/**
 * Four kinds of connection failure share one reason; anything unrecognized keeps its own text.
 */
function describeFailure(error: unknown): { kind: string; reason: string } {
  switch (error instanceof NetworkFailure ? error.kind : 'other') {
    case 'tls':
      return { kind: 'TLS error', reason: 'TLS Handshake error' };
    case 'refused':
    case 'unreachable':
    case 'dns':
    case 'reset':
      return { kind: 'SocketException', reason: 'Network unreachable' };
    default:
      return { kind: 'unknown error', reason: String(error) };
  }
}
