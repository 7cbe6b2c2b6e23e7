import type { BoxValue } from '../platform/boxes';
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
export const CpApiService = {
  getJson: (path: string) => call('GET', path, { timeoutMs: 18_000 }),
  postJson: (path: string, body: Data) => call('POST', path, { body, timeoutMs: 22_000 }),
  patchJson: (path: string, body: Data) => call('PATCH', path, { body, timeoutMs: 22_000 }),
  deleteJson: (path: string) => call('DELETE', path, { timeoutMs: 20_000 }),
  /** Says nothing of who is signed in. */
  postPublicJson: (path: string, body: Data) =>
    call('POST', path, { body, timeoutMs: 22_000, anonymous: true }),

  /** What lets the signed-in user enter a room under a protected name of theirs. */
  async issueNameToken(nameId: string): Promise<string | null> {
    const id = nameId.trim();
    if (!id) {
      return null;
    }
    const result = await CpApiService.postJson(`/names/${encodeURIComponent(id)}/token`, {});
    return result?.ok === true ? textOf(result.token) || null : null;
  },

  async readToken(): Promise<string | null> {
    return textOf((await readSession()).token) || null;
  },

  async readUserId(): Promise<string | null> {
    const session = await readSession();
    return textOf(session.id ?? session.user_id) || null;
  },

  async isAuthenticated(): Promise<boolean> {
    return (await CpApiService.readToken()) !== null;
  },
};

interface Call {
  readonly body?: Data;
  readonly timeoutMs: number;
  readonly anonymous?: boolean;
}

async function call(
  method: HttpRequest['method'],
  path: string,
  { body, timeoutMs, anonymous = false }: Call,
): Promise<Data | null> {
  const url = urlOf(path);
  const reply = await platform.network.http({
    method,
    url: url.href,
    headers: {
      ...ACCEPT,
      ...(body && JSON_BODY),
      ...(!anonymous && (await authorization(url))),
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
  const token = await CpApiService.readToken();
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

/** The session of the signed-in user, as the account keeps it. */
async function readSession(): Promise<Data> {
  const stored: BoxValue | undefined = (await platform.boxes.openSecret('auth_box')).read(
    'session',
  );
  return mapOf(typeof stored === 'string' ? parse(stored) : stored);
}

/** undefined for what is no JSON. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
