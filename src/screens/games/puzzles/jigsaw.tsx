/*
 * Runs the sliding puzzle on screen. Tiles and the move count are kept together in one saved
 * state, and the tile helpers decide which slides are possible and when the puzzle is solved. The
 * number 0 stands for the gap, which is drawn as a disabled button.
 */
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { showNotice } from '../../../ui/snack_bars';
import { GamePage } from '../game_page';
import { useSavedGame } from '../saved_game';
import styles from './puzzles.module.css';
import { isSolved, shuffleTiles, slideTile } from './tiles';

const newGame = () => ({ tiles: shuffleTiles(), moves: 0 });

/** A sliding puzzle with eight numbered tiles. */
export const Jigsaw = observer(() => {
  const [{ tiles, moves }, setGame] = useSavedGame('jigsaw', newGame);
  // `index` is the position in the list, not the number on the tile.
  const slide = (index: number) => {
    const next = slideTile(tiles, index);
    // A tile that can't slide gives no new list, so the tap isn't counted as a move.
    if (!next) return;
    setGame({ tiles: next, moves: moves + 1 });
    // Uses `next` and `moves + 1`, because `tiles` and `moves` still hold the values from before
    // this slide.
    if (isSolved(next)) showNotice('', tr('game_jigsaw_win', { moves: moves + 1 }));
  };
  return (
    <GamePage title={tr('jigsaw_title')}>
      <div className={styles.puzzle}>
        <div className={styles.head}>
          <strong>{tr('puzzle_moves', { moves })}</strong>
          <button onClick={() => setGame(newGame())} type="button">
            {tr('puzzle_shuffle')}
          </button>
        </div>
        <div className={styles.tiles}>
          {tiles.map((tile, index) => (
            <button
              aria-label={tile === 0 ? tr('puzzle_gap') : undefined}
              data-gap={tile === 0}
              disabled={tile === 0}
              key={tile}
              onClick={() => slide(index)}
              type="button"
            >
              {tile || ''}
            </button>
          ))}
        </div>
        <p className={styles.hint}>{tr('game_jigsaw_hint')}</p>
      </div>
    </GamePage>
  );
});
