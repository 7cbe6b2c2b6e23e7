import { expect, test, vi } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { usePlatform } from '../../platform/platform';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { account } from '../account';
import { bind } from './binding';

vi.mock('../../ui/snack_bars');

test('what was known of a service before does not say that it was bound now', async () => {
  const device = fakePlatform();
  usePlatform(device);
  const services = [{ id: 7, kind: 'chat_box', boundNameId: 101 }];
  device.network.onHttp = ({ url }) =>
    reply({ ok: true, data: url.endsWith('/me') ? { id: 1 } : { accountServices: services } });
  await account.signIn('T1');
  await account.refreshAfterChange();
  const [service] = account.possessions!.services;
  device.network.onHttp = () => reply('<html>Bad gateway</html>', 502);
  await bind(service!, 101);
  expect(showNotice).not.toHaveBeenCalled();
  expect(showFailure).toHaveBeenCalledOnce();
});
