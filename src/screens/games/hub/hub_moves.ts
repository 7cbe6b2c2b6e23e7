import { type TranslationKey, tr } from '../../../i18n/translations';
import type { Move } from '../../../session/games/games';
import type { Data } from '../../../text/lenient';
import type { RoomGames } from '../room_games';
import { type GameKind, titleOf } from '../server_games';

// The games that need no page of their own.

const CONFIGS: Readonly<Record<string, Data>> = {
  rng: { min: 1, max: 100 },
  wheel: { turnBased: true },
};

export async function createTable(games: RoomGames, { kind }: GameKind): Promise<void> {
  const success = tr('games_created', { title: titleOf(kind, games.kinds) });
  await games.create(kind, CONFIGS[kind] ?? {}, success);
}

/** Servers put more into their codes than these parts, of which the first counts. */
const REFUSALS: readonly (readonly [string, TranslationKey])[] = [
  ['NOT_YOUR_TURN', 'games_not_your_turn'],
  ['NEED_2_PLAYERS', 'games_waiting_for_other'],
  ['NOT_ACTIVE', 'games_waiting_for_other'],
  ['COOLDOWN', 'games_wait_a_little'],
  ['RATE_LIMIT', 'games_wait_a_little'],
  ['SPECTATOR', 'games_only_watching'],
  ['NOT_ALLOWED', 'games_owner_only'],
  ['ALREADY_CHOSEN', 'games_already_chosen'],
];

export const playMove = (games: RoomGames, move: Move): Promise<void> =>
  games.play(move, ({ code, reason }) => {
    const known = REFUSALS.find(([part]) => code.toUpperCase().includes(part));
    return known ? tr(known[1]) : reason || tr('games_move_failed');
  });
