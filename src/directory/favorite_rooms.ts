import { platform } from '../platform/platform';

const AREA = 'favorites_store';
const ROOMS = 'fav_rooms';

/** The numbers of the favorite rooms, stored on the device in the order in which they were added. */
export const favoriteRooms = {
  async load(): Promise<ReadonlySet<string>> {
    const stored = (await platform.storage.open(AREA)).read(ROOMS);
    const numbers = Array.isArray(stored) ? stored : [];
    return new Set(numbers.filter((number) => typeof number === 'string'));
  },

  async onChangeElsewhere(listener: () => void): Promise<void> {
    (await platform.storage.open(AREA)).onChangeElsewhere(ROOMS, listener);
  },

  async save(favorites: ReadonlySet<string>): Promise<void> {
    await (await platform.storage.open(AREA)).write(ROOMS, [...favorites]);
  },
};
