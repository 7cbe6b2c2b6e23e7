/*
 * Holds the state behind the list of owned rooms: the loaded list, the chosen order and the
 * layout. The constructor applies the stored preferences when they arrive, and `sort` and
 * `toggleGrid` change the state first and then store it. `visibleRooms` is derived from the list
 * and the order, so observers follow a change to either.
 */
import { makeAutoObservable } from 'mobx';
import { openPreferences } from '../../../account/account_cache';
import {
  directoryEntryOf,
  favoriteRooms,
  fetchOwnRooms,
  type OwnRoom,
  readOwnRoom,
  roomTitle,
} from '../../../account/owned/own_rooms';
import { creationTime, OwnedList } from '../../../account/owned/owned_list';
import { PENDING } from '../../../account/store/products';
import { store } from '../../../account/store/store';
import type { StoredValue } from '../../../platform/device_storage';
import { tryWithTimeout } from '../../../platform/try_with_timeout';

/**
 * Stored preferences refer to these by position, so moving or removing an entry would change the
 * meaning of what users have already saved. New orders belong at the end.
 */
export const ROOM_ORDERS = ['newest', 'oldest', 'members', 'az', 'za'] as const;
type RoomOrder = (typeof ROOM_ORDERS)[number];

/** The storage key for the sort order, which is stored as its index in `ROOM_ORDERS`. */
const ORDER_KEY = 'kestro_my_rooms_sort';
const GRID_KEY = 'kestro_my_rooms_grid';

/** The rooms that the account owns, with the sort order and layout chosen by the user. */
export class RoomsPage {
  /**
   * Until the server has sent the account's own rooms, the list shows the user's favorites
   * instead.
   */
  readonly list = new OwnedList<OwnRoom>({
    kind: 'rooms',
    load: fetchRoomsAndOrders,
    read: readOwnRoom,
    fallbackItems: favoriteRooms,
  });
  order: RoomOrder = 'newest';
  isGrid = false;

  constructor() {
    makeAutoObservable(this, { list: false });
    void openPreferences().then((area) => {
      // Strict comparison with the index rejects text, fractions and numbers out of range. `find`
      // then gives undefined, and `setOrder` keeps the current order.
      this.setOrder(ROOM_ORDERS.find((_, index) => index === area.read(ORDER_KEY)));
      this.setGrid(area.read(GRID_KEY) === true);
    });
  }

  /** Whether the account has ordered a room that isn't ready yet. */
  get hasPendingOrder(): boolean {
    return store.orders.some(({ kind, status }) => kind === 'room' && status === PENDING);
  }

  get visibleRooms(): readonly OwnRoom[] {
    return this.list.filterAndSort(
      (room) => `${roomTitle(room)}\n${room.number}`,
      COMPARISONS[this.order],
    );
  }

  async sort(order: RoomOrder): Promise<void> {
    this.setOrder(order);
    // Writes the position, such as 3 for `az`.
    await savePreference(ORDER_KEY, ROOM_ORDERS.indexOf(order));
  }

  async toggleGrid(): Promise<void> {
    this.setGrid(!this.isGrid);
    await savePreference(GRID_KEY, this.isGrid);
  }

  /**
   * A separate method so that MobX treats the change as an action even when it comes from the
   * constructor's promise callback.
   */
  private setOrder(order: RoomOrder = this.order): void {
    this.order = order;
  }

  private setGrid(isGrid: boolean): void {
    this.isGrid = isGrid;
  }
}

/** The list of rooms doesn't contain those that have only been ordered. */
async function fetchRoomsAndOrders(): ReturnType<typeof fetchOwnRooms> {
  const rooms = await fetchOwnRooms();
  // Without rooms, a pending order is what the user needs to see, so the orders behind
  // `hasPendingOrder` are refreshed before the list finishes loading. An account with rooms is
  // spared the extra request.
  if (rooms?.length === 0) await tryWithTimeout(() => store.refresh());
  return rooms;
}

/**
 * The page has already changed when this runs. A failed write is just logged, and the choice still
 * holds for this page.
 */
async function savePreference(key: string, value: StoredValue): Promise<void> {
  const area = await openPreferences();
  await area.write(key, value).catch((error) => console.debug('[Rooms]', error));
}

/**
 * A room that isn't in the directory counts as empty and so sorts after those with members.
 */
const memberCountOf = (room: OwnRoom) => directoryEntryOf(room)?.memberCount ?? 0;
const byTitle = (a: OwnRoom, b: OwnRoom) => roomTitle(a).localeCompare(roomTitle(b));

/**
 * Typed as a full record, so adding an order to `ROOM_ORDERS` without a comparison here fails to
 * compile.
 */
const COMPARISONS: Readonly<Record<RoomOrder, typeof byTitle>> = {
  newest: (a, b) => creationTime(b) - creationTime(a),
  oldest: (a, b) => creationTime(a) - creationTime(b),
  members: (a, b) => memberCountOf(b) - memberCountOf(a),
  az: byTitle,
  za: (a, b) => byTitle(b, a),
};
