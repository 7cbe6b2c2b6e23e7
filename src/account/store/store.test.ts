/*
 * Checks how the store copes with long ids, failed requests and replies without products. Each
 * test sets the fake network's handler, signs in and then opens the store. The account and the
 * store are module-level objects shared by the tests, so each test signs in with its own token and
 * user id.
 */
import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { setPlatform } from '../../platform/platform';
import { account } from '../account';
import { store } from './store';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

test('preserves user and order ids that are too long for a JavaScript number', async () => {
  const id = '1760000000000000123';
  // The body is raw text with unquoted ids, because an object literal would already round a number
  // above 9007199254740991.
  device.network.onHttp = () => reply(`{"ok":true,"data":{"id":${id},"items":[{"id":${id}}]}}`);
  expect(await account.signIn('T1')).toBe(true);
  await store.open();
  expect([account.user?.id, store.orders[0]?.id]).toEqual([id, id]);
});

test('after a refresh, the store marks only the data that failed to load as outdated, and keeps its catalogue', async () => {
  // The handler reads this variable on each request, so assigning a new pattern changes which URLs
  // fail from then on.
  let failing = /service/;
  device.network.onHttp = ({ url }) => {
    if (failing.test(url)) return reply('Bad gateway', 502);
    return reply({ ok: true, data: { id: 7, products: [] } });
  };
  await account.signIn('T7');
  await store.open();
  expect(store).toMatchObject({ isOutdated: true, hasCatalogue: false });
  failing = /never/;
  await store.refresh();
  expect(store).toMatchObject({ isOutdated: false, hasCatalogue: true });
  // The catalogue loaded by the previous refresh must survive this failure, so the order of these
  // steps matters.
  failing = /service-catalog/;
  await store.refresh();
  expect(store).toMatchObject({ isOutdated: true, areOrdersOutdated: false, hasCatalogue: true });
  failing = /service-orders/;
  await store.refresh();
  expect(store).toMatchObject({ isOutdated: false, areOrdersOutdated: true, hasCatalogue: true });
});

test('the catalogue counts as loaded only after a reply with a list of products, even an empty one', async () => {
  let data: object = { id: 8 };
  device.network.onHttp = () => reply({ ok: true, data });
  await account.signIn('T8');
  await store.open();
  expect(store.isCatalogueLoaded).toBe(false);
  data = { id: 8, products: [] };
  await store.refresh();
  expect(store.isCatalogueLoaded).toBe(true);
});
