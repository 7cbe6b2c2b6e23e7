import { beforeEach, describe, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { type HttpReply, NetworkFailure } from '../../platform/network';
import { usePlatform } from '../../platform/platform';
import { sessionRecord } from '../../remote/session_record';
import { wallet } from '../../session/wallet';
import { account } from '../account';
import { cancelOrder, purchaseOf, renewalOf } from './ordering';
import type { Product } from './products';
import { store } from './store';

const PRODUCTS = [{ id: 'plain', kind: 'NAME', nameAr: 'اسم', plans: { y1: '450', m1: 50, x: 3 } }];

let device: FakePlatform;
let coins: number;
/** The ids and names of the orders that arrived. */
let orders: { id: string; nickname: string }[];
let answerOrder: () => HttpReply | Promise<HttpReply>;

beforeEach(async () => {
  device = fakePlatform();
  usePlatform(device);
  coins = 500;
  orders = [];
  answerOrder = () => reply({ ok: true, data: { walletBalance: coins } });
  device.network.onHttp = ({ url, body }) => {
    const path = url.replace('https://api.test/v1/cp', '');
    if (path === '/me') return reply({ ok: true, data: { id: 1, walletCoins: coins } });
    if (path === '/service-catalog') {
      return reply({ ok: true, data: { walletBalance: coins, products: PRODUCTS } });
    }
    if (path !== '/service-orders/redeem') return reply({ ok: true, data: {} });
    const { clientRequestId, payload } = JSON.parse(String(body));
    if (!orders.some(({ id }) => id === clientRequestId)) coins -= 50;
    orders.push({ id: clientRequestId, nickname: payload.nickname });
    return answerOrder();
  };
  await account.signIn('T1');
  await account.refresh();
  await store.open();
});

const order = (nickname: string) => purchaseOf(store.products[0] as Product, 'm1')({ nickname });

test('an order whose answer is lost is the same when it is asked for again, and then ends', async () => {
  answerOrder = () => {
    throw new NetworkFailure('reset', '');
  };
  expect(await order('Moon')).toMatchObject({ done: false });
  await store.refreshAfterChange();
  expect(wallet.balance).toBe(450);
  for (const [body, status] of [
    ['<html>Bad gateway</html>', 200],
    [{ ok: false, error: 'GATEWAY_TIMEOUT' }, 504],
    [{ ok: true, data: {} }, 500],
    [{ ok: false, error: 'SLOW_DOWN' }, 429],
  ] as const) {
    answerOrder = () => reply(body, status);
    expect(await order('Sun')).toMatchObject({ done: false });
  }
  expect(new Set(orders.map(({ id }) => id)).size).toBe(2);

  answerOrder = () => reply({ ok: true, data: { walletBalance: coins } });
  expect(await order('Moon')).toMatchObject({ done: true });
  expect(await order('Moon')).toMatchObject({ done: true });
  const ids = orders.filter(({ nickname }) => nickname === 'Moon').map(({ id }) => id);
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 2]);
  expect(wallet.balance).toBe(350);
  const kept = JSON.stringify(device.boxes.secretBox('requests').writes.at(-1));
  expect(kept).toContain('Sun');
  expect(kept).not.toContain('Moon');
});

test.each([
  ['CANCELLED', undefined],
  ['ACTIVE', 'Activated'],
  ['PENDING', 'No answer came: it may have been done or not'],
])(
  'without an answer the list shows whether an order was taken back: %s',
  async (status, words) => {
    const usual = device.network.onHttp;
    device.network.onHttp = (request) => {
      if (request.url.endsWith('/cancel')) throw new NetworkFailure('reset', '');
      return request.url.includes('/service-orders?')
        ? reply({ ok: true, data: { items: [{ id: 4, status }] } })
        : usual(request);
    };
    const cancel = () => cancelOrder({ id: 4, kind: 'room', plan: 'm1', status: 'PENDING' });
    expect(await cancel()).toBe(words);
    const lost = device.network.onHttp;
    const refusal = reply({ ok: false, error: 'ORDER_IS_OVER', message: 'Too late' });
    device.network.onHttp = (request) =>
      request.url.endsWith('/cancel') ? refusal : lost(request);
    expect(await cancel()).toBe(status === 'PENDING' ? 'Too late' : words);
  },
);

describe('what the lists show as done ends the doubt', () => {
  const A_WHILE_MS = 600_000;
  /** What the server has carried out, and the ids under which it was asked. */
  let done: { orders: object[]; endsAt: string };
  let ids: string[];

  beforeEach(() => {
    done = { orders: [{ id: 4, serviceKind: 'name' }], endsAt: '2030-01-01' };
    ids = [];
    const usual = device.network.onHttp;
    device.network.onHttp = (request) => {
      const { url, method, body } = request;
      const services = [{ id: 71, kind: 'chat_box', endsAt: done.endsAt }];
      if (url.endsWith('/entitlements'))
        return reply({
          ok: true,
          data: { accountServices: services, names: [{ label: 'Amber' }] },
        });
      if (url.includes('/service-orders?'))
        return reply({ ok: true, data: { items: done.orders } });
      if (method === 'GET') return usual(request);
      ids.push(JSON.parse(String(body)).clientRequestId);
      return answerOrder();
    };
    answerOrder = () => reply('<html>Bad gateway</html>', 502);
    return Promise.all([account.refreshAfterChange(), store.refreshAfterChange()]);
  });
  const distinct = () => ids.map((id) => ids.indexOf(id));

  test('a renewal, by the new end', async () => {
    const chatBox = { id: 71, kind: 'chat_box' } as const;
    const renewed = () => renewalOf(chatBox, store.products[0] as Product, 'm1')();
    expect(await renewed()).toMatchObject({ done: false });
    answerOrder = () => {
      done.endsAt = '2030-02-01';
      return reply({}, 500);
    };
    expect(await renewed()).toMatchObject({ done: true });
    answerOrder = () => reply({}, 500);
    expect(await renewed()).toMatchObject({ done: false });
    // Carried out later: the user sees it before they renew it once more.
    done.endsAt = '2030-03-01';
    await account.refreshAfterChange();
    await renewed();
    expect(distinct()).toEqual([0, 0, 2, 3]);
  });

  test('a purchase, by the order that is there when the next one begins', async () => {
    const buy = () => purchaseOf(store.products[0] as Product, 'm1')({ nickname: 'Moon' });
    await buy();
    done.orders = [{ id: 5, serviceKind: 'name' }, ...done.orders];
    await store.refreshAfterChange();
    expect(await buy()).toMatchObject({ done: false });
    // What it brought is told to who asks again, and not to who orders it once more later.
    await device.clock.advance(A_WHILE_MS);
    await buy();
    expect(distinct()).toEqual([0, 0, 2]);
  });

  test('the own name bought again, by the order that is there then', async () => {
    const buy = () => purchaseOf(store.products[0] as Product, 'm1')({ nickname: 'Amber' });
    await buy();
    done.orders = [{ id: 5, serviceKind: 'name' }, ...done.orders];
    await store.refreshAfterChange();
    await buy();
    expect(distinct()).toEqual([0, 1]);
  });

  test.each([
    [true, 'password that you typed first', [0, 0]],
    [false, undefined, [0, 0, 2]],
  ])('a root with another password, when the first is there: %j', async (isThere, words, tries) => {
    const root = (details: object) =>
      purchaseOf({ ...(store.products[0] as Product), kind: 'root' }, 'm1')({ ...details });
    await root({ name: 'Guard', password: '111111' });
    if (isThere) done.orders = [{ id: 5, serviceKind: 'root' }, ...done.orders];
    await store.refreshAfterChange();
    answerOrder = () =>
      reply(ids.length > 2 ? { ok: true } : { ok: false, error: 'IDEMPOTENCY_KEY_REUSED' });
    const outcome = await root({ name: 'Guard', password: '222222' });
    if (words) expect(outcome).toMatchObject({ refusal: expect.stringContaining(words) });
    else expect(outcome).toMatchObject({ done: true });
    expect(distinct()).toEqual(tries);
  });
});

test('an order without an answer is known again after signing out, by its user alone', async () => {
  const usual = device.network.onHttp;
  let user = 1;
  device.network.onHttp = (request) =>
    request.url.endsWith('/me') ? reply({ ok: true, data: { id: user } }) : usual(request);
  for (const id of [1, 2, 1]) {
    user = id;
    await account.signIn(`T-${orders.length}`);
    await store.open();
    answerOrder = () => reply('<html>Bad gateway</html>', 502);
    await order('Moon');
    await account.signOut();
  }
  const ids = orders.map(({ id }) => id);
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 1, 0]);
  expect(JSON.stringify(device.boxes.box('default').writes)).not.toContain('Moon');
});

test('one order at a time: another one is not sent before the first has its answer', async () => {
  const outcomes = await Promise.all([order('Moon'), order('Sun')]);
  expect(orders.map(({ nickname }) => nickname)).toEqual(['Moon']);
  expect(outcomes).toMatchObject([{ done: true }, { done: false }]);
  expect(await order('Sun')).toMatchObject({ done: true });
});

test('what an order brought is told at once, however slow the news after it are', async () => {
  const usual = device.network.onHttp;
  let answerNews = () => {};
  const news = new Promise<void>((resolve) => {
    answerNews = resolve;
  });
  device.network.onHttp = (request) =>
    request.method === 'POST' ? usual(request) : news.then(() => usual(request));
  answerOrder = () => reply({ ok: true, data: { walletBalance: 450, result: { un_pass: '1' } } });
  expect(await order('Moon')).toMatchObject({ done: true, password: '1' });
  expect(wallet.balance).toBe(450);
  answerNews();
  await store.refreshAfterChange();
});

test('an old answer about the wallet never comes after what an order cost', async () => {
  let answerLate = (_reply: HttpReply) => {};
  const usual = device.network.onHttp;
  device.network.onHttp = (request) => {
    if (!request.url.endsWith('/me')) return usual(request);
    device.network.onHttp = usual;
    return new Promise((resolve) => {
      answerLate = resolve;
    });
  };
  const slow = account.refresh();
  await expect.poll(() => device.network.onHttp === usual).toBe(true);
  const bought = order('Moon');
  await expect.poll(() => wallet.balance).toBe(450);
  answerLate(reply({ ok: true, data: { id: 1, walletCoins: 500 } }));
  await Promise.all([slow, bought]);
  expect(wallet.balance).toBe(450);
});

test.each([
  [{ ok: false, error: 'X_INSUFFICIENT_COINS_X' }, 'Your balance is insufficient'],
  [{ ok: false, error: { code: 'ROOM_NOT_FOUND' } }, 'This room is not owned'],
  [{ ok: false, error: 'NOT_ENOUGH_COINS' }, 'Your balance is insufficient'],
  [{ ok: false, error: 'TOO_MANY_REQUESTS' }, 'Not so fast'],
  [{ ok: false, error: 'E_17', message: 'Closed until noon' }, 'Closed until noon'],
  [{ ok: 'true', error: 'ELSE' }, 'could not be completed'],
])('a refusal with %j is told in words', async (answer, words) => {
  answerOrder = () => reply(answer);
  const outcome = await order('Moon');
  expect(outcome).toMatchObject({ done: false, refusal: expect.stringContaining(words) });
});

test('a store that gets no answer keeps what it had, and the next user sees none of it', async () => {
  const usual = device.network.onHttp;
  device.network.onHttp = () => reply('<html>');
  await store.refresh();
  expect([store.isOutdated, store.products.length]).toEqual([true, 1]);
  expect(store.products[0]?.offers).toEqual([
    { plan: 'm1', price: 50 },
    { plan: 'y1', price: 450 },
  ]);
  await account.signOut();
  await store.open();
  expect([store.products, wallet.balance]).toEqual([[], null]);
  device.network.onHttp = usual;
});

test('the store knows who was signed in before the app started', async () => {
  const record = await sessionRecord.read();
  await account.forget();
  await store.open();
  expect(store.products).toEqual([]);
  await sessionRecord.write(record!);
  await store.open();
  expect([account.user?.id, store.products.length, wallet.balance]).toEqual(['1', 1, 500]);
});

test("what an order cost somebody who has signed out since is nobody's balance", async () => {
  let answerLate = (_reply: HttpReply) => {};
  answerOrder = () =>
    new Promise((resolve) => {
      answerLate = resolve;
    });
  const bought = order('Moon');
  await expect.poll(() => orders.length).toBe(1);
  await account.signOut();
  await account.adopt({ id: 2, token: 'T2' });
  await expect.poll(() => account.isRefreshing).toBe(false);
  const balance = wallet.balance;
  answerLate(reply({ ok: true, data: { walletBalance: 450 } }));
  // Whoever is here now hears nothing of it.
  expect(await bought).toEqual({ done: false, refusal: '' });
  expect(wallet.balance).toBe(balance);
});

test('a store that is told that the session is over signs the user out', async () => {
  device.network.onHttp = () => reply({ ok: false, error: 'NOT_AUTHENTICATED' }, 401);
  await store.refresh();
  await expect.poll(() => account.user).toBeNull();
});
