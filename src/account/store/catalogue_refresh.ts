import { platform } from '../../platform/platform';
import { parseServerJson } from '../../remote/json';
import { plainHttp } from '../../remote/plain_http';
import {
  fetchEntranceEffects,
  fetchOwnEntranceEffects,
  fetchOwnStickerPacks,
  fetchOwnStickers,
  fetchStickerPacks,
  fetchStickers,
} from '../../session/room/catalogues';
import { isJsonObject, type JsonObject, listOf, objectOf } from '../../text/lenient_json';
import { entranceCatalogue } from './entrance_catalogue';
import { stickerCatalogue } from './sticker_catalogue';

let refreshing: Promise<void> | null = null;

/**
 * Reloads the catalogues of stickers and entrance effects. While the user is in a room, also reloads
 * which of these items they own. Data without a usable reply is kept. Never rejects.
 */
export function refreshCatalogues(): Promise<void> {
  refreshing ??= refreshAll().finally(() => {
    refreshing = null;
  });
  return refreshing;
}

async function refreshAll(): Promise<void> {
  await attempt(refreshFromDirectory);
  // Ignore empty lists from the room's server, which may rely on the public catalogue.
  const unlessEmpty = (replace: (rows: readonly JsonObject[]) => Promise<void>) => {
    return async (rows: readonly JsonObject[]) => {
      if (rows.length > 0) await replace(rows);
    };
  };
  await Promise.all([
    replaceFrom(fetchStickers, unlessEmpty(stickerCatalogue.replaceStickers)),
    replaceFrom(fetchStickerPacks, stickerCatalogue.replacePacks),
    replaceFrom(fetchEntranceEffects, unlessEmpty(entranceCatalogue.replace)),
    replaceFrom(fetchOwnStickers, stickerCatalogue.replaceOwnStickers),
    replaceFrom(fetchOwnStickerPacks, stickerCatalogue.replaceOwnPacks),
    replaceFrom(fetchOwnEntranceEffects, entranceCatalogue.replaceOwn),
  ]);
}

async function refreshFromDirectory(): Promise<void> {
  const url = `${platform.network.servers.api}/v1/public/store_catalog`;
  const reply = objectOf(parseServerJson(await plainHttp.get(url)));
  const catalogue = objectOf(reply.data);
  // In a complete reply, a missing list means that there are no items of that kind.
  const isWhole = reply.ok === true && Object.keys(catalogue).length > 0;
  const replaceBy = async (
    key: string,
    replace: (rows: readonly JsonObject[]) => Promise<void>,
  ) => {
    const rows = catalogue[key];
    if (isWhole || Array.isArray(rows)) await replace(listOf(rows).filter(isJsonObject));
  };
  await replaceBy('vdd', stickerCatalogue.replaceStickers);
  await replaceBy('packs', stickerCatalogue.replacePacks);
  await replaceBy('entrances', entranceCatalogue.replace);
}

function replaceFrom<Data>(
  fetch: () => Promise<Data | null>,
  replace: (data: Data) => Promise<void>,
): Promise<void> {
  return attempt(async () => {
    const data = await fetch();
    if (data) await replace(data);
  });
}

/**
 * Runs an update and ignores errors. If the device has no space for the catalogues, they are kept in
 * memory until the app is closed.
 */
async function attempt(run: () => Promise<void>): Promise<void> {
  await run().catch((error) => console.debug('[Store]', error));
}
