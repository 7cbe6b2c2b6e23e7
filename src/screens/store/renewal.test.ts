/*
 * Checks that renewService opens the store at the service's kind, without a renewal target, when
 * coins can't renew the service.
 */
import { expect, test } from 'vitest';
import { account } from '../../account/account';
import { store } from '../../account/store/store';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { setPlatform } from '../../platform/platform';
import { renewService } from './renewal';

test.each([
  ['whose product is unknown', {}],
  ['that is no longer sold', { productId: 'old' }],
  ['that is sold for dollars', { productId: 'dear' }],
])('opens the store to renew a service %s', async (_, fields) => {
  const device = fakePlatform();
  setPlatform(device);
  // The fields of each case complete the service: {} leaves it without a productId, 'old' matches
  // no product, and 'dear' matches the one in usd.
  const data = {
    id: 1,
    accountServices: [{ id: 6, kind: 'chat_box', ...fields }],
    products: [{ id: 'dear', kind: 'chat_box', currency: 'usd', plans: { m1: 5 } }],
  };
  device.network.onHttp = () => reply({ ok: true, data });
  await account.signIn('T1');
  await account.refresh();
  await renewService(account.entitlements!.services[0]!);
  expect([store.section, store.renewalTarget]).toEqual(['chat_box', null]);
});
