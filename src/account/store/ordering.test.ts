/*
 * Places, repeats and cancels orders on a simulated device whose HTTP handler plays the server,
 * then checks what the buyer is told, the wallet balance and the order ids that arrived. The
 * central rule is that an order with an unknown outcome is sent again under its old
 * `clientRequestId`, while a definite refusal or an acknowledged result lets the next attempt take
 * a new id. Before each test, a user signs in and the store loads, so `store.products[0]` exists.
 * Tests steer the server by reassigning `answerOrder` between attempts or by wrapping `onHttp` and
 * passing other requests to the previous handler.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { en } from '../../i18n/en';
import { tr } from '../../i18n/translations';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { type HttpReply, NetworkFailure } from '../../platform/network';
import { setPlatform } from '../../platform/platform';
import { failureText } from '../../remote/outcome';
import { sessionStore } from '../../remote/session_store';
import { idempotencyKeys } from '../../session/idempotency_keys';
import { wallet } from '../../session/wallet';
import { account } from '../account';
import { OwnNames } from '../owned/own_names';
import {
  cancelOrder,
  hasUnconfirmedOrder,
  type OrderForm,
  type OrderOutcome,
  placeOrder,
  purchaseRequest,
  renewalRequest,
} from './ordering';
import type { Plan, Product } from './products';
import { store } from './store';

/**
 * The prices mix text and numbers, and `x` isn't a plan the store offers, so reading this product
 * also exercises the conversion and filtering of plans.
 */
const PRODUCTS = [{ id: 'plain', kind: 'NAME', nameAr: 'اسم', plans: { y1: '450', m1: 50, x: 3 } }];

let device: FakePlatform;
let coins: number;
/** The ids and nicknames of the orders that the server received. */
let orders: { id: string; nickname: string }[];
/**
 * Called anew for each order request, so a test can change the outcome between two attempts.
 */
let answerOrder: () => HttpReply | Promise<HttpReply>;

beforeEach(async () => {
  device = fakePlatform();
  setPlatform(device);
  coins = 500;
  orders = [];
  // `coins` is read when the order is answered, after the handler has taken the price, so the
  // first order reports 450.
  answerOrder = () => reply({ ok: true, data: { walletBalance: coins } });
  device.network.onHttp = ({ url, body }) => {
    const path = url.replace('https://api.test/v1/cp', '');
    if (path === '/me') return reply({ ok: true, data: { id: 1, walletCoins: coins } });
    if (path === '/service-catalog') {
      return reply({ ok: true, data: { walletBalance: coins, products: PRODUCTS } });
    }
    if (path !== '/service-orders/redeem') return reply({ ok: true, data: {} });
    const { clientRequestId, payload } = JSON.parse(String(body));
    // Takes 50 coins the first time an id arrives and nothing when it is repeated, so a wrongly
    // renewed id shows up as a lower balance. This happens before `answerOrder` runs: even an
    // order whose reply is lost has been paid.
    if (!orders.some(({ id }) => id === clientRequestId)) coins -= 50;
    orders.push({ id: clientRequestId, nickname: payload.nickname });
    return answerOrder();
  };
  // The order matters: the store can load its products and balance only for a user who is signed
  // in.
  await account.signIn('T1');
  await account.refresh();
  await store.open();
});

const order = (nickname: string, form?: OrderForm) =>
  placeOrder(purchaseRequest(store.products[0] as Product, 'm1', { nickname }), form);

/** Acknowledges the order, as if the buyer had seen its result. */
async function acknowledge(outcome: Promise<OrderOutcome>): Promise<OrderOutcome> {
  // An outcome that isn't done has nothing to acknowledge, so its order stays unconfirmed and
  // keeps its id.
  const result = await outcome;
  if (result.done) await result.acknowledge();
  return result;
}

test('if the reply to an order is lost, further attempts use the same order id until the buyer has seen the result', async () => {
  answerOrder = () => {
    throw new NetworkFailure('reset', '');
  };
  // The server has already taken 50 coins when the reply is lost. The buyer sees a failure, and
  // the reload below reveals the balance of 450.
  expect(await order('Moon')).toMatchObject({ done: false });
  await store.refreshAfterChange();
  expect(wallet.balance).toBe(450);
  expect(orders[0]!.id).toBe(`fl-${Math.floor(device.clock.now() * 1000)}`);
  // None of these replies proves that the order was refused, not even the one with `ok: true`,
  // because its status is 500. All four attempts for "Sun" therefore share one id, which makes two
  // ids together with the one for "Moon".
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
  // Not acknowledged: the page may be closed before it shows the result.
  expect(await order('Moon')).toMatchObject({ done: true, isRepeated: true });
  expect(await acknowledge(order('Moon'))).toMatchObject({ done: true, isRepeated: true });
  // The acknowledgement just before ended the first order, so the same input now counts as a new
  // purchase.
  expect(await acknowledge(order('Moon'))).toMatchObject({ done: true, isRepeated: false });
  const ids = orders.filter(({ nickname }) => nickname === 'Moon').map(({ id }) => id);
  // Replaces each id with the position where it first occurred: three attempts share the first id
  // and the fourth has its own. Two orders for "Moon" and one for "Sun" at 50 coins each bring 500
  // down to 350.
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 0, 3]);
  expect(wallet.balance).toBe(350);
  // The last write shows what is still remembered: "Sun" was never confirmed, while "Moon" was
  // dropped once its result was acknowledged.
  const kept = JSON.stringify(device.storage.encryptedArea('requests').writes.at(-1));
  expect(kept).toContain('Sun');
  expect(kept).not.toContain('Moon');
});

test('shows the new balance after an order, even while the server still sends the old one', async () => {
  // The two amounts differ on purpose: the test expects 450, so `walletBalance` has to win over
  // `balanceAfter`.
  answerOrder = () => reply({ ok: true, data: { balanceAfter: 400, walletBalance: 450 } });
  // Raised by the price of the order, so that after the handler takes 50 coins the server reports
  // 500 again, as if it hadn't booked the order yet.
  coins = 550;
  await order('Moon');
  coins = 500;
  await store.refreshAfterChange();
  expect(wallet.balance).toBe(450);
  // The balance from the order's reply holds back the server's figure only for a while. After ten
  // seconds the server's 500 is shown, and later changes such as the drop to 450 come through as
  // well.
  await device.clock.advance(10_000);
  expect(wallet.balance).toBe(500);
  coins = 450;
  await device.clock.advance(30_000);
  expect(wallet.balance).toBe(450);
});

test.each([
  ['CANCELLED', undefined],
  ['ACTIVE', 'The order could not be cancelled: Activated'],
  ['PENDING', en.request_unanswered],
])(
  "if the reply to canceling an order is lost, reports the result based on the order's current status: %s",
  async (status, message) => {
    // Loses each reply to a cancellation but still answers the list of orders, which is where the
    // actual status can be looked up.
    const usual = device.network.onHttp;
    device.network.onHttp = (request) => {
      if (request.url.endsWith('/cancel')) throw new NetworkFailure('reset', '');
      return request.url.includes('/service-orders?')
        ? reply({ ok: true, data: { items: [{ id: 4, status }] } })
        : usual(request);
    };
    const cancel = async () => {
      const order = { id: '4', kind: 'room', productId: '', plan: 'm1', status: 'PENDING' };
      const outcome = await cancelOrder(order);
      return outcome.status === 'done' ? undefined : failureText(outcome);
    };
    // A status of CANCELLED counts as success, ACTIVE explains why it is too late, and PENDING
    // settles nothing, so the buyer is told that no answer came.
    expect(await cancel()).toBe(message);
    const lost = device.network.onHttp;
    const refusal = reply({ ok: false, error: 'ORDER_IS_OVER', message: 'Too late' });
    device.network.onHttp = (request) =>
      request.url.endsWith('/cancel') ? refusal : lost(request);
    // A refusal is also compared with the order's status. If the order turns out to be canceled,
    // the refusal doesn't matter; the server's own text is shown only while the status is still
    // PENDING.
    expect(await cancel()).toBe(status === 'PENDING' ? 'Too late' : message);
  },
);

describe('unconfirmed orders', () => {
  const HOUR_MS = 3_600_000;
  /** The data that the simulated server returns. */
  let done: { orders: object[]; names: object[]; endsAt: string };
  let receivedOrders: { clientRequestId: string; payload?: object }[];
  // Gives for each request the position of the first one with the same id. For example, [0, 0, 2]
  // means that the second request repeated the first and the third was a new order.
  const tries = () => {
    const ids = receivedOrders.map(({ clientRequestId }) => clientRequestId);
    return ids.map((id) => ids.indexOf(id));
  };

  // Runs after the outer setup, so `usual` is the handler that serves the account and the
  // catalogue. Orders no longer reach it, so in this block they are recorded in `receivedOrders`
  // and take no coins.
  beforeEach(async () => {
    done = { orders: [], names: [], endsAt: '2030-01-01' };
    receivedOrders = [];
    const usual = device.network.onHttp;
    device.network.onHttp = (request) => {
      const { url, method, body } = request;
      const services = [{ id: 71, kind: 'chat_box', endsAt: done.endsAt }];
      const things = { accountServices: services, names: [{ label: 'Amber' }] };
      if (url.endsWith('/entitlements')) return reply({ ok: true, data: things });
      if (url.includes('/service-orders?'))
        return reply({ ok: true, data: { items: done.orders } });
      if (url.includes('/names?')) return reply({ ok: true, data: done.names });
      // Requests that change something else, such as cancellations and deletions, simply succeed.
      // Other reads go to the outer handler.
      if (!/redeem|renew/.test(url)) return method === 'GET' ? usual(request) : reply({ ok: true });
      receivedOrders.push(JSON.parse(String(body)));
      return answerOrder();
    };
    // Unless a test replaces it, this reply leaves each order unconfirmed. The reload that follows
    // makes the account and the store pick up the data of the new handler.
    answerOrder = () => reply('<html>Bad gateway</html>', 502);
    await Promise.all([account.refreshAfterChange(), store.refreshAfterChange()]);
  });

  // Looked up on each call, because a reload of the store may replace its products.
  const product = () => store.products[0] as Product;

  test.each([
    ['a new name', () => order('Moon')],
    ['a name that the account already has', () => order('Amber')],
    [
      'a renewal',
      () => placeOrder(renewalRequest({ id: '71', kind: 'chat_box' }, product(), 'm1')),
    ],
  ])(
    "repeating an unconfirmed order hours later doesn't charge the user twice: %s",
    async (_what, again) => {
      expect(await again()).toMatchObject({
        done: false,
        refusal: en.order_unanswered,
      });
      // The server now shows signs that the purchase or renewal went through. The pending order
      // must still be repeated under its old id, and not be taken as finished because of them.
      done.orders = [{ id: 5, serviceKind: 'name', planCode: 'm1', status: 'ACTIVE' }];
      done.endsAt = '2030-02-01';
      await Promise.all([account.refreshAfterChange(), store.refreshAfterChange()]);
      // Twenty hours stay below the limit of one day after which an unconfirmed order would
      // expire.
      await device.clock.advance(20 * HOUR_MS);
      answerOrder = () => reply({ ok: true, data: { result: { un_pass: '123456' } } });
      expect(await acknowledge(again())).toMatchObject({ isRepeated: true, password: '123456' });
      expect(await acknowledge(again())).toMatchObject({ isRepeated: false });
      expect(tries()).toEqual([0, 0, 2]);
    },
  );

  // The second line assures the buyer that trying again won't cost them twice, so it belongs to
  // replies after which the id is kept.
  const paidOnce = (reason: string) => `${reason}\n${en.never_paid_twice}`;
  // Neither the status nor the presence of an error code settles the outcome here: INTERNAL_ERROR
  // may come with status 200, and ORDER_IN_PROGRESS suggests that the first request is still being
  // handled.
  test.each([
    [200, { error: 'INTERNAL_ERROR' }, paidOnce(en.service_purchase_failed_desc)],
    [408, { error: 'REQUEST_TIMEOUT' }, en.order_unanswered],
    [409, { error: 'ORDER_IN_PROGRESS' }, paidOnce(en.service_purchase_failed_desc)],
    [500, { error: 'SERVICE_ORDER_FAILED' }, paidOnce(en.service_purchase_failed_desc)],
    [429, { error: 'TOO_MANY_REQUESTS' }, paidOnce(en.refused_too_fast)],
    [503, { error: 'SERVER_BUSY' }, paidOnce(en.refused_server_busy)],
    [503, { error: 'MAINTENANCE', message: 'Closed until noon' }, paidOnce('Closed until noon')],
  ])(
    "after the reply %s %j, an order may have succeeded, so the next attempt doesn't charge the user again",
    async (status, body, message) => {
      answerOrder = () => reply({ ok: false, ...body }, status);
      expect(await order('Moon')).toMatchObject({ done: false, refusal: message });
      answerOrder = () => reply({ ok: true, data: {} });
      expect(await acknowledge(order('Moon'))).toMatchObject({ isRepeated: true });
      expect(tries()).toEqual([0, 0]);
    },
  );

  // These replies are definite refusals. The status can decide: SERVICE_ORDER_FAILED ends the
  // order with 400, but leaves it open with 500 in the table above. An unknown or empty code is
  // also final with a status such as 403, 404 or 422.
  test.each([
    [200, 'SERVICE_RENEW_FAILED'],
    [400, 'SERVICE_ORDER_FAILED'],
    [400, 'PASSWORD_TOO_SIMPLE'],
    [403, ''],
    [404, 'E_17'],
    [422, 'E_17'],
  ])(
    'after the error reply %s %s, the next attempt is a new order with the current input',
    async (status, error) => {
      const root = (password: string) =>
        placeOrder(purchaseRequest(product(), 'm1', { name: 'Guard', password }));
      answerOrder = () => reply({ ok: false, error }, status);
      expect(await root('111111')).toMatchObject({ done: false, isRefused: true });
      answerOrder = () => reply({ ok: true, data: {} });
      expect(await acknowledge(root('222222'))).toMatchObject({ isRepeated: false });
      // Since the refused order is over, the corrected password is sent. An unconfirmed order
      // would have kept the first one.
      expect(receivedOrders.at(-1)).toMatchObject({ payload: { password: '222222' } });
      expect(tries()).toEqual([0, 1]);
    },
  );

  test.each([
    ['NAME_ALREADY_EXISTS', 'MOON', tr('order_is_yours', { place: en.panel_names })],
    ['NAME_ALREADY_EXISTS', 'Sun', en.name_already_exists],
    ['ROOT_ALREADY_EXISTS', 'Moon', tr('order_is_yours', { place: en.panel_roots })],
  ])(
    'if an order for "Moon" fails with %s, says whether the user already owns it (they own "%s")',
    async (error, owned, message) => {
      // The two kinds differ in the list that is searched and in the field that holds the name:
      // `nickname` for names and `name` for roots.
      const { kind, good } =
        error === 'NAME_ALREADY_EXISTS'
          ? { kind: 'names', good: { nickname: 'Moon' } }
          : { kind: 'roots', good: { roomNumber: '7', name: 'Moon', password: '123456' } };
      const usual = device.network.onHttp;
      device.network.onHttp = (request) =>
        request.url.includes(`/${kind}?`)
          ? reply({ ok: true, data: [{ id: 9, [kind === 'names' ? 'nickname' : 'name']: owned }] })
          : usual(request);
      const buy = () => placeOrder(purchaseRequest(product(), 'm1', good));
      // This attempt stays unconfirmed and may have succeeded. When the next one fails because the
      // name exists, the name may therefore be the buyer's own, which a look at their list
      // decides. "MOON" matches "Moon" despite the capitals.
      await buy();
      answerOrder = () => reply({ ok: false, error }, 409);
      expect(await buy()).toMatchObject({ done: false, refusal: message });
    },
  );

  test('an unconfirmed order keeps its id if a later attempt is refused, because the first attempt may have succeeded', async () => {
    const lost = answerOrder;
    const refused = () => reply({ ok: false, error: 'INSUFFICIENT_COINS' }, 409);
    const done = () => reply({ ok: true, data: {} });
    const outcomes: OrderOutcome[] = [];
    // The loop assigns `answerOrder` itself, so each attempt gets the next answer. The first
    // refusal ends its order because nothing was pending, so the second attempt takes a new id.
    // That one is lost, and the refusal after it can't rule out that it succeeded, so the id stays
    // for the last two.
    for (answerOrder of [refused, lost, refused, done]) outcomes.push(await order('Moon'));
    expect(tries()).toEqual([0, 1, 1, 1]);
    expect(outcomes.at(-1)).toMatchObject({ isRepeated: true });
  });

  test.each([
    [{ ok: true, data: { status: 'REJECTED' } }, 'Rejected'],
    [{ ok: true, data: { status: 'CANCELLED' } }, 'Cancelled'],
    [{ ok: false, error: 'REJECTED' }, 'Rejected'],
    [{ ok: false, error: 'REJECTED', message: 'No names of brands' }, 'No names of brands'],
  ])(
    'an unconfirmed order is forgotten when the server reports it as canceled or rejected: %j',
    async (answer, message) => {
      await order('Moon');
      // Unlike a refusal for lack of coins, a status of rejected or canceled speaks about the
      // order itself, so the earlier attempt is settled too, even if the reply says `ok: true`.
      answerOrder = () => reply(answer);
      const refusal = expect.stringContaining(message);
      expect(await order('Moon')).toMatchObject({ done: false, isRefused: true, refusal });
      answerOrder = () => reply({ ok: true, data: { status: 'ACTIVE' } });
      expect(await acknowledge(order('Moon'))).toMatchObject({ isRepeated: false });
      expect(tries()).toEqual([0, 0, 2]);
    },
  );

  test('recognizes that a similar order is still unconfirmed before a new one is placed, even after a restart', async () => {
    const name = (nickname: string, plan: Plan = 'm1') =>
      purchaseRequest(product(), plan, { nickname });
    const renewed = (kind: 'name' | 'chat_box') =>
      renewalRequest({ id: '7', kind }, product(), 'm1');
    const hasUnconfirmed = () =>
      [name('moon'), name('Moonn'), name('Moon', 'y1'), renewed('name'), renewed('chat_box')].map(
        hasUnconfirmedOrder,
      );
    // The expected values follow the list above. "moon" is the pending order itself and would
    // merely repeat it, so it gives no warning. Another name, another plan or a renewal of a name
    // is similar but separate, and a chat box is a different kind of service.
    const [none, others] = [Array(5).fill(false), [false, true, true, true, false]];
    expect(hasUnconfirmed()).toEqual(none);
    await order('Moon');
    expect(hasUnconfirmed()).toEqual(others);
    // Stands for a restart: the list in memory is emptied, and the reload has to bring the pending
    // order back from the device.
    idempotencyKeys.pendingRequests = [];
    await store.refreshAfterChange();
    expect(hasUnconfirmed()).toEqual(others);
    answerOrder = () => reply({ ok: true });
    await acknowledge(order('Moon'));
    expect(hasUnconfirmed()).toEqual(none);
  });

  test('an order keeps its id while its form is open, even if another tab has shown the result or a day has passed', async () => {
    const lost = answerOrder;
    // Both attempts from the open form must pass this same object, because it ties them to one id.
    const form: OrderForm = {};
    await order('Moon', form);
    answerOrder = () => reply({ ok: true, data: {} });
    expect(await acknowledge(order('Moon'))).toMatchObject({ isRepeated: true });
    answerOrder = lost;
    // Without the form, two things would have ended the order by now: the acknowledgement from the
    // other tab and the limit of one day.
    await device.clock.advance(25 * HOUR_MS);
    await order('Moon', form);
    answerOrder = () => reply({ ok: true, data: {} });
    expect(await acknowledge(order('Moon', form))).toMatchObject({ isRepeated: true });
    // The result has now been acknowledged through the form itself, so even the same form starts a
    // new order.
    await order('Moon', form);
    expect(tries()).toEqual([0, 0, 0, 0, 4]);
  });

  test('an unconfirmed order expires after a day, or if the clock is set back by more than a day', async () => {
    await order('Moon');
    // The clock now stands 20 hours before the first attempt, which is still within a day. Five
    // more hours back make it 25, counted from the first attempt and not from the second, so the
    // third attempt gets a new id. The last one comes 25 hours after the third and is new as well.
    device.clock.spend(-20 * HOUR_MS);
    await order('Moon');
    device.clock.spend(-5 * HOUR_MS);
    await order('Moon');
    await device.clock.advance(25 * HOUR_MS);
    await order('Moon');
    expect(tries()).toEqual([0, 0, 2, 3]);
  });

  test('canceling an order also forgets the matching unconfirmed order, unless several orders match', async () => {
    const waiting = { id: 5, serviceKind: 'name', planCode: 'm1', status: 'PENDING_PROVISION' };
    const alike = { ...waiting, id: 6 };
    // Each of these differs from the waiting order in one respect, its status, plan or kind, so
    // none of them should count as a match for it.
    const others = [{ status: 'ACTIVE' }, { planCode: 'y1' }, { serviceKind: 'room' }].map(
      (another, index) => ({ ...waiting, id: 7 + index, ...another }),
    );
    const usual = device.network.onHttp;
    const products = [...PRODUCTS, { id: 'small', kind: 'ROOM' }];
    device.network.onHttp = (request) =>
      request.url.endsWith('/service-catalog')
        ? reply({ ok: true, data: { products } })
        : usual(request);
    await store.refreshAfterChange();
    const [name, room] = store.products as [Product, Product];
    const orderAll = async () => {
      // Four orders that must stay apart: two plans of a name, a room, and the renewal of a name,
      // which shares kind and plan with the first purchase.
      for (const wanted of [
        purchaseRequest(name, 'm1', { nickname: 'Moon' }),
        purchaseRequest(name, 'y1', { nickname: 'Moon' }),
        purchaseRequest(room, 'm1', { nameEn: 'Moon' }),
        renewalRequest({ kind: 'name', id: '7' }, name, 'm1'),
      ]) {
        await placeOrder(wanted);
      }
    };
    // In the first round, two waiting orders fit the pending purchase, so canceling one doesn't
    // tell which it was and nothing is forgotten. In the second round just one fits, so its
    // pending purchase is dropped.
    for (const orders of [
      [waiting, alike, ...others],
      [waiting, ...others],
    ]) {
      await orderAll();
      done.orders = orders;
      await store.refreshAfterChange();
      expect(await cancelOrder(store.orders[0]!)).toMatchObject({ status: 'done' });
    }
    await orderAll();
    // The second round repeats all four ids. In the third, only the monthly name purchase has a
    // new id, at position 8; the renewal keeps its own although its kind and plan are the same.
    expect(tries()).toEqual([0, 1, 2, 3, 0, 1, 2, 3, 8, 1, 2, 3]);
  });

  test('an unconfirmed order is forgotten when the purchased name is deleted', async () => {
    await order('Moon');
    await order('Sun');
    done.names = [{ id: 9, nickname: 'Moon' }];
    const names = new OwnNames();
    // The list has to be loaded while it still contains the name, because the deletion is given
    // just the id 9, and the pending order is matched by what was bought.
    await names.list.open();
    done.names = [];
    await names.delete(['9']);
    await order('Moon');
    await order('Sun');
    // Deleting "Moon" frees that name for a new order, while "Sun" goes on with its old id.
    expect(tries()).toEqual([0, 1, 2, 1]);
  });

  test('an unconfirmed order is recognized if its name is typed with different capitalization or spacing', async () => {
    const room = (nameEn: string, size = '50') =>
      placeOrder(purchaseRequest(product(), 'm1', { nameAr: '', nameEn, size }));
    await room('Moon Cafe');
    // The same name with another size is a different order, so it gets its own id.
    await room('Moon Cafe', '100');
    answerOrder = () => reply({ ok: true });
    expect(await acknowledge(room('moon  cafe'))).toMatchObject({ isRepeated: true });
    expect(await acknowledge(room('moon cafe'))).toMatchObject({ isRepeated: false });
    const names = receivedOrders.map(({ payload }) => (payload as { nameEn: string }).nameEn);
    // The repeated order is sent with its original spelling, not as typed the second time. Once it
    // is acknowledged, the new order uses the current spelling.
    expect(names).toEqual(['Moon Cafe', 'Moon Cafe', 'Moon Cafe', 'moon cafe']);
    expect(tries()).toEqual([0, 1, 0, 3]);
  });

  test('an unconfirmed order keeps its first password, even if the user types a different one later', async () => {
    const root = (password: string) =>
      placeOrder(purchaseRequest(product(), 'm1', { name: 'Guard', password }));
    await root('111111');
    answerOrder = () => reply({ ok: true });
    // The first request may have succeeded with "111111", so that password is sent again and shown
    // to the buyer, even though they have just typed another one.
    expect(await acknowledge(root('222222'))).toMatchObject({
      isRepeated: true,
      password: '111111',
    });
    await root('222222');
    expect(receivedOrders.map(({ payload }) => payload)).toMatchObject(
      ['111111', '111111', '222222'].map((password) => ({ password })),
    );
    expect(tries()).toEqual([0, 0, 2]);
  });
});

test('an unconfirmed order is recognized after signing out and in again, but only for the same user', async () => {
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
  // User 2 gets a separate id for the same input, and user 1 finds their own pending order again
  // after the other user's session.
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 1, 0]);
  expect(JSON.stringify(device.storage.area('default').writes)).not.toContain('Moon');
});

test('a buyer who signs out and in again while an order is pending still gets its result', async () => {
  // Does nothing until the order reaches the server, which then puts the function that completes
  // the reply in its place.
  let answer = (_reply: HttpReply) => {};
  answerOrder = () =>
    new Promise((resolve) => {
      answer = resolve;
    });
  const ordered = order('Moon');
  // Signing out earlier could happen before the request is sent, and `answer` would still be the
  // empty function.
  await expect.poll(() => orders.length).toBe(1);
  await account.signOut();
  // The token is new, but the server reports the same user id, so the result still belongs to the
  // person who is signed in.
  await account.signIn('T2');
  answer(reply({ ok: true, data: { result: { un_pass: '123456' } } }));
  expect(await ordered).toMatchObject({ done: true, password: '123456' });
});

test("a second order can't be placed until the reply to the first one has arrived", async () => {
  // Both calls start before either has a reply. The second one fails without reaching the server,
  // and "Sun" can be ordered once the first is finished.
  const outcomes = await Promise.all([order('Moon'), order('Sun')]);
  expect(orders.map(({ nickname }) => nickname)).toEqual(['Moon']);
  expect(outcomes).toMatchObject([{ done: true }, { done: false }]);
  expect(await order('Sun')).toMatchObject({ done: true });
});

test('shows the result of an order without waiting for the store to reload', async () => {
  const usual = device.network.onHttp;
  let answerNews = () => {};
  const news = new Promise<void>((resolve) => {
    answerNews = resolve;
  });
  // Holds back reads until `news` resolves but lets the order itself through. If `placeOrder`
  // waited for the reload, the test would hang at the next `await`.
  device.network.onHttp = (request) =>
    request.method === 'POST' ? usual(request) : news.then(() => usual(request));
  answerOrder = () => reply({ ok: true, data: { walletBalance: 450, result: { un_pass: '1' } } });
  expect(await order('Moon')).toMatchObject({ done: true, password: '1' });
  // No read has been answered yet, so this balance can come only from the reply to the order.
  expect(wallet.balance).toBe(450);
  answerNews();
  await store.refreshAfterChange();
});

test("a late reply to an earlier request doesn't replace the new balance after an order", async () => {
  let answerLate = (_reply: HttpReply) => {};
  const usual = device.network.onHttp;
  device.network.onHttp = (request) => {
    if (!request.url.endsWith('/me')) return usual(request);
    // Restores the usual handler at once, so just this one request is delayed. The change also
    // tells the test below that the request has been sent.
    device.network.onHttp = usual;
    return new Promise((resolve) => {
      answerLate = resolve;
    });
  };
  const slow = account.refresh();
  await expect.poll(() => device.network.onHttp === usual).toBe(true);
  const bought = order('Moon');
  await expect.poll(() => wallet.balance).toBe(450);
  // This reply was requested before the purchase and still carries the old 500 coins, so it must
  // not overwrite the 450.
  answerLate(reply({ ok: true, data: { id: 1, walletCoins: 500 } }));
  await Promise.all([slow, bought]);
  expect(wallet.balance).toBe(450);
});

// A known code is recognized inside a longer one and within an error object. For an unknown code,
// the server's message is shown if it sent one, and otherwise a general text. `ok` has to be the
// boolean, so the text 'true' doesn't make an order successful.
test.each([
  [{ ok: false, error: 'X_INSUFFICIENT_COINS_X' }, 'Your balance is insufficient'],
  [{ ok: false, error: { code: 'ROOM_NOT_FOUND' } }, 'This room is not owned'],
  [{ ok: false, error: 'NOT_ENOUGH_COINS' }, 'Your balance is insufficient'],
  [{ ok: false, error: 'TOO_MANY_REQUESTS' }, 'Please wait'],
  [{ ok: false, error: 'NAME_ACTIVE_ELSEWHERE' }, 'leave the room and try again'],
  [{ ok: false, error: 'E_17', message: 'Closed until noon' }, 'Closed until noon'],
  [{ ok: 'true', error: 'ELSE' }, 'could not be completed'],
  [{ ok: false, error: 'LEDGER_STATE_INVALID' }, 'could not be completed'],
])('shows a readable message if the server refuses an order with %j', async (answer, message) => {
  answerOrder = () => reply(answer);
  const outcome = await order('Moon');
  expect(outcome).toMatchObject({ done: false, refusal: expect.stringContaining(message) });
});

test('the store keeps its products if a refresh fails, but clears them when the user signs out', async () => {
  const usual = device.network.onHttp;
  device.network.onHttp = () => reply('<html>');
  await store.refresh();
  expect([store.isOutdated, store.products.length]).toEqual([true, 1]);
  // The plans come out with the monthly one first, the text '450' as a number, and `x` left out.
  expect(store.products[0]?.offers).toEqual([
    { plan: 'm1', price: 50 },
    { plan: 'y1', price: 450 },
  ]);
  await account.signOut();
  // With nobody signed in, opening the store leaves it empty, and the balance is null, meaning
  // unknown, not zero.
  await store.open();
  expect([store.products, wallet.balance]).toEqual([[], null]);
  device.network.onHttp = usual;
});

test('the store loads for a user who was already signed in when the app started', async () => {
  // Kept so that it can be written back later, which recreates a device with a saved session
  // without going through `signIn`.
  const record = await sessionStore.read();
  await account.clearLocalData();
  await store.open();
  expect(store.products).toEqual([]);
  await sessionStore.write(record!);
  await store.open();
  expect([account.user?.id, store.products.length, wallet.balance]).toEqual(['1', 1, 500]);
});

test("a late reply to an order doesn't change the balance of another user who has signed in since", async () => {
  let answerLate = (_reply: HttpReply) => {};
  answerOrder = () =>
    new Promise((resolve) => {
      answerLate = resolve;
    });
  const bought = order('Moon');
  await expect.poll(() => orders.length).toBe(1);
  await account.signOut();
  await account.signInAs({ id: 2, token: 'T2' });
  // Signing in starts a refresh that can change the balance, so the value to compare with is taken
  // after it has ended.
  await expect.poll(() => account.isRefreshing).toBe(false);
  const balance = wallet.balance;
  answerLate(reply({ ok: true, data: { walletBalance: 450 } }));
  // The order belongs to the previous user, so the current user sees no message about it.
  expect(await bought).toMatchObject({ done: false, refusal: '' });
  expect(wallet.balance).toBe(balance);
});

test('refreshing the store signs the user out if the server has ended the session', async () => {
  device.network.onHttp = () => reply({ ok: false, error: 'NOT_AUTHENTICATED' }, 401);
  await store.refresh();
  // The sign-out need not be complete when the refresh resolves, so the simulated clock moves on
  // before the user is checked.
  await device.clock.advance(20_000);
  expect(account.user).toBeNull();
});
