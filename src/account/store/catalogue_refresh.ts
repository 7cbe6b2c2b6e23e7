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
  refreshing ??= refresh().finally(() => {
    refreshing = null;
  });
  return refreshing;
}

async function refresh(): Promise<void> {
  await attempt(refreshFromDirectory);
  // The room's server may leave these to the public catalogue: then its own are empty.
  const unlessEmpty = (replace: (rows: readonly JsonObject[]) => Promise<void>) => {
    return async (rows: readonly JsonObject[]) => {
      if (rows.length > 0) await replace(rows);
    };
  };
  await Promise.all([
    take(readStickers, unlessEmpty(stickerCatalogue.replaceStickers)),
    take(readStickerPacks, stickerCatalogue.replacePacks),
    take(readEntranceEffects, unlessEmpty(entranceCatalogue.replace)),
    take(readOwnStickers, stickerCatalogue.replaceOwnStickers),
    take(readOwnStickerPacks, stickerCatalogue.replaceOwnPacks),
    take(readOwnEntranceEffects, entranceCatalogue.replaceOwn),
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

function take<Told>(
  read: () => Promise<Told | null>,
  replace: (told: Told) => Promise<void>,
): Promise<void> {
  return attempt(async () => {
    const told = await read();
    if (told) await replace(told);
  });
}

/** A device without room for the catalogues still has them until the app ends. */
async function attempt(run: () => Promise<void>): Promise<void> {
  await run().catch((error) => console.debug('[Store]', error));
}
