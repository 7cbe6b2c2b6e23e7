/*
 * Creates a table through `RoomGames`, with set options for `rng` and `wheel` and an empty object
 * for other kinds.
 */
import { tr } from '../../../i18n/translations';
import type { Data } from '../../../text/lenient';
import type { RoomGames } from '../room_games';
import { type GameKind, titleOf } from '../server_games';

// The games that need no page of their own.

const CONFIGS: Readonly<Record<string, Data>> = {
  rng: { min: 1, max: 100 },
  wheel: { turnBased: true },
};

export async function createTable(games: RoomGames, { kind }: GameKind): Promise<void> {
  // The text is built before the request, with the titles known by then.
  const success = tr('games_created', { title: titleOf(kind, games.kinds) });
  await games.create(kind, CONFIGS[kind] ?? {}, success);
}
