import type { StoredValue } from '../../platform/device_storage';
import { platform } from '../../platform/platform';
import { integerOrNull, type JsonObject, pickText, textOf } from '../../text/lenient_json';
import { type LocalizedTexts, localizedText } from './products';

/** The fields that stickers, sticker packs and entrance effects have in common. */
export interface CatalogueItem {
  readonly id: string;
  readonly titles: LocalizedTexts;
  readonly category: string;
  readonly thumbUrl: string;
  readonly priceCoins: number;
}

interface ItemDefaults {
  /** The possible keys of the id, the most common first. */
  readonly ids: readonly string[];
  /** The prefix of the id that is generated for an item without one. */
  readonly prefix: string;
  readonly category: string;
  readonly priceCoins: number;
}

export function readItem(row: JsonObject, defaults: ItemDefaults): CatalogueItem {
  const id = pickText(row, ...defaults.ids);
  const ar = pickText(row, 'title_ar', 'titleAr', 'name_ar', 'nameAr', 'title');
  const en = pickText(row, 'title_en', 'titleEn', 'name_en', 'nameEn', 'title');
  return {
    id: id || `${defaults.prefix}_${Math.floor(platform.clock.now())}`,
    titles: { ar: ar || en || id, en: en || ar || id },
    category: pickText(row, 'category', 'cat') || defaults.category,
    thumbUrl: pickText(row, 'thumb_url', 'thumbUrl', 'thumb', 'image', 'image_url'),
    priceCoins:
      firstPositive(row, 'price_coins', 'priceCoins', 'price', 'coins') ?? defaults.priceCoins,
  };
}

/** Converts the item to the format in which it is stored on the device, and which `readItem` can read. */
export function storedItem({ id, titles, category, thumbUrl, priceCoins }: CatalogueItem) {
  return {
    id,
    title: localizedText(titles),
    title_ar: titles.ar,
    title_en: titles.en,
    category,
    thumb_url: thumbUrl,
    price_coins: priceCoins,
  } satisfies StoredValue;
}

/** Returns the first positive integer under the keys. The values may contain commas as thousands separators. */
export function firstPositive(row: JsonObject, ...keys: readonly string[]): number | undefined {
  return keys
    .map((key) => integerOrNull(textOf(row[key]).replaceAll(',', '')) ?? 0)
    .find((number) => number > 0);
}
