import { isDeepStrictEqual } from 'node:util';
import { Refusal } from '../protocol/refusal';
import type { EntranceEffect } from '../rooms/member';
import { dayFromToday, daysUntil } from '../shared/days';
import { type Account, isExpired, type LastDay } from './accounts';
import { findOwnedItem, ORDER_PREPARERS, type OrderDetails } from './goods';
import type { ServiceState } from './service_state';

/** The length of each plan in days; null if it never expires. */
const PLANS = { once: null, m1: 30, m3: 90, m6: 180, y1: 365 } as const;
type Plan = keyof typeof PLANS;

export interface Product {
  id: string;
  kind: 'coins' | 'name' | 'room' | 'root' | 'premium_entrance';
  nameAr: string;
  nameEn: string;
  descAr?: string;
  descEn?: string;
  image?: string;
  /** The id of the product's content, such as an entrance effect in the catalogue. */
  assetRef?: string;
  oneTime?: boolean;
  /** The tier of the names that are sold as this product. */
  tier?: number;
  currency?: 'usd';
  plans: Partial<Record<Plan, number>>;
}

interface OrderRequest {
  productId: string;
  planCode: string;
  /** The idempotency key: if a client repeats an order, the user only pays once. */
  clientRequestId: string;
}

export interface Purchase extends OrderRequest {
  payload: OrderDetails;
}

export interface Renewal extends OrderRequest {
  targetKind: string;
  targetId: number;
}

interface Order {
  readonly orderId: number;
  readonly account: Account;
  readonly product: Product;
  readonly planCode: Plan;
  readonly price: number;
  status: 'ACTIVE' | 'PENDING_PROVISION' | 'CANCELLED';
  /** Delivers the order; called when it is due. */
  readonly finish?: () => void;
  readonly dueAt: number;
}

/** How long it takes to set up a room. */
const ROOM_SETUP_MS = 20_000;

/** Sells products for coins from the accounts' wallets. */
export class Store {
  private readonly orders: Order[] = [];
  /** Each completed request with its result, by account and idempotency key. */
  private readonly completedRequests = new Map<string, { request: object; result: object }>();

  constructor(
    private readonly state: ServiceState,
    readonly products: readonly Product[],
  ) {}

  /** The entrance effects in the catalogue, in the format that clients expect. */
  get entrances(): object[] {
    return this.productsOf('premium_entrance').map((product) => ({
      ...describeForCatalogue(product),
      id: product.assetRef,
      effect_url: product.image,
      effect_type: 'svg',
    }));
  }

  /** The entrance effects that the owner of a name has bought and that haven't expired. Guests have none. */
  entrancesOf(nameId: number): readonly Product[] {
    const services = this.state.accounts.ownerOf(nameId)?.services ?? [];
    return this.productsOf('premium_entrance').filter(({ id }) =>
      services.some(({ productId, lastDay }) => productId === id && !isExpired(lastDay)),
    );
  }

  /** The entrance effect that the owner of a name has bound to it. */
  boundEntrance(nameId: number): Product | undefined {
    const services = this.state.accounts.ownerOf(nameId)?.services ?? [];
    return this.entrancesOf(nameId).find(({ id }) =>
      services.some(({ productId, boundNameId }) => productId === id && boundNameId === nameId),
    );
  }

  entranceOf(nameId: number): EntranceEffect | undefined {
    const product = this.boundEntrance(nameId);
    if (!product?.image) return undefined;
    return { id: product.assetRef ?? product.id, url: product.image, title: product.nameAr };
  }

  private productsOf(kind: Product['kind']): readonly Product[] {
    return this.products.filter((product) => product.kind === kind);
  }

  get soldCount(): number {
    return this.orders.length;
  }

  /** The orders of an account, newest first. */
  ordersOf(account: Account): readonly Order[] {
    return this.orders.filter((order) => order.account === account).reverse();
  }

  redeem(account: Account, purchase: Purchase): object {
    return this.runOnce(account, purchase, () => {
      const { product, planCode, price } = this.findOffer(purchase);
      const until = (before: LastDay) => extendLastDay(before, planCode);
      const sale = { state: this.state, account, product, until };
      const deliver = ORDER_PREPARERS[product.kind](sale, purchase.payload);
      const order = { orderId: this.orders.length + 1, account, product, planCode, price };
      if (product.kind === 'room') {
        account.wallet.hold(price);
        const dueAt = Date.now() + ROOM_SETUP_MS;
        const pending: Order = { ...order, status: 'PENDING_PROVISION', finish: deliver, dueAt };
        this.orders.push(pending);
        return {
          // A getter, so that a repeated request returns the current status.
          get status() {
            return pending.status;
          },
        };
      }
      account.wallet.pay(price);
      this.orders.push({ ...order, status: 'ACTIVE', dueAt: 0 });
      return { status: 'ACTIVE', result: deliver() };
    });
  }

  renew(account: Account, renewal: Renewal): object {
    return this.runOnce(account, renewal, () => {
      const { product, planCode, price } = this.findOffer(renewal);
      if (product.kind !== renewal.targetKind) throw new Refusal('SERVICE_PRODUCT_KIND_MISMATCH');
      const { lastDay, extend } = findOwnedItem(this.state, account, product, renewal.targetId);
      if (lastDay === null) throw new Refusal('INVALID_RENEW_ORDER');
      const applyExtension = extend(extendLastDay(lastDay, planCode));
      account.wallet.pay(price);
      applyExtension();
      return { status: 'ACTIVE' };
    });
  }

  cancel(account: Account, orderId: number): void {
    const order = this.ordersOf(account).find((one) => one.orderId === orderId);
    if (order?.status !== 'PENDING_PROVISION') throw new Refusal('SERVICE_TARGET_NOT_FOUND');
    account.wallet.release(order.price);
    order.status = 'CANCELLED';
  }

  tick(now: number): void {
    for (const order of this.orders) {
      if (order.status !== 'PENDING_PROVISION' || order.dueAt > now) continue;
      order.account.wallet.release(order.price);
      order.account.wallet.pay(order.price);
      order.status = 'ACTIVE';
      order.finish?.();
    }
  }

  private findOffer({ productId, planCode }: OrderRequest) {
    const product = this.products.find(({ id }) => id === productId);
    if (!product) throw new Refusal('SERVICE_TARGET_NOT_FOUND');
    const plan = (Object.keys(PLANS) as Plan[]).find((code) => code === planCode);
    const price = plan && product.plans[plan];
    if (!price) throw new Refusal('SERVICE_PLAN_NOT_AVAILABLE');
    return { product, planCode: plan, price };
  }

  /**
   * Carries out a request only once. If the client repeats it because the
   * reply was lost, returns the first result.
   */
  private runOnce(account: Account, request: OrderRequest, run: () => object): object {
    const key = `${account.accountId}/${request.clientRequestId}`;
    const earlier = this.completedRequests.get(key);
    if (earlier && !isDeepStrictEqual(earlier.request, request)) {
      throw new Refusal('IDEMPOTENCY_KEY_REUSED');
    }
    const result = earlier?.result ?? run();
    this.completedRequests.set(key, { request, result });
    return result;
  }
}

/** The new last day, counted from the old one or, if that is in the past, from today. */
function extendLastDay(lastDay: LastDay, planCode: Plan): LastDay {
  const days = PLANS[planCode];
  return days === null ? null : dayFromToday(days + Math.max(lastDay ? daysUntil(lastDay) : 0, 0));
}

/** A product in the catalogue, in the format that clients expect. */
function describeForCatalogue({ id, nameAr, nameEn, image, plans }: Product) {
  return {
    id,
    title_ar: nameAr,
    title_en: nameEn,
    thumb_url: image,
    price_coins: Math.min(...Object.values(plans)),
  };
}
