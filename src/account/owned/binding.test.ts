/*
 * Runs `bind` and `namesEligibleFor` against a fake platform whose `onHttp` handler plays the
 * server. Both tests swap that handler partway through, so the account first loads one state and
 * then meets a different reply. The snack bars are mocked so that the first test can tell which
 * message the user gets.
 */
import { expect, test, vi } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { setPlatform } from '../../platform/platform';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { account } from '../account';
import { bind, namesEligibleFor } from './binding';

vi.mock('../../ui/snack_bars');

test("if the reply to binding a service to a name is lost, older data doesn't count as a confirmation", async () => {
  const device = fakePlatform();
  setPlatform(device);
  // Already bound to 101, the id requested below, so this old data alone would look like a
  // successful binding.
  const services = [{ id: 7, kind: 'chat_box', boundNameId: 101 }];
  device.network.onHttp = ({ url }) =>
    reply({ ok: true, data: url.endsWith('/me') ? { id: 1 } : { accountServices: services } });
  await account.signIn('T1');
  await account.refreshAfterChange();
  const [service] = account.entitlements!.services;
  device.network.onHttp = () => reply('<html>Bad gateway</html>', 502);
  await bind(service!, 101);
  expect(showNotice).not.toHaveBeenCalled();
  expect(showFailure).toHaveBeenCalledOnce();
});

test('a service can only be bound to active names with a sufficient tier', async () => {
  const device = fakePlatform();
  setPlatform(device);
  const names = [
    { id: 1, label: 'Bronze', type: 3 },
    { id: 2, label: 'Silver', type: 4, active: false },
  ];
  device.network.onHttp = ({ url }) =>
    url.endsWith('/me') ? reply({ ok: true, data: { id: 2 } }) : reply('', 503);
  await account.signIn('T2');
  await account.refreshAfterChange();
  // With `/names` failing, the result is undefined, not an empty list.
  expect(namesEligibleFor('premium_entrance')).toBeUndefined();
  device.network.onHttp = ({ url }) =>
    reply({ ok: true, data: url.endsWith('/me') ? { id: 2 } : { names } });
  await account.refreshAfterChange();
  // Bronze has tier 3, below the required 4, and Silver is inactive.
  expect(namesEligibleFor('premium_entrance')).toEqual([]);
  expect(namesEligibleFor('entry_cover')).toMatchObject([{ title: 'Bronze' }]);
});
