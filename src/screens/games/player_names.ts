import { useEffect, useState } from 'react';
import { readGame } from '../../session/games/games';
import { isolated } from '../../text/isolated';
import { type GameTable, nameOf, readGameRecord } from './server_games';

/** Who sits at a table, "" until it is known: the list of tables tells only how many they are. */
export function usePlayerNames({ gameId, players }: GameTable): string {
  const [names, setNames] = useState('');
  useEffect(() => {
    let isOpen = true;
    void readGame(gameId).then((outcome) => {
      const game = outcome.status === 'done' && readGameRecord(outcome.reply);
      if (!isOpen || !game) return;
      setNames(game.players.map(({ nameId }) => isolated(nameOf(nameId, game))).join(' • '));
    });
    return () => {
      isOpen = false;
    };
  }, [gameId, players]);
  return names;
}
