import { tr } from '../../../i18n/translations';
import type { JsonObject } from '../../../text/lenient_json';
import type { RoomGames } from '../room_games';
import { type GameKind, kindTitle } from '../server_games';

/** Creates a table for a game that is played on the hub page. */
export async function createTable(
  games: RoomGames,
  { kind }: GameKind,
  config: JsonObject = {},
): Promise<void> {
  const success = tr('games_created', { title: kindTitle(kind, games.lists.kinds) });
  await games.create(kind, config, success);
}
