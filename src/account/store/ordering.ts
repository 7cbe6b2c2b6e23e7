import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { failureWords, isOk, type Reading, settle } from '../../remote/outcome';
import { requestIds } from '../../session/request_ids';
import { wallet } from '../../session/wallet';
import { type Data, mapOf, textOf } from '../../text/lenient';
import { underWay } from '../../ui/under_way';
import { account } from '../account';
import type { Order, Owned, Plan, Product } from './products';
import { store } from './store';

/** What an order brought, or why it didn't, in words for the user. */
export type OrderOutcome =
  | {
      readonly done: true;
      readonly isPending: boolean;
      readonly password: string;
      readonly code: string;
    }
  /** `refusal` is "" when whoever ordered is no longer signed in: they have heard of that. */
  | { readonly done: false; readonly refusal: string };

/** Buys something for coins. `details` is what this kind of good needs to know. */
export function buy(product: Product, planCode: Plan, details: Data): Promise<OrderOutcome> {
  return send('fl', '/service-orders/redeem', {
    productId: product.id,
    planCode,
    payload: details,
  });
}

/** Lets something that the account owns last longer. */
export function renew(
  { id, kind }: Owned,
  product: Product,
  planCode: Plan,
): Promise<OrderOutcome> {
  return send('fl-renew', '/service-orders/renew', {
    targetKind: kind,
    targetId: String(id),
    productId: product.id,
    planCode,
  });
}

const ORDER = 'order';

/** Whether an order has no answer yet. Until then there is no other: both would be paid. */
export const isOrdering = (): boolean => underWay.has(ORDER);

async function send(prefix: string, path: string, order: Data): Promise<OrderOutcome> {
  let outcome: OrderOutcome = { done: false, refusal: tr('order_under_way') };
  await underWay.run(ORDER, async () => {
    outcome = await place(prefix, path, order);
  });
  return outcome;
}

/** Takes back an order that is still to be carried out; resolves with the reason if it wasn't. */
export async function cancelOrder({ id, status }: Order): Promise<string | undefined> {
  let failure: string | undefined = tr('order_under_way');
  await underWay.run(ORDER, async () => {
    const answer = await account.send('postJson', `/service-orders/${id}/cancel`, {}, READING);
    if (answer.status === 'done') wallet.follow(mapOf(answer.reply.data));
    await refreshEverything();
    const outcome = await settle(
      answer,
      () => store.orders,
      (orders) => orders.some((order) => order.id === id && order.status !== status),
    );
    failure = outcome.status === 'done' ? undefined : failureWords(outcome);
  });
  return failure;
}

/** Buys something that costs money in the shop of the phone. */
export function buyForMoney({ id }: Product): Promise<void> {
  return underWay.run(ORDER, async () => {
    await platform.purchases.buy(id);
    await store.refreshAfterChange();
  });
}

async function place(prefix: string, path: string, order: Data): Promise<OrderOutcome> {
  const buyer = account.user?.id;
  const question = JSON.stringify([buyer, path, order], withoutPassword);
  const clientRequestId = await requestIds.for(question, prefix);
  const outcome = await account.send('postJson', path, { ...order, clientRequestId }, READING);
  // Whoever is turned away has not heard what became of an earlier try.
  const isDecided =
    outcome.status === 'done' || (outcome.status === 'refused' && !outcome.isTurnedAway);
  if (isDecided) await requestIds.forget(question);
  const data = outcome.status === 'done' ? mapOf(outcome.reply.data) : {};
  wallet.follow(data);
  // Whatever has become of the order, the wallet shows it. The user hears of it before that: what
  // it brought may be a password that is told only once.
  void refreshEverything();
  if (account.user?.id !== buyer) return { done: false, refusal: '' };
  if (outcome.status !== 'done') {
    return { done: false, refusal: failureWords(outcome, 'order_unanswered') };
  }
  const { un_pass, un_code } = mapOf(data.result);
  return {
    done: true,
    isPending: data.status === 'PENDING_PROVISION',
    password: textOf(un_pass),
    code: textOf(un_code),
  };
}

async function refreshEverything(): Promise<void> {
  await Promise.all([store.refreshAfterChange(), account.refreshAfterChange()]);
}

const withoutPassword = (key: string, value: unknown) => (key === 'password' ? undefined : value);

const READING: Reading = {
  isDone: isOk,
  words: { BAD_NAME: 'err_name_invalid', ROOM_NOT_FOUND: 'service_room_not_owned' },
  otherwise: 'service_purchase_failed_desc',
};
