import { useState } from 'react';
import { model } from '../../model/model';

// Single-player games are saved with the room's state and carried over to the next room. Users can continue them
// even if the system has killed the page in the meantime.

export const savedGame = <Game>(name: string) => model.room.ownGames[name] as Game | undefined;

export function saveGame(name: string, game: object): void {
  const { room } = model;
  room.ownGames = { ...room.ownGames, [name]: game };
}

/** Returns the saved game or a new one, and a function that saves its next state. */
export function useSavedGame<Game extends object>(name: string, createGame: () => Game) {
  const [newGame] = useState(createGame);
  return [savedGame<Game>(name) ?? newGame, (next: Game) => saveGame(name, next)] as const;
}
