/*
 * Runs the falling blocks puzzle on screen. The grid, the upcoming color and the score form one
 * saved state, which is replaced as a whole on each drop or reset. The rules for falling and
 * removing blocks are in dropBlock; this component only passes it the tapped column and stores the
 * result.
 */
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { showNotice } from '../../../ui/snack_bars';
import { GamePage } from '../game_page';
import { useSavedGame } from '../saved_game';
import { COLUMNS, dropBlock, emptyBlocks } from './blocks';
import styles from './puzzles.module.css';

/**
 * The grid and `next` store indexes into this list, so a changed order recolors the blocks of a
 * running game.
 */
const COLORS = ['#ff7a1a', '#39c6ff', '#7bea62', '#ffd84a', '#9b7bff'] as const;
const randomColor = () => Math.floor(Math.random() * COLORS.length);
const newGame = () => ({ blocks: emptyBlocks(), next: randomColor(), score: 0 });

/** A game in which the user drops blocks into columns. Three blocks of the same color in a row disappear. */
export const FallingBlocks = observer(() => {
  const [{ blocks, next, score }, setGame] = useSavedGame('blocks', newGame);
  const drop = (column: number) => {
    const result = dropBlock(blocks, column, next);
    // A full column changes nothing: the user keeps the same next block and can try another
    // column.
    if (!result) return showNotice('', tr('game_column_full'));
    // A drop that completes a run of three adds 30 points, and any runs formed as blocks fall are
    // already included.
    setGame({ blocks: result.blocks, next: randomColor(), score: score + result.points });
  };
  return (
    <GamePage title={tr('blocks_title')}>
      <div className={styles.puzzle}>
        <div className={styles.head}>
          <strong>{tr('puzzle_score', { score })}</strong>
          {tr('puzzle_next')}
          <span className={styles.next} style={{ background: COLORS[next] }} />
          <button onClick={() => setGame(newGame())} type="button">
            {tr('puzzle_reset')}
          </button>
        </div>
        <div className={styles.columns}>
          {Array.from({ length: COLUMNS }, (_, column) => (
            <button key={column} onClick={() => drop(column)} type="button">
              {column + 1}
            </button>
          ))}
        </div>
        <div className={styles.blocks}>
          {blocks.flat().map((color, place) => (
            <span key={place} style={color === null ? {} : { background: COLORS[color] }} />
          ))}
        </div>
        <p className={styles.hint}>{tr('game_connect4_hint')}</p>
      </div>
    </GamePage>
  );
});
