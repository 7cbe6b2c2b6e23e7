import { useEffect, useState } from 'react';
import { fetchGame } from '../../session/games/games';
import { bidiIsolate } from '../../text/bidi';
import { type GameTable, playerName, readGameRecord } from './server_games';

/**
 * Loads the names of the players at a table, which the list of tables doesn't contain; "" until they are loaded.
 * Always "" for the user's own table: its game is open, and an older reply must not replace the game's state.
 */
export function usePlayerNames({ gameId, players, myRole }: GameTable): string {
  const [names, setNames] = useState('');
  const isOwn = myRole !== '';
  useEffect(() => {
    if (isOwn || players === 0) return;
    let isOpen = true;
    void fetchGame(gameId).then((outcome) => {
      const game = outcome.status === 'done' && readGameRecord(outcome.reply);
      if (!isOpen || !game) return;
      setNames(game.players.map(({ nameId }) => bidiIsolate(playerName(nameId, game))).join(' • '));
    });
    return () => {
      isOpen = false;
    };
  }, [gameId, players, isOwn]);
  return isOwn ? '' : names;
}
