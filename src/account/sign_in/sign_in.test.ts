/*
 * Checks signing in by password or emailed code, and registering, against a table of fake server
 * replies. A test fills `answers` by path ending, calls a sign-in function, and compares the
 * returned message (undefined means success) and the name in `account`. The table is looked up at
 * each request, so a test can change the server's behaviour between two calls. `account` and
 * `pendingEmailCode` are shared by all the tests, so what one leaves behind can reach the next.
 */
import { beforeEach, expect, test } from 'vitest';
import { en } from '../../i18n/en';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { type HttpReply, NetworkFailure } from '../../platform/network';
import { setPlatform } from '../../platform/platform';
import { account } from '../account';
import { pendingEmailCode } from './pending_email_code';
import { createCodeSignIn, passwordSignIn, register } from './sign_in';

const NO_ANSWER = en.account_no_answer;
const INCOMPLETE = en.account_session_invalid;

let device: FakePlatform;
let answers: Record<string, () => HttpReply>;

const unreachable = () => {
  throw new NetworkFailure('unreachable', '');
};

beforeEach(async () => {
  device = fakePlatform();
  setPlatform(device);
  // Signs out whoever the test before has signed in; otherwise a check of `account.user` could
  // pass or fail because of that user.
  await account.clearLocalData();
  answers = { '/me': () => reply({ ok: true, data: { id: 5, username: 'Amal' } }) };
  device.network.onHttp = ({ url }) => {
    // The first key that ends the URL wins, so one key must not be the ending of another. A path
    // without a key behaves like a lost connection, not like a 404.
    const end = Object.keys(answers).find((path) => url.endsWith(path));
    return end ? answers[end]!() : unreachable();
  };
});

/**
 * Here the code sits inside an object, while other replies give `error` as plain text. Both forms
 * have to be understood.
 */
const refused = { ok: false, error: { code: 'INVALID_CREDENTIALS' } };
const user = { id: 6, name: 'Omar' };

test('a user who signed in through the old API stays signed in, even if the new API rejects the session', async () => {
  // With `/me` refusing as well, the name can come from nowhere but the `login.php` reply, and it
  // has to survive all three reloads below.
  const refusal = () => reply({ ok: false, error: 'NOT_AUTHENTICATED' }, 401);
  answers = {
    '/email/login': refusal,
    '/me': refusal,
    '/entitlements': refusal,
    '/login.php': () => reply({ status: 'ok', token: 'T', data: user }),
  };
  expect(await passwordSignIn('a@b.c', 'password')).toBeUndefined();
  await account.refreshAfterChange();
  await account.open();
  await account.refresh();
  expect(account.user?.name).toBe('Omar');
});

// Each row gives the replies of `/auth/email/login` and `/auth/login.php`, then the expected
// message and name. `/me` answers with Amal in every row, so Omar shows that the user data of the
// second reply was used. In the row with two incomplete parts, the null id and the empty token
// must not spoil the values given elsewhere. A readable refusal beside an HTML page gives
// `en.refused`, not `NO_ANSWER`.
test.each([
  ['the token', { ok: true, token: 'T' }, undefined, undefined, 'Amal'],
  ['the token in data', { ok: true, data: { token: 'T' } }, undefined, undefined, 'Amal'],
  ['no token', { ok: true }, undefined, INCOMPLETE, undefined],
  ['errors from both APIs', refused, { status: 'error', message: 'No' }, en.invalid_credentials],
  [
    'a different error code for a wrong password',
    { ok: false, error: 'WRONG_PASSWORD' },
    { status: 'error', message: 'No' },
    en.invalid_credentials,
  ],
  [
    'a token only from the old API',
    '<html>',
    { status: 'ok', user: { ...user, token: 'T' } },
    undefined,
    'Omar',
  ],
  [
    'the token next to the user data',
    refused,
    { status: 'ok', token: 'T', data: user },
    undefined,
    'Omar',
  ],
  [
    'the user data in two incomplete parts',
    refused,
    {
      status: 'ok',
      token: 'T',
      data: { id: 6, username: 'omar_6' },
      user: { id: null, name: 'Omar', token: '' },
    },
    undefined,
    'Omar',
  ],
  ['the user data without a token', refused, { status: 'ok', user }, INCOMPLETE],
  ['an unknown error code', { ok: false, error: 'MAINTENANCE' }, '<html>', en.refused],
  ['only HTML pages', '<html>', '<html>', NO_ANSWER],
  ['nothing', undefined, undefined, NO_ANSWER],
])(
  'signs the user in with a password, or says why not, if the server sends %s',
  async (_what, panel, form, failure, name?) => {
    // Without a reply in the row the path stays out of the table, so a request to it throws.
    if (panel) answers['/auth/email/login'] = () => reply(panel);
    if (form) answers['/auth/login.php'] = () => reply(form);
    expect(await passwordSignIn('a@b.c', 'secret')).toBe(failure);
    expect(account.user?.name).toBe(name);
  },
);

test('if the connection is lost after a code was accepted, the user can sign in with the same code', async () => {
  answers['/auth/email/otp/verify'] = () => reply({ ok: true, token: 'T' });
  const me = answers['/me']!;
  answers['/me'] = unreachable;
  const signIn = createCodeSignIn('a@b.c');
  expect(await signIn('123456')).toBe(NO_ANSWER);
  // The code is used up on the server now and no new token comes, so the second call can succeed
  // only with what the first one obtained. That is why both calls go through the same `signIn`.
  answers['/auth/email/otp/verify'] = () => reply({ ok: false, error: 'OTP_NOT_FOUND' }, 400);
  answers['/me'] = me;
  expect(await signIn('123456')).toBeUndefined();
  expect(account.user?.name).toBe('Amal');
});

test.each([
  ['the code is sent', { ok: true }, 200, 'a@b.c'],
  ['the reply is lost', '<html>', 502, 'a@b.c'],
  ['a code was sent before', { ok: false, error: 'OTP_COOLDOWN' }, 429, 'a@b.c'],
  ["the server can't send codes", { ok: false, error: 'OTP_MAIL_UNAVAILABLE' }, 400, ''],
])(
  'asks for the code from the email only if the email may have been sent: %s',
  async (_case, answer, status, email) => {
    answers['/auth/email/otp/request'] = () => reply(answer, status);
    // `savePending` isn't awaited, but it sets the address before its first `await`, so the
    // address is there once `request` resolves.
    await pendingEmailCode.request('a@b.c');
    expect(pendingEmailCode.email).toBe(email);
    // This is exactly the lifetime of a code. Its expiry also empties the shared object for the
    // next row: an address left over would break the last one, which expects "".
    await device.clock.advance(600_000);
    expect(pendingEmailCode.email).toBe('');
  },
);

test('registering signs the user in, or reports that the email address is already taken', async () => {
  answers['/auth/email/register'] = () => reply({ ok: true });
  answers['/auth/email/login'] = () => reply({ ok: true, token: 'T' });
  const me = answers['/me']!;
  // Replaces itself on its first call, so one 502 is followed by normal replies. Registering has
  // to get over that single failure.
  answers['/me'] = () => {
    answers['/me'] = me;
    return reply('<html>Bad gateway</html>', 502);
  };
  expect(await register('Amal', 'a@b.c', '12345678')).toBeUndefined();
  expect(account.user?.name).toBe('Amal');
  answers['/auth/email/register'] = () => reply({ ok: false, error: 'EMAIL_EXISTS' }, 400);
  // The address is taken and the password doesn't fit it, so this is somebody else's account and
  // the message has to say so. With a login that works, the same `EMAIL_EXISTS` leads to a
  // sign-in, as the next test shows.
  answers['/auth/email/login'] = () => reply(refused, 400);
  expect(await register('Amal', 'a@b.c', '12345678')).toBe('This email is already registered');
});

test('signs in to the new account if the reply to the registration was lost', async () => {
  answers['/auth/email/register'] = () => reply({ error: 'GATEWAY_TIMEOUT' }, 504);
  answers['/auth/email/login'] = () => reply({ ok: true, token: 'T' });
  // The first request did create the account although its reply was a 504, so the old API finds
  // the address taken. That must not be reported as a failure.
  answers['/auth/register.php'] = () => reply({ status: 'error', message: 'EMAIL_EXISTS' });
  expect(await register('Amal', 'a@b.c', '12345678')).toBeUndefined();
  expect(account.user?.name).toBe('Amal');
  // Without this, the user from the first attempt would still be there and the last check would
  // prove nothing.
  await account.clearLocalData();
  // The next attempt to register signs in, too, if the reply to the first sign-in was also lost.
  answers['/auth/email/register'] = () => reply({ ok: false, error: 'EMAIL_EXISTS' }, 400);
  expect(await register('Amal', 'a@b.c', '12345678')).toBeUndefined();
  expect(account.user?.name).toBe('Amal');
});
