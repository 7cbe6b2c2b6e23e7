/*
 * Shows a menu of coloured tiles, one for each entry of a fixed table, and opens the entry's route
 * when its tile is tapped. The table is the only thing to edit for a new tile, as the screen maps
 * over it and keeps no state of its own.
 */
import route from '@material-symbols/svg-400/rounded/alt_route.svg';
import dice from '@material-symbols/svg-400/rounded/casino.svg';
import puzzle from '@material-symbols/svg-400/rounded/extension.svg';
import controller from '@material-symbols/svg-400/rounded/sports_esports.svg';
import blocks from '@material-symbols/svg-400/rounded/stacks.svg';
import type { CSSProperties } from 'react';
import { type TranslationKey, tr } from '../../i18n/translations';
import type { HexColor } from '../../ui/colors';
import { Icon } from '../../ui/icon';
import { navigation, type RouteName } from '../../ui/navigation';
import { GamePage } from './game_page';
import styles from './games_screen.module.css';

interface GameTile {
  /**
   * Also the React key of the tile, so two tiles can't share a title. It is a translation key
   * because the table is built once, when the module loads, while the text is looked up at each
   * render.
   */
  readonly title: TranslationKey;
  readonly subtitle: TranslationKey;
  readonly icon: string;
  /**
   * Reaches the stylesheet as the custom property `--tint`.
   */
  readonly color: HexColor;
  readonly route: RouteName;
}

/**
 * Here `route` as an icon is the imported image. Inside the callback in GamesScreen, the same name
 * means the tile's route and hides the import.
 */
const TILES: readonly GameTile[] = [
  {
    title: 'tile_hub',
    subtitle: 'tile_hub_games',
    icon: controller,
    color: '#0b5594',
    route: '/GameHubScr',
  },
  {
    title: 'tile_ludo',
    subtitle: 'tile_ludo_modes',
    icon: dice,
    color: '#3bc1c6',
    route: '/LudoModesScr',
  },
  {
    title: 'blocks_title',
    subtitle: 'tile_solo',
    icon: blocks,
    color: '#ff755a',
    route: '/FallingBlocksScr',
  },
  {
    title: 'jigsaw_title',
    subtitle: 'tile_solo',
    icon: puzzle,
    color: '#2cb67d',
    route: '/JigsawScr',
  },
  {
    title: 'maze_title',
    subtitle: 'tile_solo',
    icon: route,
    color: '#eeb01a',
    route: '/MazeScr',
  },
];

/** The menu of all games. The user stays in the room while it is open. */
export const GamesScreen = () => (
  <GamePage title={tr('games')}>
    <div className={styles.tiles}>
      {TILES.map(({ title, subtitle, icon, color, route }) => (
        <button
          className={styles.tile}
          key={title}
          onClick={() => navigation.open(route)}
          style={{ '--tint': color } as CSSProperties}
          type="button"
        >
          <Icon size={28} src={icon} />
          <strong>{tr(title)}</strong>
          <small>{tr(subtitle)}</small>
        </button>
      ))}
    </div>
  </GamePage>
);
