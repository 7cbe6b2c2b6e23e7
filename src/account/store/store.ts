import { action, makeObservable, observable, observableRef } from 'mobx';
import { idempotencyKeys } from '../../session/idempotency_keys';
import { wallet } from '../../session/wallet';
import { isJsonObject, type JsonObject, objectOf } from '../../text/lenient_json';
import { account } from '../account';
import { accountCache } from '../account_cache';
import type { AccountService, OwnedItem } from '../possessions';
import { Refreshable } from '../refreshable';
import { refreshCatalogues } from './catalogue_refresh';
import {
  type Order,
  type Owned,
  type Product,
  type ProductKind,
  readOrders,
  readProducts,
} from './products';

/** What is to last longer, and what its owner calls it. */
export interface Renewed extends Owned {
  readonly title: string;
}

/** What is for sale, and what the user has ordered, as the server last told it. */
class Store extends Refreshable<void> {
  section: ProductKind = 'name';
  /** What the user has come to renew; null for who buys something new. */
  renewed: Renewed | null = null;
  products: readonly Product[] = [];
  orders: readonly Order[] = [];
  /** Whether the last question for them got no answer, so that products and prices may be old. */
  isOutdated = false;
  /** As the catalogue. */
  areOrdersOutdated = false;
  /** The server has told what there is, now or before. */
  hasCatalogue = false;
  /** It has listed the products since the app began, or somebody else signed in. */
  isCatalogueLoaded = false;
  /** Whose orders these are, "" for nobody's. */
  private owner = '';
  private lastReplies: { catalogue: JsonObject; orders: JsonObject } = {
    catalogue: {},
    orders: {},
  };

  constructor() {
    super();
    makeObservable<Store, 'show'>(this, {
      section: observable,
      renewed: observableRef,
      products: observableRef,
      orders: observableRef,
      isOutdated: observable,
      areOrdersOutdated: observable,
      hasCatalogue: observable,
      isCatalogueLoaded: observable,
      choose: action,
      show: action,
    });
  }

  /** What was ordered or a service was bought as, if it is still sold. */
  productOf({ kind, productId }: AccountService | Order): Product | undefined {
    return this.products.find((one) => one.id === productId && one.kind === kind);
  }

  /** What the user has come to renew, where it can be had for longer by buying this. */
  renewedAs({ id, kind }: Product): Renewed | null {
    const { renewed } = this;
    return renewed?.kind === kind && [id, ''].includes(productIdOf(renewed)) ? renewed : null;
  }

  choose(section: ProductKind, renewed: Renewed | null = null): void {
    this.section = section;
    this.renewed = renewed;
  }

  /** Shows what the device has kept for whoever is signed in; news follow. */
  async open(): Promise<void> {
    await account.followDevice();
    await this.setOwner(account.user?.id ?? '');
    await this.refresh();
  }

  override refresh(): Promise<void> {
    // Nothing on the page waits for these.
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
    wallet.recall(objectOf(catalogue));
  }

  private show(catalogue: JsonObject, orders: JsonObject): void {
    this.lastReplies = { catalogue, orders };
    this.hasCatalogue = Object.keys(catalogue).length > 0;
    this.products = readProducts(catalogue.products);
    this.orders = readOrders(orders.items);
  }

  protected async read(): Promise<void> {
    await this.setOwner(account.user?.id ?? '');
    const { owner } = this;
    if (!owner) return;
    const updateWallet = wallet.ask();
    const keysRead = idempotencyKeys.read();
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

/** The id of the product, "" when the server doesn't say. */
function productIdOf({ kind, id }: Renewed): string {
  const { names = [], rooms = [], roots = [] } = account.possessions ?? {};
  const lists: Partial<Record<ProductKind, readonly OwnedItem[]>> = {
    name: names,
    room: rooms,
    root: roots,
  };
  return lists[kind]?.find((one) => one.id === id)?.productId ?? '';
}

/** Null for anything but a real answer. */
async function fetchObject(path: string): Promise<JsonObject | null> {
  const reply = await account.ask(path);
  return reply?.ok === true && isJsonObject(reply.data) ? reply.data : null;
}
