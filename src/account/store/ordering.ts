import { type TranslationKey, tr } from '../../i18n/translations';
import { sameNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import {
  failureWords,
  isOk,
  type Outcome,
  type Reading,
  refusedFor,
  settle,
} from '../../remote/outcome';
import { requestIds } from '../../session/request_ids';
import { wallet } from '../../session/wallet';
import { type Data, mapOf, textOf } from '../../text/lenient';
import { parseServerDate } from '../../text/server_date';
import { underWay } from '../../ui/under_way';
import { account } from '../account';
import { CANCELLED, type Order, type Owned, type Plan, type Product, statusText } from './products';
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
  | { readonly done: false; readonly refusal: string; readonly code?: string };

/**
 * Gives the way to buy something for coins, which may take several tries. `details` is what this kind of
 * good needs to know.
 */
export function purchaseOf(product: Product, planCode: Plan) {
  const toldNow = store.newestOrder(product.kind);
  return (details: Data): Promise<OrderOutcome> => {
    const order = { productId: product.id, planCode, payload: details };
    const purchase: Placed = {
      prefix: 'fl',
      path: '/service-orders/redeem',
      order,
      told: toldNow,
      // Who orders something new once more soon wants to hear what it has brought, such as a password.
      // Who buys their own name again has it for longer.
      doneDoubtMs: isOwnName(details.nickname) ? 0 : SOON_MS,
      unanswered: 'order_unanswered',
      async settled(send, told) {
        const answer = await send();
        if (answer.status !== 'refused' || answer.code !== KEY_REUSED) return answer;
        // An earlier try has arrived, with another password.
        await store.refreshAfterChange();
        if (store.isOutdated) return { status: 'unanswered' };
        const isThere = (store.newestOrder(product.kind) ?? 0) > (told ?? 0);
        return isThere ? refusedFor(tr('order_first_password')) : answer;
      },
    };
    return inTurn(async () => {
      const outcome = await place(purchase);
      // If that one has brought nothing, this one is the first.
      return !outcome.done && outcome.code === KEY_REUSED ? place(purchase) : outcome;
    });
  };
}

const SOON_MS = 10 * 60_000;

const isOwnName = (nickname: unknown) =>
  account.possessions?.names.some(({ title }) => sameNick(title, textOf(nickname)));

const KEY_REUSED = 'IDEMPOTENCY_KEY_REUSED';

/**
 * Gives the way to let something that the account owns last longer, which may take several tries. Without
 * an answer its new end shows that it does; once the user can see that, the next renewal is another one.
 */
export function renewalOf(owned: Owned, product: Product, planCode: Plan) {
  const readTime = async () => {
    await refreshEverything();
    return timeLeftOf(owned);
  };
  const renewal: Placed = {
    prefix: 'fl-renew',
    path: '/service-orders/renew',
    order: {
      targetKind: owned.kind,
      targetId: String(owned.id),
      productId: product.id,
      planCode,
    },
    told: timeLeftOf(owned),
    doneDoubtMs: 0,
    unanswered: 'request_unanswered',
    settled: (send, told) => settle(send(), readTime, (time) => told !== null && time > told),
  };
  return (): Promise<OrderOutcome> => inTurn(() => place(renewal));
}

/** How long it still lasts, as a number that only a renewal lets grow; null when nobody has told. */
function timeLeftOf({ kind, id }: Owned): number | null {
  const { possessions } = account;
  const isIt = (item: { readonly id: string | number }) => String(item.id) === String(id);
  if (kind === 'name' || kind === 'room' || kind === 'root') {
    const item = possessions?.[`${kind}s`].find(isIt);
    return item?.isExpired ? -1 : (item?.daysLeft ?? null);
  }
  const service = possessions?.services.find(isIt);
  return parseServerDate(service?.endsAt ?? '')?.getTime() ?? null;
}

const ORDER = 'order';

/** Whether an order has no answer yet. Until then there is no other: both would be paid. */
export const isOrdering = (): boolean => underWay.has(ORDER);

async function inTurn(send: () => Promise<OrderOutcome>): Promise<OrderOutcome> {
  let outcome: OrderOutcome = { done: false, refusal: tr('order_under_way') };
  await underWay.run(ORDER, async () => {
    outcome = await send();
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
    const now = store.orders.find((order) => order.id === id);
    // Perhaps by an earlier try, which makes this one a refusal.
    if (answer.status === 'done' || now?.status === CANCELLED) failure = undefined;
    else failure = now && now.status !== status ? statusText(now) : failureWords(answer);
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

interface Placed {
  readonly prefix: string;
  readonly path: string;
  readonly order: Data;
  /** For these two see `requestIds.for`. */
  readonly told: number | null;
  readonly doneDoubtMs: number;
  /** What the user reads without an answer. */
  readonly unanswered: TranslationKey;
  /** Sends it, and looks for what has become of it without an answer. `told` is that of the first try. */
  readonly settled: (send: () => Promise<Outcome>, told: number | null) => Promise<Outcome>;
}

async function place(placed: Placed): Promise<OrderOutcome> {
  const { prefix, path, order, settled, unanswered, ...now } = placed;
  const buyer = account.user?.id;
  const question = JSON.stringify([buyer, path, order], withoutPassword);
  const { id: clientRequestId, told } = await requestIds.for(question, prefix, now);
  const send = () => account.send('postJson', path, { ...order, clientRequestId }, READING);
  const outcome = await settled(send, told);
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
    const refusal = failureWords(outcome, unanswered);
    return outcome.status === 'refused'
      ? { done: false, refusal, code: outcome.code }
      : { done: false, refusal };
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
