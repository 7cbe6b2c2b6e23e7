/*
 * Handles sign-in and registration through form posts. Both routes share one handler: it reads the
 * form, lets the route find or create the account, begins a session and puts the token in the
 * reply. Refusals become an error message in the reply body.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { Refusal } from '../protocol/refusal';
import type { Account } from '../state/accounts';
import type { ServiceState } from '../state/service_state';
import { authenticate, register, signIn } from './control_panel/sign_in';
import { formOf } from './forms';

/** The older API to sign in, which clients use as a fallback. It always replies with status 200. */
export function serveFormSignIn(http: FastifyInstance, state: ServiceState): void {
  type FindAccount = (field: (name: string) => string, request: FastifyRequest) => Account;
  const serve = (path: string, findAccount: FindAccount) =>
    http.post(path, (request: FastifyRequest) => {
      const form = formOf(request);
      try {
        // A missing field reads as an empty string, so the checks in `authenticate` and `register`
        // deal with it.
        const account = findAccount((name) => form.get(name) ?? '', request);
        const { accountId: id, username: name, email, avatarIndex } = account;
        const token = signIn(state, account, request);
        return { status: 'ok', user: { id, name, email, avatarIndex, token } };
      } catch (error) {
        // Only refusals are meant for the client. Other errors go on to Fastify, which answers
        // with an error status.
        if (!(error instanceof Refusal)) throw error;
        return { status: 'error', message: error.code };
      }
    });

  serve('/users/auth/login.php', (field, request) =>
    authenticate(state, { email: field('email'), password: field('password') }, request),
  );
  // The shared handler also signs the new account in, unlike the control panel's registration,
  // which returns no token.
  serve('/users/auth/register.php', (field) =>
    register(state, {
      username: field('name'),
      email: field('email'),
      password: field('password'),
    }),
  );
}
