import { action, makeObservable, observable, observableRef } from 'mobx';
import { idempotencyKeys } from '../../session/idempotency_keys';
import { wallet } from '../../session/wallet';
import { isJsonObject, type JsonObject, objectOf } from '../../text/lenient_json';
import { account } from '../account';
import { accountCache } from '../account_cache';
import type { AccountService, OwnedItem } from '../entitlements';
import { Refreshable } from '../refreshable';
import { refreshCatalogues } from './catalogue_refresh';
import {
  type Order,
  type Product,
  type ProductKind,
  type RenewableItem,
  readOrders,
  readProducts,
} from './products';

/** An item that the user wants to renew, with the title that they know it by. */
export interface RenewalTarget extends RenewableItem {
  readonly title: string;
}

/** The products for sale and the user's orders, as last received from the server. */
class Store extends Refreshable<void> {
  section: ProductKind = 'name';
  /** The item that the user wants to renew; null if they are buying something new. */
  renewalTarget: RenewalTarget | null = null;
  products: readonly Product[] = [];
  orders: readonly Order[] = [];
  /** Whether the last request for the products failed, so that their prices may be outdated. */
  isOutdated = false;
  /** Whether the last request for the orders failed. */
  areOrdersOutdated = false;
  /** Whether the server has sent the list of products since the app started or the user changed. */
  isCatalogueLoaded = false;
  /** The id of the user who placed these orders; "" for none. */
  private owner = '';
  private lastReplies: { catalogue: JsonObject; orders: JsonObject } = {
    catalogue: {},
    orders: {},
  };

  constructor() {
    super();
    makeObservable<Store, 'lastReplies' | 'show'>(this, {
      section: observable,
      renewalTarget: observableRef,
      products: observableRef,
      orders: observableRef,
      isOutdated: observable,
      areOrdersOutdated: observable,
      isCatalogueLoaded: observable,
      lastReplies: observableRef,
      selectSection: action,
      show: action,
    });
  }

  /** Whether the server has ever sent its catalogue to this user, even before a restart. */
  get hasCatalogue(): boolean {
    return Object.keys(this.lastReplies.catalogue).length > 0;
  }

  /** Returns the product that was ordered or bought, if it is still for sale. */
  productOf({ kind, productId }: AccountService | Order): Product | undefined {
    return this.products.find((one) => one.id === productId && one.kind === kind);
  }

  /** Returns the item that the user wants to renew if buying this product renews it. */
  renewalTargetFor({ id, kind }: Product): RenewalTarget | null {
    const { renewalTarget } = this;
    return renewalTarget?.kind === kind && [id, ''].includes(productIdOf(renewalTarget))
      ? renewalTarget
      : null;
  }

  selectSection(section: ProductKind, renewalTarget: RenewalTarget | null = null): void {
    this.section = section;
    this.renewalTarget = renewalTarget;
  }

  /** Shows the cached data of the signed-in user, then refreshes it. */
  async open(): Promise<void> {
    await account.syncWithDevice();
    await this.setOwner(account.user?.id ?? '');
    await this.refresh();
  }

  override refresh(): Promise<void> {
    // Not awaited, because nothing on the page needs these catalogues.
    void refreshCatalogues();
    return super.refresh();
  }

  private async setOwner(owner: string): Promise<void> {
    if (owner === this.owner) return;
    this.owner = owner;
    this.isOutdated = false;
    this.areOrdersOutdated = false;
    this.isCatalogueLoaded = false;
    this.show({}, {});
    const { catalogue, orders } = await accountCache.read('store');
    if (!owner || owner !== this.owner) return;
    this.show(objectOf(catalogue), objectOf(orders));
    wallet.restore(objectOf(catalogue));
  }

  private show(catalogue: JsonObject, orders: JsonObject): void {
    this.lastReplies = { catalogue, orders };
    this.products = readProducts(catalogue.products);
    this.orders = readOrders(orders.items);
  }

  protected async read(): Promise<void> {
    await this.setOwner(account.user?.id ?? '');
    const { owner } = this;
    if (!owner) return;
    const updateWallet = wallet.beginRequest();
    const keysRead = idempotencyKeys.load();
    const [catalogue, orders] = await Promise.all(
      ['/service-catalog', '/service-orders?limit=80'].map(fetchObject),
    );
    await keysRead;
    if (owner !== this.owner || owner !== account.user?.id) return;
    this.isOutdated = !catalogue;
    this.isCatalogueLoaded ||= Array.isArray(catalogue?.products);
    this.areOrdersOutdated = !orders;
    this.show(catalogue ?? this.lastReplies.catalogue, orders ?? this.lastReplies.orders);
    if (catalogue) updateWallet(catalogue);
    await accountCache.save('store', this.lastReplies);
  }
}

export const store = new Store();

/** Returns the id of the product that was bought; "" if the server doesn't send it. */
function productIdOf({ kind, id }: RenewalTarget): string {
  const { names = [], rooms = [], roots = [] } = account.entitlements ?? {};
  const lists: Partial<Record<ProductKind, readonly OwnedItem[]>> = {
    name: names,
    room: rooms,
    root: roots,
  };
  return lists[kind]?.find((one) => one.id === id)?.productId ?? '';
}

/** Fetches an object. Resolves with null unless the reply reports success and contains one. */
async function fetchObject(path: string): Promise<JsonObject | null> {
  const reply = await account.getJson(path);
  return reply?.ok === true && isJsonObject(reply.data) ? reply.data : null;
}
