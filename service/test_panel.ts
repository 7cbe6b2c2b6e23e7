import type { RunningService } from './service';

/** Returns the token that authenticates the account's requests. */
export async function signIn(
  service: Pick<RunningService, 'url'>,
  email: string,
  password: string,
): Promise<string> {
  return (await askPanel(service, 'POST', '/auth/email/login', { email, password })).token;
}

/** Sends a request to the API for accounts. */
export async function askPanel(
  service: Pick<RunningService, 'url'>,
  method: string,
  path: string,
  body?: object,
  token = '',
) {
  const reply = await fetch(`${service.url}/v1/cp${path}`, {
    method,
    headers: {
      ...(body && { 'content-type': 'application/json' }),
      authorization: `Bearer ${token}`,
    },
    ...(body && { body: JSON.stringify(body) }),
  });
  return { status: reply.status, ...(await reply.json()) };
}
