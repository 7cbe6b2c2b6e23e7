import { listGames } from '../../../session/games/games';
import { Scope } from '../../../session/scope';
import { readTables } from '../server_games';

const PAUSE_MS = 5000;

/**
 * Tells what a seat at the table costs, once the server has said so; until the returned function is
 * called. A table that isn't listed names no price: whether there is one, its door says.
 */
export function askForStake(gameId: string, tell: (stake: number) => void): () => void {
  const scope = new Scope();
  const read = async () => {
    const outcome = await listGames();
    if (scope.ended) return;
    if (outcome.status === 'done') {
      tell(readTables(outcome.reply).find((table) => table.gameId === gameId)?.stake ?? 0);
    } else scope.after(PAUSE_MS, () => void read());
  };
  void read();
  return () => scope.end();
}
