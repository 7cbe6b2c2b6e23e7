/*
 * Drives `Sessions` and the shared `account` through a fake platform whose network handler plays
 * the server. Each test installs its own device, signs in with `T1`, then checks the returned
 * message or the list. The first test's handler remembers the password, so its replies depend on
 * earlier requests.
 */
import { expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { setPlatform } from '../../platform/platform';
import { account } from '../account';
import { Sessions } from './sessions';

vi.mock('../../ui/snack_bars');

test('recognizes that the password was changed if the reply to the change was lost', async () => {
  const device = fakePlatform();
  setPlatform(device);
  let password = 'first-one';
  // One entry for each change request. The first call uses two, for its own request and for the
  // check with the new password, and stays unanswered. The third lets the repeated call succeed,
  // which tries `other-one` as the current password first.
  const lost = [true, true, false];
  device.network.onHttp = ({ method, url, body }) => {
    if (method === 'GET') return reply({ ok: true, data: url.endsWith('/me') ? { id: 1 } : {} });
    const { currentPassword, newPassword } = JSON.parse(String(body));
    const isRight = currentPassword === password;
    if (isRight) password = newPassword;
    // The new password is already in force here, so the 502 loses nothing but the reply. A GET
    // returns earlier and uses up no entry.
    if (lost.shift()) return reply('<html>Bad gateway</html>', 502);
    return reply({ ok: isRight, error: isRight ? undefined : 'CURRENT_PASSWORD_WRONG' });
  };
  await account.signIn('T1');
  const sessions = new Sessions();
  expect(await sessions.changePassword('first-one', 'other-one')).toBe(en.request_unanswered);
  expect(await sessions.changePassword('first-one', 'other-one')).toBeUndefined();
  // If only one reply is lost, the change is recognized immediately.
  lost.unshift(true);
  expect(await sessions.changePassword('other-one', 'third-one')).toBeUndefined();
  // The password is `third-one` by now, so `other-one` is refused.
  expect(await sessions.changePassword('other-one', 'fourth-one')).toBe(en.account_password_wrong);
});

// `PASSWORD_TOO_WEAK` has no entry in `byCode` and gets the fallback text; the other codes blame
// the current password.
test.each([
  ['WRONG_PASSWORD', en.account_password_wrong],
  ['INVALID_PASSWORD', en.account_password_wrong],
  ['INVALID_CREDENTIALS', en.account_password_wrong],
  ['INVALID_LOGIN', en.account_password_wrong],
  ['PASSWORD_TOO_WEAK', en.profile_center_password_check],
])(
  'if a password change is rejected with %s, the message says which password is the problem',
  async (error, message) => {
    const device = fakePlatform();
    setPlatform(device);
    device.network.onHttp = ({ method }) =>
      method === 'GET' ? reply({ ok: true, data: { id: 1 } }) : reply({ ok: false, error }, 400);
    await account.signIn('T1');
    expect(await new Sessions().changePassword('first-one', 'other-one')).toBe(message);
  },
);

test('the list of signed-in devices is empty if the server sends none', async () => {
  const device = fakePlatform();
  setPlatform(device);
  device.network.onHttp = () => reply({ ok: true, data: { id: 1 } });
  await account.signIn('T1');
  const sessions = new Sessions();
  await sessions.refreshList();
  // The reply has no `items`, which turns the list from null into an empty one.
  expect(sessions.list).toEqual([]);
});
