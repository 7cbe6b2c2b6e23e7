import type { FastifyRequest } from 'fastify';
import { text } from '../../protocol/fields';
import { Refusal } from '../../protocol/refusal';
import type { Origin } from '../../rooms/member';
import type { Account } from '../../state/accounts';
import type { ServiceState } from '../../state/service_state';
import { endSessions } from './end_sessions';
import type { ControlPanel } from './panel';

const email = text(200);
const password = text(200);

export function serveSignIn(panel: ControlPanel): void {
  const { state } = panel;

  panel.forAnybody('POST', '/auth/email/login', { email, password }, ({ request, fields }) => ({
    token: signIn(state, authenticate(state, fields, request), request),
  }));

  panel.forAnybody(
    'POST',
    '/auth/email/register',
    { username: text(60), email, password },
    ({ fields }) => {
      register(state, fields);
      return undefined;
    },
  );

  panel.forAnybody('POST', '/auth/email/otp/request', { email }, ({ request, fields }) => {
    const address = readEmail(fields.email);
    state.rateLimits.require({ nameId: address, origin: originOf(request) }, 'mail');
    state.signInCodes.send(address);
    return undefined;
  });

  // Access to the mailbox proves who owns the address. A new address gets its account here.
  panel.forAnybody(
    'POST',
    '/auth/email/otp/verify',
    { email, code: text(6) },
    ({ request, fields }) => {
      const address = readEmail(fields.email);
      state.signInCodes.use(address, fields.code);
      const account =
        state.accounts.findByEmail(address) ??
        state.accounts.create({
          username: address.slice(0, address.indexOf('@')),
          email: address,
          password: '',
        });
      if (!account.isEmailVerified) revokeUnverifiedAccess(panel, account);
      return { token: signIn(state, account, request) };
    },
  );
}

/** Removes the password and ends all sessions: a stranger may have registered the address before its owner. */
function revokeUnverifiedAccess(panel: ControlPanel, account: Account): void {
  account.isEmailVerified = true;
  account.password = '';
  endSessions(panel, account, () => true);
}

/** Browsers send no device id here, so the user agent distinguishes those at the same address. */
export const originOf = ({ ip, headers }: FastifyRequest): Origin => ({
  address: ip,
  device: headers['user-agent'] ?? '',
});

/** Returns the account with this e-mail address and password. Throws if no account matches. */
export function authenticate(
  { accounts, passwordThrottle }: ServiceState,
  { email, password }: Pick<Registration, 'email' | 'password'>,
  request: FastifyRequest,
): Account {
  const account = accounts.findByEmail(email);
  const isRight = () => password !== '' && account?.password === password;
  const secret = `account ${account?.accountId}`;
  if (!account || !passwordThrottle.check(secret, originOf(request), password, isRight)) {
    throw new Refusal('INVALID_CREDENTIALS');
  }
  return account;
}

interface Registration {
  username: string;
  email: string;
  password: string;
}

export function register(
  state: ServiceState,
  { username, email, password }: Registration,
): Account {
  if (username.trim().length < 2 || password.length < 8) throw new Refusal('INVALID_INPUT');
  return state.accounts.create({
    username: username.trim(),
    email: readEmail(email),
    password,
  });
}

/** Signs the account in on the device that sends the request. Returns the token of the session. */
export function signIn(
  { accountSessions }: ServiceState,
  { accountId }: Account,
  { headers, ip }: FastifyRequest,
): string {
  return accountSessions.begin(accountId, { userAgent: headers['user-agent'] ?? '', lastIp: ip })
    .token;
}

function readEmail(typed: string): string {
  const address = typed.trim().toLowerCase();
  if (!/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(address)) throw new Refusal('INVALID_INPUT');
  return address;
}
