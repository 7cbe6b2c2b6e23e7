import controller from '@material-symbols/svg-400/rounded/sports_esports-fill.svg';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../../i18n/translations';
import { afterTap } from '../../../ui/tapping';
import { backToGame, waitingGames } from '../../games/waiting_games';
import { goToRoom } from './go_to_room';
import { Strip, StripWay } from './live_strip';

/** Tells the user in the room that a game is waiting for them. A tap opens it. */
export const GameStrip = observer(() => {
  const games = waitingGames();
  useEffect(() => games.follow(), [games]);
  const { first } = games;
  const [game, setGame] = useState(first);
  useEffect(() => afterTap(() => setGame(first)), [first]);
  if (!game) return null;
  const openGame = async () => {
    if (await goToRoom()) backToGame(game);
  };
  return (
    <Strip label={tr('games_title')} tone="news">
      <StripWay icon={controller} news={tr('games_awaits_you')} onTap={() => void openGame()} />
    </Strip>
  );
});
