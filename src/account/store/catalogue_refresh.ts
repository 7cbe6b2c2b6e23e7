import { platform } from '../../platform/platform';
import { readJson } from '../../remote/json';
import { plainHttp } from '../../remote/plain_http';
import {
  readEntranceEffects,
  readOwnEntranceEffects,
  readOwnStickerPacks,
  readOwnStickers,
  readStickerPacks,
  readStickers,
} from '../../session/room/catalogues';
import { isJsonObject, type JsonObject, listOf, objectOf } from '../../text/lenient_json';
import { entranceCatalogue } from './entrance_catalogue';
import { stickerCatalogue } from './sticker_catalogue';

let refreshing: Promise<void> | null = null;

/**
 * Reads the catalogues of stickers and entrance effects anew, and over the room's connection what
 * the user owns of them. Whatever gets no real answer stays as it was. Never fails.
 */
export function refreshCatalogues(): Promise<void> {
  refreshing ??= refreshAll().finally(() => {
    refreshing = null;
  });
  return refreshing;
}

async function refreshAll(): Promise<void> {
  await attempt(refreshFromDirectory);
  // The room's server may leave these to the public catalogue: then its own are empty.
  const unlessEmpty = (replace: (rows: readonly JsonObject[]) => Promise<void>) => {
    return async (rows: readonly JsonObject[]) => {
      if (rows.length > 0) await replace(rows);
    };
  };
  await Promise.all([
    replaceFrom(readStickers, unlessEmpty(stickerCatalogue.replaceStickers)),
    replaceFrom(readStickerPacks, stickerCatalogue.replacePacks),
    replaceFrom(readEntranceEffects, unlessEmpty(entranceCatalogue.replace)),
    replaceFrom(readOwnStickers, stickerCatalogue.replaceOwnStickers),
    replaceFrom(readOwnStickerPacks, stickerCatalogue.replaceOwnPacks),
    replaceFrom(readOwnEntranceEffects, entranceCatalogue.replaceOwn),
  ]);
}

async function refreshFromDirectory(): Promise<void> {
  const url = `${platform.network.servers.api}/v1/public/store_catalog`;
  const reply = objectOf(readJson(await plainHttp.get(url)));
  const catalogue = objectOf(reply.data);
  // Of a list that is missing there is none, if the server vouches for the whole.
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

/** A device without room for the catalogues still has them until the app ends. */
async function attempt(run: () => Promise<void>): Promise<void> {
  await run().catch((error) => console.debug('[Store]', error));
}
