import { useState } from 'react';
import { model } from '../../model/model';

// A game that the user plays alone is kept with the room, and goes along into the next one: whoever leaves it
// finds it again as it was, also when the phone has ended the page meanwhile.

export const savedGame = <Game>(name: string) => model.room.ownGames[name] as Game | undefined;

export function saveGame(name: string, game: object): void {
  const { room } = model;
  room.ownGames = { ...room.ownGames, [name]: game };
}

/** The game as it stands, and the function that replaces it. */
export function useSavedGame<Game extends object>(name: string, createGame: () => Game) {
  const [newGame] = useState(createGame);
  return [savedGame<Game>(name) ?? newGame, (next: Game) => saveGame(name, next)] as const;
}
