import { listGames } from '../../session/games/games';
import { Scope } from '../../session/scope';
import { type GameTable, readTables } from './server_games';

const RETRY_MS = 5000;

/**
 * Tells which table that is, once the server has listed its tables; until the returned function is
 * called. Null for one that isn't listed: what a seat there costs, its door says.
 */
export function findTable(gameId: string, onResult: (table: GameTable | null) => void): () => void {
  const scope = new Scope();
  const load = async () => {
    const outcome = await listGames();
    if (scope.ended) return;
    if (outcome.status === 'done') {
      onResult(readTables(outcome.reply).find((table) => table.gameId === gameId) ?? null);
    } else scope.after(RETRY_MS, () => void load());
  };
  void load();
  return () => scope.end();
}
