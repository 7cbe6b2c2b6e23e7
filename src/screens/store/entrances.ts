import { DEFAULT_BOX } from '../../platform/boxes';
import { platform } from '../../platform/platform';
import { plainHttp } from '../../remote/plain_http';
import { type Data, isMap, listOf, mapOf, pickText } from '../../text/lenient';

/** An effect that announces somebody who comes into a room. */
export interface Entrance {
  readonly titles: { readonly ar: string; readonly en: string };
  readonly thumbUrl: string;
  readonly effectUrl: string;
  /** Such as "gif", "svg" or "webm". */
  readonly effectType: string;
  /** One of the app's own pictures. */
  readonly localAsset: string;
}

const KEPT = 'entrances';

/** Until a server has told its own. */
const BUILT_IN: readonly Data[] = [
  row('entry_royal_gold_001', 'دخول ذهبي', 'Royal Gold', 'royal_gold'),
  row('entry_royal_silver_002', 'دخول فضي', 'Royal Silver', 'royal_silver'),
  row('entry_diamond_003', 'دخول ألماسي', 'Diamond Entrance', 'royal_dimond'),
];

function row(id: string, title_ar: string, title_en: string, picture: string): Data {
  return { id, title_ar, title_en, local_asset: `assets/drawable/${picture}.png` };
}

/** The entrance with that id in the catalogue of the service, as it is now or was last known. */
export async function findEntrance(id: string): Promise<Entrance | null> {
  const box = await platform.boxes.open(DEFAULT_BOX);
  const told = await readCatalogue();
  if (told) {
    const rows = JSON.parse(JSON.stringify(told));
    await box.write(KEPT, rows).catch((error) => console.debug('[Store]', error));
  }
  const kept = told ?? box.read(KEPT);
  const rows = kept === undefined ? BUILT_IN : listOf(kept).filter(isMap);
  const found = rows.find((one) => pickText(one, 'id', 'entranceId', 'entrance_id') === id);
  return found ? readEntrance(found) : null;
}

/** Null without a real answer. */
async function readCatalogue(): Promise<readonly unknown[] | null> {
  try {
    const url = `${platform.network.servers.api}/v1/public/store_catalog`;
    const reply = mapOf(JSON.parse(await plainHttp.get(url)));
    const { entrances } = mapOf(reply.data);
    return reply.ok === true && Array.isArray(entrances) ? entrances : null;
  } catch {
    return null;
  }
}

function readEntrance(entrance: Data): Entrance {
  const ar = pickText(entrance, 'title_ar', 'titleAr', 'name_ar', 'nameAr', 'title');
  const en = pickText(entrance, 'title_en', 'titleEn', 'name_en', 'nameEn', 'title');
  return {
    titles: { ar: ar || en, en: en || ar },
    thumbUrl: pickText(entrance, 'thumb_url', 'thumbUrl', 'thumb', 'image', 'image_url'),
    effectUrl: pickText(
      entrance,
      ...['effect_url', 'effectUrl', 'media_url', 'mediaUrl', 'gif', 'svg', 'mp4', 'url'],
    ),
    effectType: pickText(entrance, 'effect_type', 'effectType', 'type', 'asset_type').toLowerCase(),
    localAsset: pickText(entrance, 'local_asset', 'localAsset', 'asset'),
  };
}
