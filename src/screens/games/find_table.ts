import { listGames } from '../../session/games/games';
import { Scope } from '../../session/scope';
import { type GameTable, readTables } from './server_games';

const RETRY_MS = 5000;

/**
 * Looks up a table in the server's list, retrying until the list arrives or the returned function is called. If
 * the table isn't listed, `onResult` gets null, and the stake remains unknown.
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
