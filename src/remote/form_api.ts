import { platform } from '../platform/platform';
import { type Data, isMap } from '../text/lenient';
import { bodyText } from './body_text';

/** Sends a form to the API server's older scripts; null for an answer that says nothing. */
export async function postForm(path: string, fields: Record<string, string>): Promise<Data | null> {
  const reply = await platform.network.http({
    method: 'POST',
    url: `${platform.network.servers.api}/users/${path}`,
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(fields).toString(),
    timeoutMs: 20_000,
  });
  if (reply.status !== 200) return null;
  try {
    const answer = JSON.parse(bodyText(reply));
    return isMap(answer) ? answer : null;
  } catch {
    return null;
  }
}
