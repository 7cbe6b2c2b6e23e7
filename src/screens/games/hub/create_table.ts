import { tr } from '../../../i18n/translations';
import type { Data } from '../../../text/lenient';
import type { RoomGames } from '../room_games';
import { type GameKind, titleOf } from '../server_games';

const CONFIGS: Readonly<Record<string, Data>> = {
  rng: { min: 1, max: 100 },
  wheel: { turnBased: true },
};

/** For a game that needs no page of its own. */
export async function createTable(games: RoomGames, { kind }: GameKind): Promise<void> {
  const success = tr('games_created', { title: titleOf(kind, games.kinds) });
  await games.create(kind, CONFIGS[kind] ?? {}, success);
}
