import { DEFAULT_AREA, type StoredValue } from '../../platform/device_storage';
import { platform } from '../../platform/platform';
import type { OwnEntranceEffects } from '../../session/room/catalogues';
import { isJsonObject, type JsonObject, listOf, pickText } from '../../text/lenient_json';
import { type CatalogueItem, firstPositive, readItem, storedItem } from './catalogue_item';

/** An animation that is shown when its owner enters a room. */
interface EntranceEffect extends CatalogueItem {
  readonly effectUrl: string;
  /** The file type, such as "gif", "svg" or "webm". */
  readonly effectType: string;
  /** The path of a picture that is included in the app. */
  readonly localAsset: string;
  readonly isVipOnly: boolean;
  readonly durationMs: number;
}

const STORAGE_KEYS = {
  catalogue: 'kestro_premium_entrance_catalog',
  /**
   * Whether a server has ever sent its catalogue. If so, an empty catalogue means that there are no
   * effects.
   */
  isFromServer: 'kestro_premium_entrance_catalog_authoritative_v1',
  own: 'kestro_premium_entrance_owned',
  selected: 'kestro_premium_entrance_selected',
};

/** The built-in entrance effects, used until a server has sent its own catalogue. */
const BUILT_IN = [
  builtIn('entry_royal_gold_001', 'دخول ذهبي', 'Royal Gold', 'royal_gold', 99_999),
  builtIn('entry_royal_silver_002', 'دخول فضي', 'Royal Silver', 'royal_silver', 79_999),
  {
    ...builtIn('entry_diamond_003', 'دخول ألماسي', 'Diamond Entrance', 'royal_dimond', 149_999),
    category: 'royal',
  },
];

function builtIn(id: string, title_ar: string, title_en: string, picture: string, price: number) {
  const local_asset = `assets/drawable/${picture}.png`;
  return { id, title_ar, title_en, local_asset, price_coins: price };
}

const openArea = () => platform.storage.open(DEFAULT_AREA);

/** The catalogue of entrance effects, and the effects that the user owns, stored on the device. */
export const entranceCatalogue = {
  async all(): Promise<readonly EntranceEffect[]> {
    const area = await openArea();
    const stored = listOf(area.read(STORAGE_KEYS.catalogue)).filter(isJsonObject);
    const isBuiltIn = stored.length === 0 && area.read(STORAGE_KEYS.isFromServer) !== true;
    return (isBuiltIn ? BUILT_IN : stored).map(readEffect);
  },

  async find(id: string): Promise<EntranceEffect | undefined> {
    const trimmedId = id.trim();
    return (await this.all()).find((effect) => effect.id === trimmedId);
  },

  async replace(rows: readonly JsonObject[]): Promise<void> {
    const area = await openArea();
    await area.write(STORAGE_KEYS.catalogue, rows.map(readEffect).map(storedEffect));
    await area.write(STORAGE_KEYS.isFromServer, true);
  },

  async replaceOwn({ ids, selectedId }: OwnEntranceEffects): Promise<void> {
    const area = await openArea();
    await area.write(STORAGE_KEYS.own, ids);
    await area.write(STORAGE_KEYS.selected, selectedId);
  },
};

function readEffect(row: JsonObject): EntranceEffect {
  const type = pickText(row, 'effect_type', 'effectType', 'type', 'asset_type');
  return {
    ...readItem(row, {
      ids: ['id', 'entranceId', 'entrance_id'],
      prefix: 'entry',
      category: 'vip',
      priceCoins: 99_999,
    }),
    effectUrl: pickText(
      row,
      ...['effect_url', 'effectUrl', 'media_url', 'mediaUrl', 'gif', 'svg', 'mp4', 'url'],
    ),
    effectType: type.toLowerCase() || 'gif',
    localAsset: pickText(row, 'local_asset', 'localAsset', 'asset'),
    isVipOnly: row.vip_only !== false && row.vipOnly !== false,
    durationMs: firstPositive(row, 'duration_ms', 'durationMs') ?? 4200,
  };
}

function storedEffect(effect: EntranceEffect): StoredValue {
  return {
    ...storedItem(effect),
    effect_url: effect.effectUrl,
    effect_type: effect.effectType,
    local_asset: effect.localAsset,
    vip_only: effect.isVipOnly,
    duration_ms: effect.durationMs,
  };
}
