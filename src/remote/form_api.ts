import type { HttpReply } from '../platform/network';
import { platform } from '../platform/platform';
import { objectOf } from '../text/lenient_json';
import { bodyText } from './body_text';
import { StateFailure } from './failures';
import { readJson } from './json';
import { isVerdict } from './refusal';

type Fields = Readonly<Record<string, string>>;

/**
 * Sends a form to the API server's older scripts and returns what its JSON says: null for an empty
 * body, undefined for one that can't be read. Rejects when there is no answer, as which an error of
 * the server counts.
 */
export async function postForm(path: string, fields: Fields, timeoutMs = 20_000): Promise<unknown> {
  const reply = await platform.network.http({
    method: 'POST',
    url: `${platform.network.servers.api}/users/${path}`,
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(fields).toString(),
    timeoutMs,
  });
  return answerIn(reply);
}

/** Asks one of those that take everything in their address, which therefore is no place for secrets. */
export async function getForm(path: string, query: Fields): Promise<unknown> {
  const reply = await platform.network.http({
    method: 'GET',
    url: `${platform.network.servers.api}/users/${path}?${new URLSearchParams(query)}`,
    headers: {},
    timeoutMs: 15_000,
  });
  return answerIn(reply);
}

/**
 * What the answer to a form says. With a status from 400 on it is a refusal, whoever wrote it, such as a
 * proxy to which the picture is too large. From 500 on only the server's words make it one.
 */
export function answerIn(reply: HttpReply): unknown {
  const { status: statusCode } = reply;
  const answer = parseBody(reply);
  if (statusCode < 300) return answer;
  const refusal = { ...objectOf(answer), ok: false, statusCode };
  if (statusCode >= 400 && isVerdict(refusal)) return refusal;
  throw new StateFailure(`HTTP ${statusCode}`);
}

function parseBody(reply: HttpReply): unknown {
  try {
    const text = bodyText(reply);
    return text.trim() === '' ? null : readJson(text);
  } catch {
    return undefined;
  }
}
