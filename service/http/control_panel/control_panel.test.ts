/*
 * Tests the account API over HTTP against one running service: signing in, sessions, purchases,
 * protected names and the older API. All tests share that service and its state, so accounts,
 * sessions and names left by one test are still there in the next. Some tests also reach into the
 * state directly, or connect a chat client, to set up a case or to see an effect outside the API.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type RunningService, startService } from '../../service';
import { dayFromToday } from '../../shared/days';
import { TestClient } from '../../test_client';
import { askPanel, signIn } from '../../test_panel';

let service: RunningService;
const mails: { to: string; text: string }[] = [];

beforeAll(async () => {
  service = await startService({ sendMail: (mail) => mails.push(mail) });
});
afterAll(() => service.close());

const ask = (method: string, path: string, body?: object, token?: string) =>
  askPanel(service, method, path, body, token);

/**
 * Takes the newest mail to the address, so an earlier code for the same address is ignored. Throws
 * if no mail was sent to it.
 */
const codeOf = (email: string) => mails.findLast(({ to }) => to === email)!.text.match(/\d{6}/)![0];

test('an e-mail code for signing in works only once, and becomes invalid after five wrong guesses', async () => {
  const verify = (email: string, code: string) =>
    ask('POST', '/auth/email/otp/verify', { email, code });
  await ask('POST', '/auth/email/otp/request', { email: 'new@example.com' });
  const again = await ask('POST', '/auth/email/otp/request', { email: 'new@example.com' });
  // The refused request doesn't invalidate the first code, which is used for signing in below.
  expect(again).toMatchObject({ ok: false, status: 400, error: 'OTP_COOLDOWN' });
  const code = codeOf('new@example.com');
  const { token } = await verify('new@example.com', code);
  expect((await ask('GET', '/me', undefined, token)).data).toMatchObject({ username: 'new' });
  // A used code is gone, so it is reported as not found rather than as wrong.
  expect((await verify('new@example.com', code)).error).toBe('OTP_NOT_FOUND');

  await ask('POST', '/auth/email/otp/request', { email: 'guessed@example.com' });
  for (let guess = 0; guess < 5; guess++) {
    expect((await verify('guessed@example.com', 'wrong')).error).toBe('OTP_INVALID');
  }
  // The sixth attempt has the right code and is still refused, which shows that the lock applies
  // to the code and not just to wrong guesses.
  expect((await verify('guessed@example.com', codeOf('guessed@example.com'))).error).toBe(
    'OTP_LOCKED',
  );
});

test("signing in with an e-mail code locks out a stranger who had registered the user's address", async () => {
  const email = 'owner@example.com';
  const password = 'known to a stranger';
  const enterByCode = async () => {
    await ask('POST', '/auth/email/otp/request', { email });
    return (await ask('POST', '/auth/email/otp/verify', { email, code: codeOf(email) })).token;
  };
  await ask('POST', '/auth/email/register', { username: 'Owner', email, password });
  const stranger = await signIn(service, email, password);
  await ask('POST', '/names', { nickname: 'Stranger' }, stranger);
  const { nameId } = service.state.names.findByNickname('Stranger')!;
  const { token: nameToken } = await ask('POST', `/names/${nameId}/token`, {}, stranger);
  const client = await TestClient.connect(service);
  // The stranger also holds an open connection, authenticated with a token for a name of the
  // account. Ending only the HTTP sessions would leave it running.
  expect((await client.request('AUTH', { nameToken })).op).toBe('AUTH_OK');

  const owner = await enterByCode();
  // Polled, because the client notices the closed connection some time after the reply to the
  // owner.
  await expect.poll(() => client.closed).toBe(true);
  expect((await ask('GET', '/me', undefined, stranger)).status).toBe(401);
  // Without a token in the result, signing in has failed: the stranger's password no longer works.
  expect(await signIn(service, email, password)).toBeUndefined();

  // Signing in with another code keeps the password that the owner has set.
  const change = { currentPassword: '', newPassword: 'their own' };
  // The account has no password at this point, so the service doesn't check the current one.
  await ask('POST', '/auth/password/change', change, owner);
  // Moves the clock a minute ahead, since another code requested right after the first meets the
  // cooldown.
  vi.setSystemTime(Date.now() + 60_000);
  await enterByCode();
  // Without this, the following tests would run with the changed clock.
  vi.useRealTimers();
  expect(await signIn(service, email, change.newPassword)).toBeTruthy();
});

test('a session can be ended from another device, but only by the same account', async () => {
  // The addresses differ only in capitals, so both sessions belong to one account.
  const [phone, lost] = [
    await signIn(service, 'lina@example.com', 'lina-1234'),
    await signIn(service, 'LINA@example.com', 'lina-1234'),
  ];
  const stranger = await signIn(service, 'sultan@example.com', 'sultan-1234');
  const { items } = (await ask('GET', '/auth/sessions', undefined, phone)).data;
  // The list was requested by the phone, so the session that isn't current is the lost device.
  const { sessionId } = items.find(({ current }: { current: boolean }) => !current);
  const revoke = (token: string) => ask('POST', '/auth/sessions/revoke', { sessionId }, token);
  // Only the account's own sessions are searched, so even a valid id of somebody else's session
  // isn't found.
  expect((await revoke(stranger)).error).toBe('SESSION_NOT_FOUND');
  expect((await revoke(phone)).ok).toBe(true);
  expect((await ask('GET', '/me', undefined, lost)).status).toBe(401);
  expect((await ask('GET', '/me', undefined, phone)).status).toBe(200);
});

test("until a purchase expires, it can be bound to any of the account's names with a sufficient tier", async () => {
  const token = await signIn(service, 'sultan@example.com', 'sultan-1234');
  // Turns a reply without an error into 'bound', so that each case below fits on one line.
  const bind = async (serviceId: number, nameId: number | null) =>
    (await ask('PATCH', `/account-services/${serviceId}/bind`, { nameId }, token)).error ?? 'bound';
  // Set directly in the state, so that the refusal below doesn't depend on the tier this name had
  // before.
  service.state.names.get(104)!.tier = 3;
  expect(await bind(71, 104)).toBe('NAME_TIER_TOO_LOW');
  expect(await bind(71, 102)).toBe('NOT_FOUND');
  expect(await bind(72, 101)).toBe('SERVICE_EXPIRED');
  expect(await bind(73, 101)).toBe('SERVICE_NOT_BINDABLE');
  // Binding to null releases the purchase from its name, which the missing boundNameId below
  // confirms.
  expect(await bind(71, null)).toBe('bound');
  const { accountServices, summary } = (await ask('GET', '/entitlements', undefined, token)).data;
  expect(accountServices[0].boundNameId).toBeUndefined();
  expect(summary).toMatchObject({ names: 2, rooms: 2, activeTimed: 3, expiredTimed: 2 });
});

test('accounts can also be registered and used through the older API', async () => {
  // The older API takes form fields instead of JSON; fetch sets the matching content type for
  // URLSearchParams.
  const post = async (path: string, fields: Record<string, string>) =>
    (
      await fetch(`${service.url}/users/auth/${path}`, {
        method: 'POST',
        body: new URLSearchParams(fields),
      })
    ).json();
  const omar = { email: 'omar@example.com', password: 'long enough' };
  const { user } = await post('register.php', { name: 'Omar', ...omar });
  // A token from the older API is accepted by the newer one, so both work on the same accounts.
  expect((await ask('GET', '/me', undefined, user.token)).data.email).toBe(omar.email);
  expect((await post('login.php', omar)).user.id).toBe(user.id);
  expect(await post('login.php', { ...omar, password: 'wrong' })).toMatchObject({
    status: 'error',
    message: 'INVALID_CREDENTIALS',
  });
});

test('an account can protect a few names for free, unless they are in use', async () => {
  const token = await signIn(service, 'dalia@example.com', 'dalia-1234');
  const protect = async (nickname: string) =>
    (await ask('POST', '/names', { nickname }, token)).error;
  const falcon = await TestClient.enter(service, 'Falcon', '2001');
  // The zero-width space inside the name doesn't make it a different name.
  expect(await protect('fal\u200bcon')).toBe('NAME_ACTIVE_ELSEWHERE');
  await falcon.disconnect();
  // A lost connection isn't enough to free the name. It stays in use until the member returns and
  // leaves the room, as the next steps do.
  expect(await protect('Falcon')).toBe('NAME_ACTIVE_ELSEWHERE');
  const back = await TestClient.enter(service, 'Falcon', '2001');
  await back.request('ROOM_LEAVE');
  await back.disconnect();
  expect(await protect('Falcon')).toBeUndefined();
  // An invisible separator and capitals still give the same name, which is now protected.
  expect(await protect('\u2063FALCON')).toBe('NAME_ALREADY_EXISTS');

  // Members need a protected name to send photos.
  const { password: namePassword } = service.state.names.findByNickname('Falcon')!;
  const passwords = { namePassword, roomPassword: 'jasmine' };
  const member = await TestClient.enter(service, 'Falcon', '2002', passwords);
  const photo = await member.request('CHAT_SEND', { text: '', mediaUrl: '/a.png' });
  expect(photo.data.code).toBeUndefined();
  await member.disconnect();

  // Bought names don't count towards the limit.
  service.state.accounts.get(4203)!.names.set(105, dayFromToday(30));
  // Falcon and these four make five free names, so E is the sixth. If the bought name counted too,
  // D would already be refused.
  for (const nickname of ['A', 'B', 'C', 'D']) expect(await protect(nickname)).toBeUndefined();
  expect(await protect('E')).toBe('TOO_MANY_NAMES');
});

test('a test can replace or drop a reply after the request was carried out', async () => {
  const token = await signIn(service, 'lina@example.com', 'lina-1234');
  // A string replaces the reply, null drops it, and undefined lets it through unchanged.
  service.replies.intercept = async (request) => (request.endsWith('/logout') ? null : '<html>');
  expect(await (await fetch(`${service.url}/v1/cp/me`)).text()).toBe('<html>');
  await expect(ask('POST', '/auth/logout', {}, token)).rejects.toThrow();
  service.replies.intercept = async () => undefined;
  // The token is invalid although the client never got a reply, so the logout itself was carried
  // out.
  expect((await ask('GET', '/me', undefined, token)).status).toBe(401);
});
