import type { Envelope } from '../../remote/envelope';
import type { Transport } from '../../remote/transport';
import { firstOf, isJsonObject, type JsonObject, textOf } from '../../text/lenient_json';
import { ask } from '../requests';

// What the store shows and the user owns of stickers and entrance effects, as the room's server
// knows it. Each answers null unless the server has really told.

export const readStickers = () =>
  readRows((server) => server.storeVddCatalog(), 'items', 'catalog');

export const readStickerPacks = () =>
  readRows((server) => server.storeVddPacks(), 'packs', 'items');

export const readEntranceEffects = () =>
  readRows((server) => server.storeEntranceCatalog(), 'items', 'catalog');

export async function readOwnStickers(): Promise<readonly string[] | null> {
  const reply = await readReply((server) => server.storeVddOwned());
  return reply && idsOf(firstOf(reply, 'owned', 'items'));
}

export async function readOwnStickerPacks(): Promise<readonly string[] | null> {
  const reply = await readReply((server) => server.storeVddOwnedPacks());
  return reply && idsOf(firstOf(reply, 'ownedPacks', 'owned_packs', 'packs', 'items'));
}

export interface OwnEntranceEffects {
  readonly ids: readonly string[];
  /** The one that announces the user, "" for none. */
  readonly selectedId: string;
}

export async function readOwnEntranceEffects(): Promise<OwnEntranceEffects | null> {
  const reply = await readReply((server) => server.storeEntranceOwned());
  const ids = reply && idsOf(firstOf(reply, 'owned', 'items'));
  return (
    ids && { ids, selectedId: textOf(firstOf(reply, 'selected', 'selectedId', 'selected_id')) }
  );
}

type CatalogueRequest = (server: Transport) => Promise<Envelope>;

async function readReply(request: CatalogueRequest): Promise<JsonObject | null> {
  const outcome = await ask(request);
  return outcome.status === 'done' ? outcome.reply : null;
}

async function readRows(
  request: CatalogueRequest,
  ...keys: readonly string[]
): Promise<readonly JsonObject[] | null> {
  const reply = await readReply(request);
  const rows = reply && firstOf(reply, ...keys);
  return Array.isArray(rows) ? rows.filter(isJsonObject) : null;
}

function idsOf(list: unknown): readonly string[] | null {
  if (!Array.isArray(list)) return null;
  return [...new Set(list.map(textOf))].filter((id) => id !== '').sort();
}
