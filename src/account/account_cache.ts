import type { BoxValue } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { type JsonObject, objectOf } from '../text/lenient_json';

const CACHED = ['store', 'names', 'rooms', 'roots'] as const;
type CachedName = (typeof CACHED)[number];

const openBox = () => platform.storage.open('account');

/**
 * How users like the lists of what they own. It outlasts the session: what an account has put in order is
 * kept by ids that no other account has.
 */
export const openPreferences = () => platform.storage.open('kestro_profile_center');

/** Under which key the preferences have what the user has put on top of each list. */
export const PIN_KEYS = {
  names: 'kestro_my_names_pinned_v1',
  rooms: 'kestro_my_rooms_pins_v1',
  roots: 'kestro_my_roots_pins_v1',
} as const;

/**
 * What servers last said about the account's belongings, so that pages open with it at once. It is
 * gone with the session.
 */
export const accountCache = {
  async read(name: CachedName): Promise<JsonObject> {
    return objectOf((await openBox()).read(name));
  },

  /** A device without room for it shows the pages when they have been read anew. */
  async save(name: CachedName, value: JsonObject): Promise<void> {
    const box = await openBox();
    await box.write(name, value as BoxValue).catch((error) => console.debug('[Account]', error));
  },

  async forget(): Promise<void> {
    const box = await openBox();
    await Promise.all(CACHED.map((name) => box.remove(name)));
  },
};
