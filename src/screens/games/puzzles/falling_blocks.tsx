import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import { showNotice } from '../../../ui/snack_bars';
import { GamePage } from '../game_page';
import { COLUMNS, dropped, emptyBlocks } from './blocks';
import styles from './puzzles.module.css';

const COLORS = ['#ff7a1a', '#39c6ff', '#7bea62', '#ffd84a', '#9b7bff'] as const;
const anyColor = () => Math.floor(Math.random() * COLORS.length);
const newGame = () => ({ blocks: emptyBlocks(), next: anyColor(), score: 0 });

/** Blocks dropped into columns: three of a colour in a row disappear. */
export function FallingBlocks() {
  const [game, setGame] = useState(newGame);
  const drop = (column: number) => {
    const result = dropped(game.blocks, column, game.next);
    if (!result) return showNotice('', tr('game_column_full'));
    setGame({ blocks: result.blocks, next: anyColor(), score: game.score + result.points });
  };
  return (
    <GamePage title={tr('blocks_title')}>
      <div className={styles.puzzle}>
        <div className={styles.head}>
          <strong>{tr('puzzle_score', { score: game.score })}</strong>
          {tr('puzzle_next')}
          <span className={styles.next} style={{ background: COLORS[game.next] }} />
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
          {game.blocks.flat().map((color, place) => (
            <span key={place} style={color === null ? {} : { background: COLORS[color] }} />
          ))}
        </div>
        <p className={styles.hint}>{tr('game_connect4_hint')}</p>
      </div>
    </GamePage>
  );
}
