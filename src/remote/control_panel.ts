import type { HttpRequest } from '../platform/network';
import { platform } from '../platform/platform';
import { type Data, isMap, mapOf, textOf } from '../text/lenient';
import { bodyText } from './body_text';

const ACCEPT = { Accept: 'application/json,*/*' };
const JSON_BODY = { 'Content-Type': 'application/json' };

/**
 * The control panel's API. Every reply is a result, with `ok` false and the `statusCode` for a
 * refusal, and null for a success that says nothing; only the want of a reply is a failure.
 */
export const controlPanel = {
  getJson: (path: string) => call('GET', path, { timeoutMs: 18_000 }),
  postJson: (path: string, body: Data) => call('POST', path, { body, timeoutMs: 22_000 }),

  /** What lets the signed-in user enter a room under a protected name of theirs. */
  async issueNameToken(nameId: number): Promise<string | null> {
    const result = await controlPanel.postJson(`/names/${nameId}/token`, {});
    return result?.ok === true ? textOf(result.token) || null : null;
  },

  async isAuthenticated(): Promise<boolean> {
    return (await readToken()) !== '';
  },
};

interface Call {
  readonly body?: Data;
  readonly timeoutMs: number;
}

async function call(
  method: HttpRequest['method'],
  path: string,
  { body, timeoutMs }: Call,
): Promise<Data | null> {
  const url = urlOf(path);
  const reply = await platform.network.http({
    method,
    url: url.href,
    headers: {
      ...ACCEPT,
      ...(body && JSON_BODY),
      ...(await authorization(url)),
    },
    ...(body && { body: JSON.stringify(body) }),
    timeoutMs,
  });
  const text = bodyText(reply);
  const result = decode(text);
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

/** The user's token is for the API server alone, whatever address is called. */
async function authorization(url: URL): Promise<Record<string, string>> {
  const token = await readToken();
  const isOwnServer = url.origin === new URL(platform.network.servers.api).origin;
  return token && isOwnServer ? { Authorization: `Bearer ${token}` } : {};
}

function decode(text: string): Data | null {
  const value = parse(text);
  if (value === undefined) {
    return null;
  }
  return isMap(value) ? value : { ok: true, data: value };
}

/** "" while nobody is signed in. */
async function readToken(): Promise<string> {
  const session = (await platform.boxes.openSecret('auth_box')).read('session');
  return textOf(mapOf(typeof session === 'string' ? parse(session) : session).token);
}

/** undefined for what is no JSON. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
