import { platform } from '../../platform/platform';
import { parseServerJson } from '../../remote/json';
import { plainHttp } from '../../remote/plain_http';
import {
  integerOf,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../../text/lenient_json';
import { account } from '../account';
import { accountCache } from '../account_cache';
import { rowsIn } from './owned_list';

/** Fetches the account's names. Resolves with null if there is no usable reply. */
export async function fetchNames(): Promise<readonly JsonObject[] | null> {
  const { user } = account;
  const reply = await account.getJson('/names?limit=300');
  // After a server error or a rate limit, the account's names are unknown.
  if (!reply || !user || integerOf(reply.statusCode) >= 429) return null;
  return rowsIn(reply) ?? fetchPublicNames(user.id).catch(() => null);
}

/** Fetches the public list of the account's names, used if the server refuses the private list. */
async function fetchPublicNames(accountId: string): Promise<readonly JsonObject[] | null> {
  const { api } = platform.network.servers;
  const query = new URLSearchParams({ cp: accountId, limit: '200' });
  const reply = parseServerJson(await plainHttp.get(`${api}/v1/public/names?${query}`));
  const rows = Array.isArray(reply) ? reply : objectOf(reply).data;
  if (!Array.isArray(rows)) return null;
  // The public list has no dates or other details, so these come from the cache if possible.
  const known = listOf((await accountCache.read('names')).rows).filter(isJsonObject);
  return rows.filter(isJsonObject).map((row) => ({
    ...known.find(({ id }) => textOf(id) === textOf(row.id)),
    ...row,
  }));
}
