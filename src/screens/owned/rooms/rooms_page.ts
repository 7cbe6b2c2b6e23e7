import { makeAutoObservable } from 'mobx';
import { platform } from '../../../platform/platform';
import { OwnedList } from '../owned_list';
import { askOwnRooms, listed, type OwnRoom, readOwnRoom, titleOf } from './own_room';

export const ROOM_ORDERS = ['newest', 'oldest', 'members', 'az', 'za'] as const;
export type RoomOrder = (typeof ROOM_ORDERS)[number];

const ORDER = 'room_order';
const openBox = () => platform.boxes.open('owned_pins');

/** The rooms of the account, in the order that the user likes. */
export class RoomsPage {
  readonly list = new OwnedList<OwnRoom>({
    kind: 'rooms',
    ask: askOwnRooms,
    read: readOwnRoom,
  });
  order: RoomOrder = 'newest';

  constructor() {
    makeAutoObservable(this, { list: false });
    void openBox().then((box) => this.take(box.read(ORDER)));
  }

  get shown(): readonly OwnRoom[] {
    return this.list.shown((room) => `${titleOf(room)}\n${room.number}`, COMPARISONS[this.order]);
  }

  async sort(order: RoomOrder): Promise<void> {
    this.take(order);
    const box = await openBox();
    await box.write(ORDER, order).catch((error) => console.debug('[Rooms]', error));
  }

  private take(order: unknown): void {
    this.order = ROOM_ORDERS.find((known) => known === order) ?? this.order;
  }
}

const begin = ({ createdAt }: OwnRoom) => createdAt?.getTime() ?? 0;
const members = (room: OwnRoom) => listed(room)?.memberCount ?? 0;
const byTitle = (a: OwnRoom, b: OwnRoom) => titleOf(a).localeCompare(titleOf(b));

const COMPARISONS: Readonly<Record<RoomOrder, typeof byTitle>> = {
  newest: (a, b) => begin(b) - begin(a),
  oldest: (a, b) => begin(a) - begin(b),
  members: (a, b) => members(b) - members(a),
  az: byTitle,
  za: (a, b) => byTitle(b, a),
};
