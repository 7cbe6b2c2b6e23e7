/*
 * Shows a strip for the first waiting game and opens that game after returning to the room.
 */
import controller from '@material-symbols/svg-400/rounded/sports_esports-fill.svg';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../../i18n/translations';
import { afterTap } from '../../../ui/tap_tracking';
import { returnToGame, waitingGames } from '../../games/waiting_games';
import { goToRoom } from './go_to_room';
import { Strip, StripButton } from './live_strip';

/** Tells the user that a game is waiting for them. Tapping the strip opens the game. */
export const GameStrip = observer(() => {
  const games = waitingGames();
  useEffect(() => games.follow(), [games]);
  const { first } = games;
  // A copy that trails the first waiting game: it is updated through the tap tracker, so the strip
  // doesn't change or vanish under a finger.
  const [game, setGame] = useState(first);
  useEffect(() => afterTap(() => setGame(first)), [first]);
  if (!game) return null;
  const openGame = async () => {
    // If the user stays because of unsaved input, the game isn't opened.
    if (await goToRoom()) returnToGame(game);
  };
  return (
    <Strip label={tr('games_title')} tone="news">
      <StripButton icon={controller} text={tr('games_awaits_you')} onTap={() => void openGame()} />
    </Strip>
  );
});
