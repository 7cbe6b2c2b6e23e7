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
  /** Keys under which the id may come, the most common first. */
  readonly ids: readonly string[];
  /** Starts the generated id of an item that came without one. */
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

/** The item as it is stored on the device, in the format that `readItem` reads. */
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

/** The first whole number above 0 under the keys. It may contain commas as separators. */
export function firstPositive(row: JsonObject, ...keys: readonly string[]): number | undefined {
  return keys
    .map((key) => integerOrNull(textOf(row[key]).replaceAll(',', '')) ?? 0)
    .find((number) => number > 0);
}
