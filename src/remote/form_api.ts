import type { HttpReply } from '../platform/network';
import { platform } from '../platform/platform';
import { objectOf } from '../text/lenient_json';
import { bodyText } from './body_text';
import { OperationFailure } from './failures';
import { parseServerJson } from './json';
import { isConclusive } from './refusal';

type Fields = Readonly<Record<string, string>>;

/**
 * Sends a form to one of the API server's older scripts. Resolves with the JSON of the reply: null if
 * the body is empty, undefined if it is invalid. Rejects if no reply arrives, or if `readFormReply`
 * throws.
 */
export async function postForm(path: string, fields: Fields, timeoutMs = 20_000): Promise<unknown> {
  const reply = await platform.network.http({
    method: 'POST',
    url: `${platform.network.servers.api}/users/${path}`,
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(fields).toString(),
    timeoutMs,
  });
  return readFormReply(reply);
}

/** Calls a script that takes its parameters in the URL. They must not contain secrets. */
export async function getForm(path: string, query: Fields): Promise<unknown> {
  const reply = await platform.network.http({
    method: 'GET',
    url: `${platform.network.servers.api}/users/${path}?${new URLSearchParams(query)}`,
    headers: {},
    timeoutMs: 15_000,
  });
  return readFormReply(reply);
}

/**
 * Reads the reply to a form. Any status from 400 to 499 is an error reply, even from a proxy that
 * rejects a large picture. From status 500 on, a reply counts only if it has an error code. Throws if
 * the reply leaves the result open, also after a redirect or if the error code means a timeout.
 */
export function readFormReply(reply: HttpReply): unknown {
  const { status: statusCode } = reply;
  const answer = parseBody(reply);
  if (statusCode < 300) return answer;
  const refusal = { ...objectOf(answer), ok: false, statusCode };
  if (statusCode >= 400 && isConclusive(refusal)) return refusal;
  throw new OperationFailure(`HTTP ${statusCode}`);
}

function parseBody(reply: HttpReply): unknown {
  try {
    const text = bodyText(reply);
    return text.trim() === '' ? null : parseServerJson(text);
  } catch {
    return undefined;
  }
}
