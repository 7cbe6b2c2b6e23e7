import { useEffect, useState } from 'react';
import { readGame } from '../../session/games/games';
import { bidiIsolate } from '../../text/bidi';
import { type GameTable, nameOf, readGameRecord } from './server_games';

/**
 * Who sits at a table of others, "" until it is known: the list of tables tells only how many they are.
 * The user's own table is open, and isn't to be set back by a look at it.
 */
export function usePlayerNames({ gameId, players, myRole }: GameTable): string {
  const [names, setNames] = useState('');
  const isOwn = myRole !== '';
  useEffect(() => {
    if (isOwn || players === 0) return;
    let isOpen = true;
    void readGame(gameId).then((outcome) => {
      const game = outcome.status === 'done' && readGameRecord(outcome.reply);
      if (!isOpen || !game) return;
      setNames(game.players.map(({ nameId }) => bidiIsolate(nameOf(nameId, game))).join(' • '));
    });
    return () => {
      isOpen = false;
    };
  }, [gameId, players, isOwn]);
  return isOwn ? '' : names;
}
