import { type TranslationKey, tr } from '../../i18n/translations';
import { requestIds } from '../../session/request_ids';
import { wallet } from '../../session/wallet';
import { type Data, mapOf, textOf } from '../../text/lenient';
import { account } from '../account/account';
import type { AccountService } from '../account/possessions';
import type { Order, Plan, Product } from './products';
import { store } from './store';

/** What an order brought, or why it didn't, in words for the user. */
export type OrderOutcome =
  | {
      readonly done: true;
      readonly isPending: boolean;
      readonly password: string;
      readonly code: string;
    }
  | { readonly done: false; readonly refusal: string };

/** Buys something for coins. `details` is what this kind of good needs to know. */
export function buy(product: Product, planCode: Plan, details: Data): Promise<OrderOutcome> {
  return send('fl', '/service-orders/redeem', {
    productId: product.id,
    planCode,
    payload: details,
  });
}

/** Lets a service of the account last longer. */
export function renew(
  { id, kind }: AccountService,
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

/** Takes back an order that is still to be carried out; resolves with the reason if it wasn't. */
export async function cancelOrder({ id }: Order): Promise<string | undefined> {
  const reply = await account.send('postJson', `/service-orders/${id}/cancel`, {});
  if (reply?.ok === true) wallet.follow(mapOf(reply.data));
  await refreshEverything();
  if (reply?.ok === true) return undefined;
  const refusal = textOf(reply?.error);
  return refusal ? refusalText(refusal) : tr('account_no_answer');
}

async function send(prefix: string, path: string, order: Data): Promise<OrderOutcome> {
  const question = JSON.stringify([account.user?.id, path, order], withoutPassword);
  const clientRequestId = await requestIds.for(question, prefix);
  const reply = await account.send('postJson', path, { ...order, clientRequestId });
  const refusal = textOf(reply?.error);
  const isAnswered = reply?.ok === true || refusal !== '';
  // Whoever is told to sign in or to wait has not heard what became of an earlier try.
  const isTurnedAway = reply?.statusCode === 401 || reply?.statusCode === 429;
  if (isAnswered && !isTurnedAway) await requestIds.forget(question);
  const data = mapOf(reply?.data);
  if (reply?.ok === true) wallet.follow(data);
  // Whatever has become of the order, the wallet shows it. The user hears of it before that: what
  // it brought may be a password that is told only once.
  void refreshEverything();
  if (reply?.ok !== true) {
    return { done: false, refusal: isAnswered ? refusalText(refusal) : tr('order_unanswered') };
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

/** Codes with which the server refuses, each possibly inside a longer text; the first one counts. */
const REFUSALS: readonly (readonly [code: string, words: TranslationKey])[] = [
  ['INSUFFICIENT_SERVICE_AVAILABLE_COINS', 'service_available_insufficient'],
  ['INSUFFICIENT_COINS', 'service_insufficient_coins'],
  ['IDEMPOTENCY_KEY_REUSED', 'service_idempotency_conflict'],
  ['NAME_ALREADY_EXISTS', 'name_already_exists'],
  ['BAD_NAME', 'err_name_invalid'],
  ['NAME_ACTIVE_ELSEWHERE', 'err_name_active_elsewhere'],
  ['ROOT_ALREADY_EXISTS', 'root_already_exists'],
  ['ROOT_NAME_RESERVED_BY_GLOBAL_AUTHORITY', 'root_name_reserved'],
  ['SERVICE_ALREADY_OWNED', 'service_already_owned'],
  ['SERVICE_USD_CHECKOUT_REQUIRED', 'service_needs_dollars'],
  ['COIN_TOPUP_CHECKOUT_REQUIRED', 'coins_need_checkout'],
  ['NAME_TIER_TOO_LOW', 'panel_tier_too_low'],
  ['SERVICE_EXPIRED', 'panel_service_over'],
  ['SERVICE_NOT_BINDABLE', 'panel_service_not_bindable'],
  ['ROOT_PERIOD_OUTSIDE_ROOM', 'root_period_outside_room'],
  ['ROOM_NOT_FOUND', 'service_room_not_owned'],
  ['NETWORK_NOT_FOUND', 'service_network_invalid'],
  ['SERVICE_PLAN_NOT_AVAILABLE', 'service_plan_unavailable'],
  ['SERVICE_PRODUCT_KIND_MISMATCH', 'service_product_mismatch'],
  ['SERVICE_TARGET_NOT_FOUND', 'service_target_not_found'],
  ['INVALID_RENEW_ORDER', 'service_renew_invalid'],
  ['ROOM_ORDER_DETAILS_REQUIRED', 'service_room_details_required'],
  ['ROOT_DETAILS_REQUIRED', 'service_root_details_required'],
];

function refusalText(refusal: string): string {
  const known = REFUSALS.find(([code]) => refusal.includes(code));
  return tr(known ? known[1] : 'service_purchase_failed_desc');
}
