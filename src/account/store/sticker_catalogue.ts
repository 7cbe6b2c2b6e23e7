/*
 * Turns loosely formatted sticker and pack rows into typed entries and writes them, with the ids
 * of owned items, to the device's default storage area. Rows pass through two steps: the readers
 * accept several spellings of a field, and the `stored…` functions then write those fields under
 * one fixed name. Each list has its own key and is written as a whole, so callers must pass the
 * complete list, not just additions. The code keeps no copy in memory.
 */
import { DEFAULT_AREA, type StoredValue } from '../../platform/device_storage';
import { platform } from '../../platform/platform';
import {
  firstOf,
  isJsonObject,
  type JsonObject,
  listOf,
  pickText,
  textOf,
} from '../../text/lenient_json';
import { type CatalogueItem, readItem, storedItem } from './catalogue_item';

interface CatalogueSticker extends CatalogueItem {
  readonly videoUrl: string;
  /** The path of a picture that is included in the app. */
  readonly localAsset: string;
  readonly isPremium: boolean;
}

interface StickerPack extends CatalogueItem {
  /** The ids of all stickers in the pack, even if the server sent no details about them. */
  readonly stickerIds: readonly string[];
  readonly stickers: readonly CatalogueSticker[];
}

const STORAGE_KEYS = {
  stickers: 'kestro_vdd_catalog_items',
  /** Whether a server has ever sent its stickers, and when it last did so. */
  isFromServer: 'kestro_vdd_catalog_authoritative_v1',
  receivedAt: 'kestro_vdd_catalog_revision',
  packs: 'kestro_vdd_pack_items',
  ownStickers: 'kestro_vdd_owned_items',
  ownPacks: 'kestro_vdd_owned_packs',
};

const openArea = () => platform.storage.open(DEFAULT_AREA);

/** The catalogue of stickers and packs, and those that the user owns, stored on the device. */
export const stickerCatalogue = {
  async replaceStickers(rows: readonly JsonObject[]): Promise<void> {
    const area = await openArea();
    // The writes run one after another. If storing the list fails, the flag and the time below
    // keep their earlier values. An empty list sets both as well.
    await area.write(STORAGE_KEYS.stickers, rows.map(readSticker).map(storedSticker));
    await area.write(STORAGE_KEYS.isFromServer, true);
    await area.write(STORAGE_KEYS.receivedAt, Math.floor(platform.clock.now()));
  },

  async replacePacks(rows: readonly JsonObject[]): Promise<void> {
    await (await openArea()).write(STORAGE_KEYS.packs, rows.map(readPack).map(storedPack));
  },

  async replaceOwnStickers(ids: readonly string[]): Promise<void> {
    await (await openArea()).write(STORAGE_KEYS.ownStickers, ids);
  },

  async replaceOwnPacks(ids: readonly string[]): Promise<void> {
    await (await openArea()).write(STORAGE_KEYS.ownPacks, ids);
  },
};

function readSticker(row: JsonObject): CatalogueSticker {
  // Only an explicit `false` makes a sticker non-premium; a missing value, null or 0 still counts
  // as premium.
  return {
    ...readItem(row, {
      ids: ['id', 'stickerId', 'sticker_id'],
      prefix: 'vdd',
      category: 'emotions',
      priceCoins: 79_999,
    }),
    videoUrl: pickText(row, 'video_url', 'videoUrl', 'video', 'mp4', 'media_url'),
    localAsset: pickText(row, 'local_asset', 'localAsset', 'asset'),
    isPremium: row.premium !== false,
  };
}

function readPack(row: JsonObject): StickerPack {
  const stickers = listOf(row.items).filter(isJsonObject).map(readSticker);
  const ids = listOf(firstOf(row, 'itemIds', 'item_ids', 'stickers')).map(textOf);
  // Merges both sources without duplicates. Listed ids "b" and "a" plus detailed stickers "c" and
  // "a" end up as "a", "b", "c", whatever order the server used.
  const all = new Set([...ids, ...stickers.map(({ id }) => id)]);
  return {
    ...readItem(row, {
      ids: ['id', 'packId', 'pack_id'],
      prefix: 'pack',
      category: 'emotions',
      priceCoins: 199_999,
    }),
    stickerIds: [...all].filter((id) => id !== '').sort(),
    stickers,
  };
}

function storedSticker(sticker: CatalogueSticker): StoredValue {
  return {
    ...storedItem(sticker),
    video_url: sticker.videoUrl,
    local_asset: sticker.localAsset,
    premium: sticker.isPremium,
  };
}

function storedPack(pack: StickerPack): StoredValue {
  // The ids are stored beside the details, because `items` alone would lose stickers for which
  // only an id was sent.
  return { ...storedItem(pack), itemIds: pack.stickerIds, items: pack.stickers.map(storedSticker) };
}
