import type { StoredValue } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { type JsonObject, objectOf } from '../text/lenient_json';

const CACHED = ['store', 'names', 'rooms', 'roots'] as const;
type CachedName = (typeof CACHED)[number];

const openArea = () => platform.storage.open('account');

/**
 * Opens the user's preferences for the lists of what they own. The preferences are kept after signing
 * out, because they refer to items by ids that no other account uses.
 */
export const openPreferences = () => platform.storage.open('kestro_profile_center');

/** The preference keys for the pinned items in each list. */
export const PINNED_ITEM_KEYS = {
  names: 'kestro_my_names_pinned_v1',
  rooms: 'kestro_my_rooms_pins_v1',
  roots: 'kestro_my_roots_pins_v1',
} as const;

/**
 * The last server replies about what the account owns, cached so that pages can show them immediately.
 * Deleted when the user signs out.
 */
export const accountCache = {
  async read(name: CachedName): Promise<JsonObject> {
    return objectOf((await openArea()).read(name));
  },

  /** Saves a reply. If the device has no space for it, pages show their content only after loading it. */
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
