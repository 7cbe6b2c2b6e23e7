import { Refusal } from '../protocol/refusal';
import { FEATURED_NETWORK_ID, Room } from '../rooms/room';
import { nicknameKey } from '../shared/nicknames';
import { randomDigits } from '../shared/random_digits';
import type { Account, LastDay } from './accounts';
import { requireWithinRoomPeriod } from './roots';
import type { ServiceState } from './service_state';
import type { Product } from './store';

/** The details of an order, as the client sends them. */
export type OrderDetails = Record<string, unknown>;

interface Sale {
  readonly state: ServiceState;
  readonly account: Account;
  readonly product: Product;
  /**
   * Returns the last day of a purchase. To extend an existing purchase, pass
   * its current last day; otherwise pass null.
   */
  readonly until: (before: LastDay) => LastDay;
}

/**
 * Throws if the order is not possible. Otherwise returns a function that delivers it, to be
 * called after the payment.
 */
type PrepareOrder = (sale: Sale, details: OrderDetails) => () => object;

const FIRST_BOUGHT_ROOM = 7001;
const FIRST_SERVICE_ID = 1001;

const name: PrepareOrder = ({ state, account, product, until }, details) => {
  const owned = state.names.findByNickname(trimmedText(details.nickname));
  const lastDay = owned && account.names.get(owned.nameId);
  // Buying a name that the account already owns extends it.
  if (owned && lastDay) {
    if (product !== productOfName(state, owned.tier)) {
      throw new Refusal('SERVICE_PRODUCT_KIND_MISMATCH');
    }
    return () => {
      account.names.set(owned.nameId, until(lastDay));
      return {};
    };
  }
  const nickname = requireFreeNickname(state, details.nickname);
  return () => {
    const [password, code] = [randomDigits(6), randomDigits(4)];
    const { nameId } = state.names.protect({ nickname, password, code, tier: tierOf(product) });
    account.names.set(nameId, until(null));
    return { un_pass: password, un_code: code };
  };
};

const tierOf = ({ tier = 1 }: Product) => tier;

/** The product for renewing a name of this tier: the one with the highest tier that isn't above it. */
export function productOfName({ store }: ServiceState, tier: number): Product | undefined {
  const products = store.products.filter(({ kind }) => kind === 'name');
  return products
    .filter((product) => tierOf(product) <= tier)
    .sort((a, b) => tierOf(b) - tierOf(a))[0];
}

const root: PrepareOrder = ({ state, account, until }, details) => {
  const roomNumber = trimmedText(details.roomNumber);
  const rootName = trimmedText(details.name);
  const password = trimmedText(details.password);
  if (!roomNumber || !rootName || !/^\d{6}$/.test(password)) {
    throw new Refusal('ROOT_DETAILS_REQUIRED');
  }
  const lastDay = until(null);
  state.roots.requireAvailable(account, roomNumber, rootName, lastDay);
  return () => {
    const { accountId } = account;
    state.roots.add({ accountId, roomNumber, name: rootName, password, lastDay });
    return { un_pass: password };
  };
};

const room: PrepareOrder = ({ state, account, until }, details) => {
  // Many users enter the room's name in one language only.
  const nameAr = trimmedText(details.nameAr) || trimmedText(details.nameEn);
  const nameEn = trimmedText(details.nameEn) || nameAr;
  const networkId = trimmedText(details.networkId);
  const capacity = [50, 100, 150].find((size) => String(size) === details.size);
  if (!nameAr || !capacity) throw new Refusal('ROOM_ORDER_DETAILS_REQUIRED');
  const isValidNetwork =
    networkId !== FEATURED_NETWORK_ID && state.networks.some(({ id }) => id === networkId);
  if (!isValidNetwork) throw new Refusal('NETWORK_NOT_FOUND');
  return () => {
    let number = FIRST_BOUGHT_ROOM;
    while (state.rooms.has(String(number))) number += 1;
    const init = { number: String(number), networkId, nameAr, nameEn, capacity, staff: [] };
    state.rooms.set(init.number, new Room(init));
    account.rooms.set(init.number, until(null));
    return {};
  };
};

const entrance: PrepareOrder = ({ state, account, product, until }) => {
  const isOwned = account.services.some(
    ({ productId, lastDay }) => productId === product.id && lastDay === null,
  );
  // A permanent effect can't be bought twice. Effects with a time limit can, even before they expire.
  if (isOwned) {
    throw new Refusal('SERVICE_ALREADY_OWNED');
  }
  return () => {
    const serviceId = FIRST_SERVICE_ID + state.store.soldCount;
    const { id: productId, nameAr: assetRef } = product;
    account.services.push({
      serviceId,
      kind: 'premium_entrance',
      productId,
      assetRef,
      lastDay: until(null),
    });
    return {};
  };
};

export const ORDER_PREPARERS: Readonly<Record<Product['kind'], PrepareOrder>> = {
  coins: () => {
    throw new Refusal('COIN_TOPUP_CHECKOUT_REQUIRED');
  },
  name,
  root,
  room,
  premium_entrance: entrance,
};

/** Something that an account owns and can extend. */
interface OwnedItem {
  readonly lastDay: LastDay;
  /** Throws if the new last day is not possible. Otherwise returns a function that sets it. */
  readonly extend: (lastDay: LastDay) => () => void;
}

/**
 * Returns what the account owns under this id, of the kind that the product sells. It can only be extended
 * with its own product, not with a cheaper one.
 */
export function findOwnedItem(
  state: ServiceState,
  account: Account,
  product: Product,
  id: number,
): OwnedItem {
  const { names, rooms, services, accountId } = account;
  const requireMatch = (isSame: boolean) => {
    if (!isSame) throw new Refusal('SERVICE_PRODUCT_KIND_MISMATCH');
  };
  switch (product.kind) {
    case 'name': {
      const lastDay = names.get(id);
      if (lastDay === undefined) break;
      requireMatch(product === productOfName(state, state.names.get(id)!.tier));
      return { lastDay, extend: (day) => () => names.set(id, day) };
    }
    case 'room': {
      const lastDay = rooms.get(String(id));
      if (lastDay === undefined) break;
      return { lastDay, extend: (day) => () => rooms.set(String(id), day) };
    }
    case 'root': {
      const owned = state.roots.of(accountId).find(({ rootId }) => rootId === id);
      if (!owned) break;
      const extend = (day: LastDay) => {
        requireWithinRoomPeriod(rooms.get(owned.roomNumber) ?? null, day);
        return () => {
          owned.lastDay = day;
        };
      };
      return { lastDay: owned.lastDay, extend };
    }
    default: {
      const owned = services.find(
        ({ serviceId, kind }) => serviceId === id && kind === product.kind,
      );
      if (!owned) break;
      requireMatch(owned.productId === product.id);
      const extend = (day: LastDay) => () => {
        owned.lastDay = day;
      };
      return { lastDay: owned.lastDay, extend };
    }
  }
  throw new Refusal('SERVICE_TARGET_NOT_FOUND');
}

export function requireFreeNickname(state: ServiceState, nickname: unknown): string {
  const normalized = trimmedText(nickname).replace(/\s+/g, ' ');
  if (!nicknameKey(normalized) || normalized.length > 60) throw new Refusal('BAD_NAME');
  if (state.names.findByNickname(normalized)) throw new Refusal('NAME_ALREADY_EXISTS');
  // Otherwise the new owner and a guest who is already using the name couldn't be told apart.
  if (state.isNicknameInUse(normalized)) throw new Refusal('NAME_ACTIVE_ELSEWHERE');
  return normalized;
}

const trimmedText = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
