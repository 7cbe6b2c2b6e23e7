import type { StoredValue } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { type JsonObject, objectOf } from '../text/lenient_json';

const CACHED = ['store', 'names', 'rooms', 'roots'] as const;
type CachedName = (typeof CACHED)[number];

const openArea = () => platform.storage.open('account');

/**
 * The user's preferences for the lists of what they own. They are kept after signing out: they refer to
 * items by ids that no other account has.
 */
export const openPreferences = () => platform.storage.open('kestro_profile_center');

/** Preference keys for the items that the user has pinned in each list. */
export const PINNED_ITEM_KEYS = {
  names: 'kestro_my_names_pinned_v1',
  rooms: 'kestro_my_rooms_pins_v1',
  roots: 'kestro_my_roots_pins_v1',
} as const;

/**
 * The servers' last replies about what the account owns, so that pages can show them immediately.
 * Deleted when the user signs out.
 */
export const accountCache = {
  async read(name: CachedName): Promise<JsonObject> {
    return objectOf((await openArea()).read(name));
  },

  /** If the device has no space for it, pages show their content only after loading it. */
  async save(name: CachedName, value: JsonObject): Promise<void> {
    const area = await openArea();
    await area
      .write(name, value as StoredValue)
      .catch((error) => console.debug('[Account]', error));
  },

  async clear(): Promise<void> {
    const area = await openArea();
    await Promise.all(CACHED.map((name) => area.remove(name)));
  },
};
