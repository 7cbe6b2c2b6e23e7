/*
 * Runs the control panel's store over HTTP: orders, renewals, cancellations and refusals. Before
 * each test, a new service replaces the previous one and an account signs in, so purchases and
 * changed products don't carry over and the wallet starts at 1500 coins. `ask` sends a request
 * with the token of that session, and `buy` builds an order on top of it. Some tests also change
 * the service's state directly or enter rooms with test clients, to check what a purchase is good
 * for.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { type RunningService, startService } from '../../service';
import { dayFromToday } from '../../shared/days';
import type { Product } from '../../state/store';
import { TestClient } from '../../test_client';
import { askPanel, signIn } from '../../test_panel';

let service: RunningService;
let token = '';

beforeEach(async () => {
  // `service` is still undefined before the first test, hence the `?.`. `afterAll` closes the
  // service of the last test.
  await service?.close();
  service = await startService();
  token = await signIn(service, 'sultan@example.com', 'sultan-1234');
});
afterAll(() => service.close());

const ask = (method: string, path: string, body?: object) =>
  askPanel(service, method, path, body, token);

/**
 * Keeps counting across tests, so an order gets a new id unless the caller passes one in order to
 * repeat it.
 */
let lastRequest = 0;
const buy = (productId: string, planCode: string, payload = {}, clientRequestId?: string) => {
  lastRequest += 1;
  const id = clientRequestId ?? `fl-${lastRequest}`;
  const order = { productId, planCode, clientRequestId: id, payload };
  return ask('POST', '/service-orders/redeem', order);
};

test('a repeated order for a name is charged only once, and the name can be used immediately', async () => {
  // Takes 150 of the 1500 coins. The same id with the same details returns the first reply again,
  // while the same id with another nickname is refused.
  const first = await buy('name-vip', 'm1', { nickname: 'Moonlight' }, 'fl-a');
  expect(first).toMatchObject({ ok: true, data: { walletBalance: 1350 } });
  expect(await buy('name-vip', 'm1', { nickname: 'Moonlight' }, 'fl-a')).toEqual(first);
  const other = await buy('name-vip', 'm1', { nickname: 'Sunlight' }, 'fl-a');
  expect(other.error).toBe('IDEMPOTENCY_KEY_REUSED');

  // Joins a room under the purchased name, with a token issued for it instead of a password.
  const { data: names } = await ask('GET', '/names');
  const { id } = names.find(({ nickname }: { nickname: string }) => nickname === 'Moonlight');
  const { token: nameToken } = await ask('POST', `/names/${id}/token`, {});
  const client = await TestClient.connect(service);
  await client.request('HELLO');
  await client.request('AUTH', { nameToken });
  expect((await client.request('ROOM_JOIN', { roomNo: '2001' })).op).toBe('ROOM_STATE');
  const guest = await TestClient.enter(service, 'Guest', '2001');
  const gift = { giftCode: 'gift001', coins: 50, receiverNameId: guest.nameId };
  await client.request('GIFT_SEND', gift);
  // 1350 - 50 = 1300 shows that the repeated order cost nothing and that gifts are paid from the
  // same wallet.
  expect((await ask('GET', '/me')).data.walletCoins).toBe(1300);
  await Promise.all([client.disconnect(), guest.disconnect()]);
});

test('extending a purchase costs the price of the same product, not that of a cheaper one', async () => {
  const products = service.state.store.products as Product[];
  const vip = products.find(({ id }) => id === 'name-vip')!;
  // A product of the same kind for 1 coin instead of 150. It is for sale at once, because this is
  // the list that the running service uses.
  products.push({ ...vip, id: 'name-plain', tier: 1, plans: { m1: 1 } });
  await buy('name-vip', 'm1', { nickname: 'Rich' });
  const cheap = await buy('name-plain', 'm1', { nickname: 'Rich' });
  expect(cheap.error).toBe('SERVICE_PRODUCT_KIND_MISMATCH');
  // Ordering a name that the account already has extends it. Two payments of 150 leave 1200, so
  // the refused order was free.
  expect((await buy('name-vip', 'm1', { nickname: 'Rich' })).data.walletBalance).toBe(1200);

  const falcon = products.find(({ id }) => id === 'entrance-falcon')!;
  products.push({ ...falcon, id: 'entrance-sparrow', plans: { m1: 1 } });
  const renew = (productId: string) =>
    ask('POST', '/service-orders/renew', {
      ...{ productId, planCode: 'm1', clientRequestId: `fl-renew-${productId}` },
      ...{ targetKind: 'premium_entrance', targetId: '71' },
    });
  expect((await renew('entrance-sparrow')).error).toBe('SERVICE_PRODUCT_KIND_MISMATCH');
  // The falcon's own price is 120, and 1200 - 120 = 1080.
  expect((await renew('entrance-falcon')).data.walletBalance).toBe(1080);
});

test('a temporary effect can be bought again, but a permanent effect only once', async () => {
  const falcon = service.state.store.products.find(({ id }) => id === 'entrance-falcon')!;
  // Gives the product a permanent plan, which can be bought even though the account already has
  // the effect for a limited time.
  (falcon.plans as Product['plans']).once = 50;
  for (const plan of ['m1', 'm1', 'once']) expect((await buy(falcon.id, plan)).ok).toBe(true);
  const { accountServices } = (await ask('GET', '/entitlements')).data;
  // Renewals pick their target by id, so two purchases of the same effect must not share one.
  const ids = accountServices.map(({ id }: { id: number }) => id);
  expect(new Set(ids).size).toBe(ids.length);
  expect((await buy(falcon.id, 'once')).error).toBe('SERVICE_ALREADY_OWNED');
});

test('extending a purchase adds to its remaining time, but a root cannot outlast its room', async () => {
  await buy('root', 'm1', { roomNumber: '1001', name: 'Guard', password: '135790' });
  const renew = async (kind: string, targetId: number, planCode: string) => {
    const productId = kind === 'name' ? 'name-vip' : kind;
    const clientRequestId = `fl-renew-${targetId}-${planCode}`;
    const order = { productId, planCode, clientRequestId, targetKind: kind, targetId };
    return (await ask('POST', '/service-orders/renew', order)).error;
  };
  const { names, rooms } = service.state.accounts.get(4201)!;
  // Fetched before the renewals. The check of `lastDay` below relies on the renewal changing this
  // same object.
  const [root] = service.state.roots.of(4201);
  expect(await renew('name', 104, 'm1')).toBeUndefined();
  expect(await renew('room', 1003, 'm1')).toBeUndefined();
  expect(await renew('root', root!.rootId, 'm1')).toBeUndefined();
  // `m1` adds 30 days to the time that is left: name 104 had 12 days and ends at 42, room 1003 had
  // none and ends at 30, and the root goes from 30 to 60.
  const ends = [names.get(104), rooms.get('1003'), root!.lastDay];
  expect(ends).toEqual([dayFromToday(42), dayFromToday(30), dayFromToday(60)]);
  // Read before the two refused renewals and compared after them, to show that neither was
  // charged.
  const { walletBalance } = (await ask('GET', '/service-orders')).data;
  expect(await renew('room', 2001, 'm1')).toBe('SERVICE_TARGET_NOT_FOUND');
  // The root ends on day 60 and its room now on day 70, so `m1` or longer would take the root past
  // the end of the room.
  rooms.set('1001', dayFromToday(70));
  expect(await renew('root', root!.rootId, 'm3')).toBe('ROOT_PERIOD_OUTSIDE_ROOM');
  expect((await ask('GET', '/service-orders')).data).toMatchObject({ walletBalance });
});

test('an order for a room is charged only once the room is set up, and not if the order is canceled', async () => {
  const room = { nameAr: 'بيتنا', nameEn: 'Our house', networkId: '2', size: '50' };
  // The fixed id makes each call a repeat of the same order.
  const order = () => buy('room', 'm1', room, 'fl-room');
  const ordered = await order();
  // The price of 300 is only held at first: the balance stays at 1500, but 1500 - 300 = 1200 can
  // be spent.
  expect(ordered.data).toMatchObject({
    status: 'PENDING_PROVISION',
    walletBalance: 1500,
    availableForServices: 1200,
  });
  const expensive = await buy('name-vip', 'y1', { nickname: 'Rich' });
  expect(expensive.error).toBe('INSUFFICIENT_SERVICE_AVAILABLE_COINS');
  const cancelled = await ask('POST', '/service-orders/1/cancel', {});
  expect(cancelled.data).toMatchObject({ walletBalance: 1500, availableForServices: 1500 });
  // Repeating a canceled order reports its state and neither revives it nor holds coins again.
  expect((await order()).data).toMatchObject({ status: 'CANCELLED', availableForServices: 1500 });

  // Many users enter the room's name in one language only.
  await buy('room', 'm1', { ...room, nameEn: '' });
  // A time one minute ahead completes the set-up without waiting. Only then do the 300 coins leave
  // the balance.
  service.state.tick(Date.now() + 60_000);
  expect((await ask('GET', '/service-orders')).data).toMatchObject({
    walletBalance: 1200,
    items: [{ status: 'ACTIVE' }, { status: 'CANCELLED' }],
  });
  const { data: rooms } = await ask('GET', '/rooms');
  // The empty English name was filled in with the Arabic one.
  expect(rooms.at(-1)).toMatchObject({ name_ar: 'بيتنا', name_en: 'بيتنا', number: '7001' });
});

test('a root gives a rank only in the room for which it was bought', async () => {
  const root = { roomNumber: '1001', name: 'Guard', password: '135790' };
  expect((await buy('root', 'm1', root)).data.result).toEqual({ un_pass: '135790' });
  const rankIn = async (roomNo: string) => {
    const guard = await TestClient.enter(service, 'Guard', roomNo, { roomPassword: '135790' });
    // Must be read before the client disconnects, while the member can still be found.
    const rank = service.state.findMember(guard.nameId)?.rank;
    await guard.disconnect();
    return rank;
  };
  expect([await rankIn('1001'), await rankIn('2001')]).toEqual([7, 0]);
  const [{ id }] = (await ask('GET', '/roots?roomNumber=1001')).data;
  // The root runs for 30 days, but room 1003 has no time left, so the root can't move there.
  const moved = await ask('PATCH', `/roots/${id}`, { roomNumber: '1003' });
  expect(moved.error).toBe('ROOT_PERIOD_OUTSIDE_ROOM');
});

// A row holds the product, the plan, the details and the expected error code. Each row gets its
// own new service, so 1500 is the balance from before the order.
test.each([
  ['name-vip', 'm1', { nickname: 'dalia' }, 'NAME_ALREADY_EXISTS'],
  ['name-vip', 'm6', { nickname: 'New' }, 'SERVICE_PLAN_NOT_AVAILABLE'],
  ['coins-600', 'once', {}, 'COIN_TOPUP_CHECKOUT_REQUIRED'],
  ['sound-emoji-oud', 'once', {}, 'SERVICE_TARGET_NOT_FOUND'],
  ['room', 'm6', { nameAr: 'أ', nameEn: 'A', networkId: '2', size: '50' }, 'INSUFFICIENT_COINS'],
  ['room', 'm1', { nameAr: 'أ', nameEn: 'A', networkId: '9', size: '50' }, 'NETWORK_NOT_FOUND'],
  ['room', 'm1', { nameAr: 'أ', nameEn: 'A', networkId: '1', size: '50' }, 'NETWORK_NOT_FOUND'],
  ['room', 'm1', { nameAr: '', nameEn: '' }, 'ROOM_ORDER_DETAILS_REQUIRED'],
  ['root', 'm1', { roomNumber: '1001', name: 'x', password: '1' }, 'ROOT_DETAILS_REQUIRED'],
  ['root', 'm1', { roomNumber: '2001', name: 'x', password: '123456' }, 'ROOM_NOT_FOUND'],
])(
  'rejects an order for %s with the plan %s and the details %j, without charging the account',
  async (product, plan, payload, code) => {
    expect((await buy(product, plan, payload)).error).toBe(code);
    expect((await ask('GET', '/me')).data.walletCoins).toBe(1500);
  },
);
