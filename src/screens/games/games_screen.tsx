import route from '@material-symbols/svg-400/rounded/alt_route.svg';
import dice from '@material-symbols/svg-400/rounded/casino.svg';
import puzzle from '@material-symbols/svg-400/rounded/extension.svg';
import controller from '@material-symbols/svg-400/rounded/sports_esports.svg';
import blocks from '@material-symbols/svg-400/rounded/stacks.svg';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, type ReactNode, useEffect } from 'react';
import { type TranslationKey, tr } from '../../i18n/translations';
import type { HexColor } from '../../ui/colors';
import { Icon } from '../../ui/icon';
import { GamePage } from './game_page';
import { gamePages } from './game_pages';
import styles from './games_screen.module.css';
import { GameHubScreen } from './hub/game_hub_screen';
import { LudoModes } from './ludo_modes';
import { FallingBlocks } from './puzzles/falling_blocks';
import { Jigsaw } from './puzzles/jigsaw';
import { Maze } from './puzzles/maze';

interface GameTile {
  readonly title: TranslationKey;
  readonly subtitle: TranslationKey;
  readonly icon: string;
  readonly color: HexColor;
  readonly page: () => ReactNode;
}

const TILES: readonly GameTile[] = [
  {
    title: 'tile_hub',
    subtitle: 'tile_hub_games',
    icon: controller,
    color: '#0b5594',
    page: () => <GameHubScreen />,
  },
  {
    title: 'tile_ludo',
    subtitle: 'tile_ludo_modes',
    icon: dice,
    color: '#3bc1c6',
    page: () => <LudoModes />,
  },
  {
    title: 'blocks_title',
    subtitle: 'tile_solo',
    icon: blocks,
    color: '#ff755a',
    page: () => <FallingBlocks />,
  },
  {
    title: 'jigsaw_title',
    subtitle: 'tile_solo',
    icon: puzzle,
    color: '#2cb67d',
    page: () => <Jigsaw />,
  },
  {
    title: 'maze_title',
    subtitle: 'tile_solo',
    icon: route,
    color: '#eeb01a',
    page: () => <Maze />,
  },
];

/** All games, and above them those that are open. The room goes on below. */
export const GamesScreen = observer(() => {
  useEffect(() => () => gamePages.closeAll(), []);
  const { open } = gamePages;
  return (
    <>
      <div className={styles.layer} data-covered={open.length > 0} inert={open.length > 0}>
        <GamePage title={tr('games')}>
          <GameTiles />
        </GamePage>
      </div>
      {open.map((page) => {
        const isCovered = page !== open.at(-1);
        return (
          <div className={styles.layer} data-covered={isCovered} inert={isCovered} key={page.key}>
            {page.content}
          </div>
        );
      })}
    </>
  );
});

const GameTiles = () => (
  <div className={styles.tiles}>
    {TILES.map(({ title, subtitle, icon, color, page }) => (
      <button
        className={styles.tile}
        key={title}
        onClick={() => void gamePages.show(page())}
        style={{ '--tint': color } as CSSProperties}
        type="button"
      >
        <Icon size={28} src={icon} />
        <strong>{tr(title)}</strong>
        <small>{tr(subtitle)}</small>
      </button>
    ))}
  </div>
);
