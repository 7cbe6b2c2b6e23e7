import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { isSameForServers } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import {
  failureText,
  isOk,
  localRefusal,
  type Outcome,
  type ReplyRules,
} from '../../remote/outcome';
import { refusalCode, serverMessageIn } from '../../remote/refusal';
import { idempotencyKeys, isSameRequest, type KeyedRequest } from '../../session/idempotency_keys';
import { wallet } from '../../session/wallet';
import { decodeNickname } from '../../text/decode_nickname';
import { isJsonObject, type JsonObject, objectOf, textOf } from '../../text/lenient_json';
import { pendingTasks } from '../../ui/pending_tasks';
import { account } from '../account';
import { fetchNames } from '../owned/fetch_names';
import { NAME_MESSAGES } from '../owned/own_name';
import { fetchRows } from '../owned/owned_list';
import {
  CANCELLED,
  type Order,
  PENDING,
  type Plan,
  type Product,
  REJECTED,
  type RenewableItem,
  statusText,
} from './products';
import { store } from './store';

/** The result of an order, or the reason for its failure as a message for the user. */
export type OrderOutcome =
  | PlacedOrder
  /** `refusal` is "" if the buyer is no longer signed in, because they have already been told so. */
  | { readonly done: false; readonly isRefused: boolean; readonly refusal: string };

export interface PlacedOrder {
  readonly done: true;
  /** Whether this is the result of an earlier attempt that the buyer hasn't seen yet. */
  readonly isRepeated: boolean;
  readonly isPending: boolean;
  /** The name for which the password and the code are valid: a protected name or a root; "" for none. */
  readonly name: string;
  readonly password: string;
  readonly code: string;
  /** Call this once the buyer has seen the result. From then on, an identical order counts as a new one. */
  readonly acknowledge: () => Promise<void>;
}

/**
 * The last order sent from an open form. Submitting the form again repeats that order instead of placing
 * a new one, even if another tab has already shown the result.
 */
export interface OrderForm {
  sent?: KeyedRequest;
}

/** An order in the format that the server expects. */
export interface OrderRequest {
  readonly path: string;
  readonly order: JsonObject;
}

const PURCHASE_PATH = '/service-orders/redeem';
const RENEWAL_PATH = '/service-orders/renew';

/**
 * Creates an order for a new product. `details` contains the additional data that this kind of product
 * needs.
 */
export function purchaseRequest(
  { id }: Product,
  planCode: Plan,
  details: JsonObject,
): OrderRequest {
  return { path: PURCHASE_PATH, order: { productId: id, planCode, payload: details } };
}

/** Creates an order that renews something the account already owns. */
export function renewalRequest(
  { kind, id }: RenewableItem,
  product: Product,
  planCode: Plan,
): OrderRequest {
  const order = { targetKind: kind, targetId: id, productId: product.id, planCode };
  return { path: RENEWAL_PATH, order };
}

const ORDER_TASK = 'order';

/**
 * Whether an order is pending. Until its result has arrived, no other order can be placed, because the
 * user would pay for both.
 */
export const isOrdering = (): boolean => pendingTasks.has(ORDER_TASK);

export async function placeOrder(
  request: OrderRequest,
  form: OrderForm = {},
): Promise<OrderOutcome> {
  let outcome: OrderOutcome = { done: false, isRefused: true, refusal: tr('order_under_way') };
  await pendingTasks.run(ORDER_TASK, async () => {
    outcome = await send(request, form);
  });
  return outcome;
}

/**
 * Whether the result of another order of this kind is unknown, so that the user might pay for both.
 * Refreshing the store updates the list of such orders.
 */
export function hasUnconfirmedOrder({ order }: OrderRequest): boolean {
  const pending = idempotencyKeys.pendingRequests
    .map(parseOwnOrder)
    .filter((one) => one !== undefined)
    .filter((one) => kindOf(one.order) === kindOf(order));
  return pending.length > 0 && !pending.some((one) => isSameRequest(one.order, order));
}

/** Parses the order from a stored request; undefined if another account placed it. */
function parseOwnOrder(question: string): OrderRequest | undefined {
  const [buyer, path, order] = JSON.parse(question);
  return buyer === account.user?.id && isJsonObject(order) ? { path, order } : undefined;
}

const kindOf = ({ targetKind, productId }: JsonObject): unknown =>
  targetKind ?? store.products.find(({ id }) => id === productId)?.kind;

async function send({ path, order }: OrderRequest, form: OrderForm): Promise<OrderOutcome> {
  const buyer = account.user?.id;
  const key = JSON.stringify([buyer, path, order]);
  const prefix = path === PURCHASE_PATH ? 'fl' : 'fl-renew';
  form.sent = await idempotencyKeys.keyFor(key, prefix, form.sent);
  const { id, question, isRepeated } = form.sent;
  const [, , originalOrder] = JSON.parse(question);
  const request = { ...originalOrder, clientRequestId: id };
  const response = await account.send('postJson', path, request, ORDER_REPLY);
  const reply = objectOf(response.status === 'done' && response.reply);
  const endMessage = endMessageIn(reply);
  const outcome = endMessage ? localRefusal(endMessage) : response;
  const end = () => {
    form.sent = undefined;
    return idempotencyKeys.discard((one) => one === question);
  };
  const isRefused = outcome.status === 'refused';
  const isBuyerHere = account.user?.id === buyer;
  const ownedList = isRefused && isBuyerHere && (await ownedListWith(outcome.code, originalOrder));
  // Only these replies settle the order. Other refusals say nothing about an earlier attempt, nor do
  // replies that arrive after the buyer has signed out.
  if (ownedList || endMessage || (isRefused && !isRepeated && isBuyerHere)) await end();
  const data = objectOf(reply.data);
  wallet.apply(data);
  // Refresh in any case, because the balance shows whether the order was charged. Not awaited, so that
  // the user sees the result first.
  void refreshAccountAndStore();
  if (outcome.status !== 'done') {
    if (!isBuyerHere) return { done: false, isRefused, refusal: '' };
    const refusal = ownedList
      ? tr('order_is_yours', { place: tr(ownedList) })
      : failureText(outcome, 'order_unanswered');
    return { done: false, isRefused, refusal };
  }
  const { un_pass, un_code } = objectOf(data.result);
  const { nickname, name, password } = objectOf(originalOrder.payload);
  // For a repeated order, the password from the first attempt is the valid one.
  const typed = isRepeated ? password : '';
  return {
    done: true,
    isRepeated,
    isPending: data.status === PENDING,
    name: textOf(nickname ?? name),
    password: textOf(un_pass) || textOf(typed),
    code: textOf(un_code),
    acknowledge: end,
  };
}

/**
 * If the server refuses an order because the item already exists, checks whether the account owns that
 * item. It may come from an earlier attempt whose reply was lost. Resolves with the title of the list
 * that contains the item.
 */
async function ownedListWith(
  code: string,
  { payload }: JsonObject,
): Promise<TranslationKey | undefined> {
  const { nickname, roomNumber, name } = objectOf(payload);
  const has = (rows: readonly JsonObject[] | null, target: unknown) =>
    rows?.some((row) => isSameForServers(decodeNickname(row.nickname ?? row.name), textOf(target)));
  if (code.includes('NAME_ALREADY_EXISTS')) {
    return has(await fetchNames(), nickname) ? 'panel_names' : undefined;
  }
  if (!code.includes('ROOT_ALREADY_EXISTS')) return undefined;
  const roots = await fetchRows(`/roots?roomNumber=${encodeURIComponent(textOf(roomNumber))}`);
  return has(roots, name) ? 'panel_roots' : undefined;
}

/** Cancels an order that hasn't been carried out yet. */
export async function cancelOrder(order: Order): Promise<Outcome> {
  let outcome: Outcome = localRefusal(tr('order_under_way'));
  await pendingTasks.run(ORDER_TASK, async () => {
    const path = `/service-orders/${order.id}/cancel`;
    outcome = await account.send('postJson', path, {}, CANCEL_REPLY);
    if (outcome.status === 'done') wallet.apply(objectOf(outcome.reply.data));
    await refreshAccountAndStore();
    const current = store.orders.find(({ id }) => id === order.id);
    // The server also refuses the request if an earlier attempt has already canceled the order.
    if (current?.status === CANCELLED) outcome = { status: 'done', reply: {} };
    if (outcome.status === 'done') await forgetCancelled(order);
    else if (current && current.status !== order.status)
      outcome = localRefusal(notCancelled(current));
  });
  return outcome;
}

const notCancelled = (order: Order) =>
  `${withColon(tr('service_cancel_failed'))} ${statusText(order)}`;

async function forgetCancelled({ id, kind, plan }: Order): Promise<void> {
  const isSimilar = (other: Order) =>
    other.id !== id && other.kind === kind && other.plan === plan && other.status === PENDING;
  // The list doesn't contain enough details to tell similar orders apart. If another one is still
  // pending, it may be the order with the unknown result.
  if (store.orders.some(isSimilar)) return;
  await forgetPurchases((purchase) => purchase.planCode === plan && kindOf(purchase) === kind);
}

/** Forgets the unconfirmed purchase of a name that has been deleted. */
export const forgetPurchaseOf = (nickname: string): Promise<void> =>
  forgetPurchases(({ payload }) => isSameForServers(nickname, textOf(objectOf(payload).nickname)));

/**
 * Forgets unconfirmed purchases that were canceled, so that buying the same item again counts as a new
 * order.
 */
async function forgetPurchases(isCancelled: (purchase: JsonObject) => boolean): Promise<void> {
  await idempotencyKeys.discard((question) => {
    const request = parseOwnOrder(question);
    return request?.path === PURCHASE_PATH && isCancelled(request.order);
  });
}

/** Buys a product with real money in the phone's app store. */
export function buyInAppStore({ id }: Product): Promise<void> {
  return pendingTasks.run(ORDER_TASK, async () => {
    await platform.purchases.buy(id);
    await store.refreshAfterChange();
  });
}

async function refreshAccountAndStore(): Promise<void> {
  await Promise.all([store.refreshAfterChange(), account.refreshAfterChange()]);
}

const CANCEL_REPLY: ReplyRules = { isDone: isOk, fallback: 'service_cancel_failed' };

/**
 * Returns the message for an order that was canceled or rejected. The server may report this in a
 * success or in an error reply.
 */
function endMessageIn(reply: JsonObject): string | undefined {
  const candidates = [textOf(objectOf(reply.data).status), refusalCode(reply)];
  const status = candidates.find((one) => one === CANCELLED || one === REJECTED);
  if (!status) return undefined;
  const message = tr('order_over', { status: statusText({ status }) });
  const reason = isOk(reply) ? undefined : serverMessageIn(reply);
  return reason ? `${reason}\n${message}` : message;
}

const ORDER_REPLY: ReplyRules = {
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
