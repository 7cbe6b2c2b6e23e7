import { inUserScript } from '../../i18n/direction';
import { type TranslationKey, tr } from '../../i18n/translations';
import {
  displayTextOf,
  entryOf,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../../text/lenient_json';
import { SERVICE_KINDS } from '../entitlements';

/** The kinds of products, in the order of the store's sections. */
export const PRODUCT_KINDS = ['coins', 'name', 'room', 'root', ...SERVICE_KINDS] as const;
export type ProductKind = (typeof PRODUCT_KINDS)[number];

/** The periods for which a product can be bought. The first one is the default. */
export const PLANS = ['once', 'm1', 'm3', 'm6', 'y1'] as const;
export type Plan = (typeof PLANS)[number];

export interface Offer {
  readonly plan: Plan;
  /** The price in coins, or in dollars if `isInDollars` is set for the product. */
  readonly price: number;
}

export interface Product {
  readonly id: string;
  readonly kind: ProductKind;
  readonly names: LocalizedTexts;
  readonly descriptions: LocalizedTexts;
  readonly image: string;
  /** The id of the product's entrance effect, or a URL. */
  readonly assetRef: string;
  readonly isOneTime: boolean;
  readonly isInDollars: boolean;
  readonly offers: readonly Offer[];
}

/** An item that the account owns and can renew. */
export interface RenewableItem {
  readonly kind: ProductKind;
  /** The item's id in the control panel. */
  readonly id: string;
}

export interface LocalizedTexts {
  readonly ar: string;
  readonly en: string;
}

export interface Order {
  /** The order's id; "" if the server sends none. */
  readonly id: string;
  readonly kind: string;
  /** The id of the ordered product; "" if the server doesn't send it. */
  readonly productId: string;
  readonly plan: string;
  /** The status code sent by the server. */
  readonly status: string;
}

export const COINS_PER_DOLLAR = 10;

export function readProducts(rows: unknown): readonly Product[] {
  return listOf(rows)
    .filter(isJsonObject)
    .flatMap((row) => {
      const kind = PRODUCT_KINDS.find((known) => known === textOf(row.kind).toLowerCase());
      const id = textOf(row.id);
      return kind && id ? [readProduct(row, id, kind)] : [];
    });
}

function readProduct(row: JsonObject, id: string, kind: ProductKind): Product {
  const code = textOf(row.code) || id;
  const plans = objectOf(row.plans);
  const names = localizedTexts(row.nameAr, row.nameEn);
  return {
    id,
    kind,
    names: { ar: names.ar || code, en: names.en || code },
    descriptions: localizedTexts(row.descAr, row.descEn),
    image: textOf(row.image),
    assetRef: textOf(row.assetRef),
    isOneTime: kind === 'sound_emoji' || row.oneTime === true,
    isInDollars: kind === 'coins' || textOf(row.currency).toLowerCase() === 'usd',
    offers: PLANS.map((plan) => ({ plan, price: priceOf(plans[plan]) })).filter(
      ({ price }) => price > 0,
    ),
  };
}

/** The status of an order that hasn't been carried out yet. */
export const PENDING = 'PENDING_PROVISION';
export const CANCELLED = 'CANCELLED';
export const REJECTED = 'REJECTED';

export function readOrders(rows: unknown): readonly Order[] {
  return listOf(rows)
    .filter(isJsonObject)
    .map((row) => ({
      id: textOf(row.id),
      kind: textOf(row.serviceKind).toLowerCase(),
      productId: textOf(row.productId),
      plan: textOf(row.planCode),
      status: displayTextOf(row.status),
    }));
}

const STATUSES: Readonly<Partial<Record<string, TranslationKey>>> = {
  [PENDING]: 'service_status_pending',
  ACTIVE: 'service_status_provisioned',
  PROVISIONED: 'service_status_provisioned',
  [CANCELLED]: 'service_status_cancelled',
  [REJECTED]: 'service_status_rejected',
};

export function statusText({ status }: Pick<Order, 'status'>): string {
  const key = entryOf(STATUSES, status);
  return key ? tr(key) : status;
}

/** Reads a text in both languages. If one is missing, the other is used for both. */
function localizedTexts(ar: unknown, en: unknown): LocalizedTexts {
  return { ar: displayTextOf(ar ?? en), en: displayTextOf(en ?? ar) };
}

function priceOf(value: unknown): number {
  const price = Number(textOf(value));
  return Number.isFinite(price) ? price : 0;
}

export function localizedText({ ar, en }: LocalizedTexts): string {
  return inUserScript(ar, en);
}

/** Rounds the price to cents. */
export function roundedPrice(price: number): number {
  return Math.round(price * 100) / 100;
}
