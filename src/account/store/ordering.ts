import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { sameToServers } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { failureText, isOk, type Outcome, type Reading, refusedFor } from '../../remote/outcome';
import { refusalCode, serverMessageIn } from '../../remote/refusal';
import { type Asked, idempotencyKeys, isSameQuestion } from '../../session/idempotency_keys';
import { wallet } from '../../session/wallet';
import { isJsonObject, type JsonObject, objectOf, textOf } from '../../text/lenient_json';
import { readNickname } from '../../text/read_nickname';
import { pendingTasks } from '../../ui/pending_tasks';
import { account } from '../account';
import { askNames } from '../owned/ask_names';
import { NAME_MESSAGES } from '../owned/own_name';
import { rowsAt } from '../owned/owned_list';
import {
  CANCELLED,
  type Order,
  type Owned,
  PENDING,
  type Plan,
  type Product,
  REJECTED,
  statusText,
} from './products';
import { store } from './store';

/** What an order brought, or why it didn't, in words for the user. */
export type OrderOutcome =
  | Ordered
  /** `refusal` is "" when whoever ordered is no longer signed in: they have heard of that. */
  | { readonly done: false; readonly isRefused: boolean; readonly refusal: string };

export interface Ordered {
  readonly done: true;
  /** It is the order of an earlier try, of which the buyer hadn't heard. */
  readonly isRepeated: boolean;
  readonly isPending: boolean;
  readonly password: string;
  readonly code: string;
  /** To be called once the buyer knows all this: whoever orders the same again means another one. */
  readonly end: () => Promise<void>;
}

/** While it is open, the same order is the one that it has sent, whatever other tabs have heard of that. */
export interface OrderForm {
  sent?: Asked;
}

/** As the server is asked for it. */
export interface Wanted {
  readonly path: string;
  readonly order: JsonObject;
}

const PURCHASE_PATH = '/service-orders/redeem';
const RENEWAL_PATH = '/service-orders/renew';

/** `details` is what this kind of good needs to know. */
export function purchase({ id }: Product, planCode: Plan, details: JsonObject): Wanted {
  return { path: PURCHASE_PATH, order: { productId: id, planCode, payload: details } };
}

/** Lets something that the account owns last longer. */
export function renewal({ kind, id }: Owned, product: Product, planCode: Plan): Wanted {
  const order = { targetKind: kind, targetId: id, productId: product.id, planCode };
  return { path: RENEWAL_PATH, order };
}

const ORDER_TASK = 'order';

/** Whether an order has no answer yet. Until then there is no other: both would be paid. */
export const isOrdering = (): boolean => pendingTasks.has(ORDER_TASK);

export async function placeOrder(wanted: Wanted, form: OrderForm = {}): Promise<OrderOutcome> {
  let outcome: OrderOutcome = { done: false, isRefused: true, refusal: tr('order_under_way') };
  await pendingTasks.run(ORDER_TASK, async () => {
    outcome = await send(wanted, form);
  });
  return outcome;
}

/**
 * Whether the account has ordered something else of this kind, and got no answer: that may be paid as well.
 * The store reads it with its news.
 */
export function hasUnconfirmedOrder({ order }: Wanted): boolean {
  const pending = idempotencyKeys.unanswered
    .map(parseOwnOrder)
    .filter((one) => one !== undefined)
    .filter((one) => kindOf(one.order) === kindOf(order));
  return pending.length > 0 && !pending.some((one) => isSameQuestion(one.order, order));
}

/** What was asked, if this account has ordered something by it. */
function parseOwnOrder(question: string): Wanted | undefined {
  const [buyer, path, order] = JSON.parse(question);
  return buyer === account.user?.id && isJsonObject(order) ? { path, order } : undefined;
}

const kindOf = ({ targetKind, productId }: JsonObject): unknown =>
  targetKind ?? store.products.find(({ id }) => id === productId)?.kind;

async function send({ path, order }: Wanted, form: OrderForm): Promise<OrderOutcome> {
  const buyer = account.user?.id;
  const key = JSON.stringify([buyer, path, order]);
  const prefix = path === PURCHASE_PATH ? 'fl' : 'fl-renew';
  form.sent = await idempotencyKeys.for(key, prefix, form.sent);
  const { id, question, isRepeated } = form.sent;
  const [, , originalOrder] = JSON.parse(question);
  const request = { ...originalOrder, clientRequestId: id };
  const response = await account.send('postJson', path, request, ORDER_REPLY);
  const reply = objectOf(response.status === 'done' && response.reply);
  const endMessage = endMessageIn(reply);
  const outcome = endMessage ? refusedFor(endMessage) : response;
  const end = () => {
    form.sent = undefined;
    return idempotencyKeys.forget((one) => one === question);
  };
  const isRefused = outcome.status === 'refused';
  const isBuyerHere = account.user?.id === buyer;
  const ownedList = isRefused && isBuyerHere && (await ownedListWith(outcome.code, originalOrder));
  // Any other refusal says nothing of an earlier try, nor does what somebody hears who has signed out.
  if (ownedList || endMessage || (isRefused && !isRepeated && isBuyerHere)) await end();
  const data = objectOf(reply.data);
  wallet.apply(data);
  // Whatever has become of the order, the wallet shows it. The user hears of it before that.
  void refreshAccountAndStore();
  if (outcome.status !== 'done') {
    if (!isBuyerHere) return { done: false, isRefused, refusal: '' };
    const refusal = ownedList
      ? tr('order_is_yours', { place: tr(ownedList) })
      : failureText(outcome, 'order_unanswered');
    return { done: false, isRefused, refusal };
  }
  const { un_pass, un_code } = objectOf(data.result);
  // The password that holds is that of the first try.
  const typed = isRepeated ? objectOf(originalOrder.payload).password : '';
  return {
    done: true,
    isRepeated,
    isPending: data.status === PENDING,
    password: textOf(un_pass) || textOf(typed),
    code: textOf(un_code),
    end,
  };
}

/**
 * Where the account has what it can't get because it exists: perhaps since an earlier try, whose answer was
 * lost.
 */
async function ownedListWith(
  code: string,
  { payload }: JsonObject,
): Promise<TranslationKey | undefined> {
  const { nickname, roomNumber, name } = objectOf(payload);
  const has = (rows: readonly JsonObject[] | null, wanted: unknown) =>
    rows?.some((row) => sameToServers(readNickname(row.nickname ?? row.name), textOf(wanted)));
  if (code.includes('NAME_ALREADY_EXISTS')) {
    return has(await askNames(), nickname) ? 'panel_names' : undefined;
  }
  if (!code.includes('ROOT_ALREADY_EXISTS')) return undefined;
  const roots = await rowsAt(`/roots?roomNumber=${encodeURIComponent(textOf(roomNumber))}`);
  return has(roots, name) ? 'panel_roots' : undefined;
}

/** Takes back an order that is still to be carried out. */
export async function cancelOrder(order: Order): Promise<Outcome> {
  let outcome: Outcome = refusedFor(tr('order_under_way'));
  await pendingTasks.run(ORDER_TASK, async () => {
    const path = `/service-orders/${order.id}/cancel`;
    outcome = await account.send('postJson', path, {}, CANCEL_REPLY);
    if (outcome.status === 'done') wallet.apply(objectOf(outcome.reply.data));
    await refreshAccountAndStore();
    const current = store.orders.find(({ id }) => id === order.id);
    // Perhaps by an earlier try, which makes this one a refusal.
    if (current?.status === CANCELLED) outcome = { status: 'done', reply: {} };
    if (outcome.status === 'done') await forgetCancelled(order);
    else if (current && current.status !== order.status)
      outcome = refusedFor(notCancelled(current));
  });
  return outcome;
}

const notCancelled = (order: Order) =>
  `${withColon(tr('service_cancel_failed'))} ${statusText(order)}`;

async function forgetCancelled({ id, kind, plan }: Order): Promise<void> {
  const isSimilar = (other: Order) =>
    other.id !== id && other.kind === kind && other.plan === plan && other.status === PENDING;
  // The list tells no more of an order: the one that got no answer may be another that still waits.
  if (store.orders.some(isSimilar)) return;
  await forgetPurchases((purchase) => purchase.planCode === plan && kindOf(purchase) === kind);
}

/** The name has been deleted. */
export const endPurchaseOf = (nickname: string): Promise<void> =>
  forgetPurchases(({ payload }) => sameToServers(nickname, textOf(objectOf(payload).nickname)));

/** What the buyer has taken back is over: bought again, it is another one. */
async function forgetPurchases(isCancelled: (purchase: JsonObject) => boolean): Promise<void> {
  await idempotencyKeys.forget((question) => {
    const asked = parseOwnOrder(question);
    return asked?.path === PURCHASE_PATH && isCancelled(asked.order);
  });
}

/** Buys something that costs money in the shop of the phone. */
export function buyForMoney({ id }: Product): Promise<void> {
  return pendingTasks.run(ORDER_TASK, async () => {
    await platform.purchases.buy(id);
    await store.refreshAfterChange();
  });
}

async function refreshAccountAndStore(): Promise<void> {
  await Promise.all([store.refreshAfterChange(), account.refreshAfterChange()]);
}

const CANCEL_REPLY: Reading = { isDone: isOk, fallback: 'service_cancel_failed' };

/** In words how the order has ended, if nothing will come of it: the server may say so with a yes or a no. */
function endMessageIn(reply: JsonObject): string | undefined {
  const candidates = [textOf(objectOf(reply.data).status), refusalCode(reply)];
  const status = candidates.find((one) => one === CANCELLED || one === REJECTED);
  if (!status) return undefined;
  const message = tr('order_over', { status: statusText({ status }) });
  const reason = isOk(reply) ? undefined : serverMessageIn(reply);
  return reason ? `${reason}\n${message}` : message;
}

const ORDER_REPLY: Reading = {
  isDone: (reply) => isOk(reply) || endMessageIn(reply) !== undefined,
  isPaid: true,
  byCode: {
    BAD_NAME: 'err_name_invalid',
    ...NAME_MESSAGES,
    ROOM_NOT_FOUND: 'service_room_not_owned',
    SERVICE_ORDER_FAILED: 'service_purchase_failed_desc',
    SERVICE_RENEW_FAILED: 'service_purchase_failed_desc',
  },
  fallback: 'service_purchase_failed_desc',
};
