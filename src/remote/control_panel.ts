import { stringifyJson } from '../platform/bigint_json';
import type { HttpRequest } from '../platform/network';
import { platform } from '../platform/platform';
import { isJsonObject, type JsonObject } from '../text/lenient_json';
import { bodyText } from './body_text';
import { parseServerJson } from './json';
import { sessionStore } from './session_store';

const ACCEPT = { Accept: 'application/json,*/*' };
const JSON_BODY = { 'Content-Type': 'application/json' };

/** The authorization of a request: undefined for the signed-in user's token, "" for none. */
type Token = string | undefined;

/** The body of a request, or null. Some servers don't read the body of a DELETE. */
type Body = JsonObject | null;

/**
 * The control panel's API. Calls resolve with any readable reply, even an error (`ok: false` with a
 * `statusCode`) or a success without valid JSON (null). They reject if no reply arrives.
 */
export const controlPanel = {
  getJson: (path: string, token?: Token) => call('GET', path, { token, timeoutMs: 18_000 }),
  postJson: (path: string, body: Body, token?: Token) =>
    call('POST', path, { body, token, timeoutMs: 22_000 }),
  patchJson: (path: string, body: Body, token?: Token) =>
    call('PATCH', path, { body, token, timeoutMs: 22_000 }),
  deleteJson: (path: string, body: Body, token?: Token) =>
    call('DELETE', path, { body, token, timeoutMs: 20_000 }),
  /** A request without authorization. */
  postPublicJson: (path: string, body: JsonObject) => controlPanel.postJson(path, body, ''),

  async isAuthenticated(): Promise<boolean> {
    return (await sessionStore.read()) !== null;
  },
};

interface Call {
  readonly body?: Body;
  readonly token: Token;
  readonly timeoutMs: number;
}

async function call(
  method: HttpRequest['method'],
  path: string,
  { body, token, timeoutMs }: Call,
): Promise<JsonObject | null> {
  const url = urlOf(path);
  const reply = await platform.network.http({
    method,
    url: url.href,
    headers: {
      ...ACCEPT,
      // Shown in the user's list of signed-in devices.
      'User-Agent': `KestroChat/1.0 (${platform.device.systemVersion})`,
      ...(body && JSON_BODY),
      ...authorization(url, token ?? (await sessionStore.read())?.token),
    },
    ...(body && { body: stringifyJson(body) }),
    timeoutMs,
  });
  const text = bodyText(reply);
  const result = parseBody(text);
  if (reply.status >= 200 && reply.status < 300) {
    return result;
  }
  return { ...(result ?? { raw: text }), ok: false, statusCode: reply.status };
}

function urlOf(path: string): URL {
  const isAbsolute = /^https?:\/\//.test(path);
  const base = `${platform.network.servers.api}/v1/cp`;
  return new URL(isAbsolute ? path : `${base}${path.startsWith('/') ? '' : '/'}${path}`);
}

/**
 * Returns the authorization header. The user's token is sent only to the API server, whatever URL is
 * called.
 */
function authorization(url: URL, token: Token): Record<string, string> {
  const isOwnServer = url.origin === new URL(platform.network.servers.api).origin;
  return token && isOwnServer ? { Authorization: `Bearer ${token}` } : {};
}

/** Returns null for invalid JSON. */
function parseBody(text: string): JsonObject | null {
  try {
    const value = parseServerJson(text);
    return isJsonObject(value) ? value : { ok: true, data: value };
  } catch {
    return null;
  }
}
