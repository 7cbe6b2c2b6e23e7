import type { Envelope } from '../../remote/envelope';
import type { Transport } from '../../remote/transport';
import { firstOf, isJsonObject, type JsonObject, textOf } from '../../text/lenient_json';
import { sendRequest } from '../requests';

// The stickers and entrance effects in the store, and those that the user owns, as reported by the room's
// server. The functions resolve with null if the server doesn't send the list.

export const fetchStickers = () =>
  fetchRows((server) => server.storeVddCatalog(), 'items', 'catalog');

export const fetchStickerPacks = () =>
  fetchRows((server) => server.storeVddPacks(), 'packs', 'items');

export const fetchEntranceEffects = () =>
  fetchRows((server) => server.storeEntranceCatalog(), 'items', 'catalog');

export async function fetchOwnStickers(): Promise<readonly string[] | null> {
  const reply = await fetchReply((server) => server.storeVddOwned());
  return reply && idsOf(firstOf(reply, 'owned', 'items'));
}

export async function fetchOwnStickerPacks(): Promise<readonly string[] | null> {
  const reply = await fetchReply((server) => server.storeVddOwnedPacks());
  return reply && idsOf(firstOf(reply, 'ownedPacks', 'owned_packs', 'packs', 'items'));
}

export interface OwnEntranceEffects {
  readonly ids: readonly string[];
  /** The effect that is shown when the user enters a room, "" for none. */
  readonly selectedId: string;
}

export async function fetchOwnEntranceEffects(): Promise<OwnEntranceEffects | null> {
  const reply = await fetchReply((server) => server.storeEntranceOwned());
  const ids = reply && idsOf(firstOf(reply, 'owned', 'items'));
  return (
    ids && { ids, selectedId: textOf(firstOf(reply, 'selected', 'selectedId', 'selected_id')) }
  );
}

type CatalogueRequest = (server: Transport) => Promise<Envelope>;

async function fetchReply(request: CatalogueRequest): Promise<JsonObject | null> {
  const outcome = await sendRequest(request);
  return outcome.status === 'done' ? outcome.reply : null;
}

async function fetchRows(
  request: CatalogueRequest,
  ...keys: readonly string[]
): Promise<readonly JsonObject[] | null> {
  const reply = await fetchReply(request);
  const rows = reply && firstOf(reply, ...keys);
  return Array.isArray(rows) ? rows.filter(isJsonObject) : null;
}

function idsOf(list: unknown): readonly string[] | null {
  if (!Array.isArray(list)) return null;
  return [...new Set(list.map(textOf))].filter((id) => id !== '').sort();
}
