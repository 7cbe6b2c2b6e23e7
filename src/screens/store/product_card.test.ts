/*
 * Renders the product card to static HTML for users with different services, and checks which
 * texts and buttons appear and in what order. Each row gives the services, the changes to the
 * product, and the expected texts from top to bottom.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { account } from '../../account/account';
import { store } from '../../account/store/store';
import { en } from '../../i18n/en';
import { tr } from '../../i18n/translations';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { setPlatform } from '../../platform/platform';
import { stripIsolateMarks } from '../../text/bidi';
import { ProductCard } from './product_card';

const BOX = { id: 'box', kind: 'chat_box', nameEn: 'Frame', plans: { once: 90, m1: 5 } };
/**
 * Expired because it has no `active` field; `active` below adds that and a binding to name 3,
 * "Moon".
 */
const expired = { id: 6, kind: 'chat_box', productId: 'box' };
const boundTo = (name: string) => stripIsolateMarks(tr('panel_bound_to', { name }));
const active = { ...expired, id: 7, active: true, boundNameId: 3 };

test.each([
  ['no such service', [], {}, ['Buy with coins']],
  ['an expired service', [expired], {}, ['Yours has expired.', 'Renew', 'Buy with coins']],
  [
    'a service for each of two names',
    [active, { ...active, id: 8, boundNameId: 4 }],
    {},
    [boundTo('Moon'), 'Renew', boundTo('Star'), 'Renew', 'Buy with coins'],
  ],
  [
    'a service that is sold for dollars',
    [active],
    { currency: 'usd' },
    ['This is yours.', 'USD checkout'],
  ],
  [
    'a permanent service',
    [{ ...active, lifetime: true }],
    { oneTime: true },
    [en.store_yours_for_good],
  ],
])('shows the correct actions to a user who has %s', async (_, services, facts, expected) => {
  const device = fakePlatform();
  device.purchases.isAvailable = false;
  setPlatform(device);
  const names = [
    { id: 3, label: 'Moon' },
    { id: 4, label: 'Star' },
  ];
  const data = { id: 1, accountServices: services, names, products: [{ ...BOX, ...facts }] };
  // Answers each request with the same data, so it holds the account's and the store's fields
  // together. It must be set before the sign-in.
  device.network.onHttp = () => reply({ ok: true, data });
  await account.signIn('T1');
  await account.refresh();
  await store.open();
  const card = renderToStaticMarkup(createElement(ProductCard, { product: store.products[0]! }));
  // Turning tags into line breaks puts each text on its own line, which the `^` and `$` of the
  // button pattern rely on.
  const text = stripIsolateMarks(card.replace(/<[^>]*>/g, '\n'));
  // `[^]*` also spans line breaks, so other text may stand between the expected ones, but their
  // order must match.
  expect(text).toMatch(new RegExp(expected.join('[^]*')));
  const buttons = /^(Renew|Buy.*)$/gm;
  // Catches surplus buttons, which the pattern above would let through. For the permanent service,
  // the list must be empty.
  expect(text.match(buttons) ?? []).toEqual(expected.filter((one) => one.match(buttons)));
});
