/*
 * Draws the maze from `mazeMap` and lets the user walk to the flag with four arrow buttons. Each
 * press goes through `move`, which asks `moveInMaze` for the next position and saves it together
 * with the number of moves. The game is kept in the room's state rather than in React state, so
 * the page relies on `observer` to render again after a move.
 */
import left from '@material-symbols/svg-400/rounded/arrow_back.svg';
import down from '@material-symbols/svg-400/rounded/arrow_downward.svg';
import right from '@material-symbols/svg-400/rounded/arrow_forward.svg';
import up from '@material-symbols/svg-400/rounded/arrow_upward.svg';
import flag from '@material-symbols/svg-400/rounded/flag.svg';
import marker from '@material-symbols/svg-400/rounded/navigation.svg';
import { observer } from 'mobx-react-lite';
import { direction } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { showNotice } from '../../../ui/snack_bars';
import { GamePage } from '../game_page';
import { useSavedGame } from '../saved_game';
import { type CellType, mazeMap, moveInMaze } from './maze_map';
import styles from './puzzles.module.css';

const COLORS: Readonly<Record<CellType | 'here', string>> = {
  wall: '#151b2b',
  goal: '#7bea62',
  start: '#ffd84a',
  open: '#fff',
  here: '#ff7a1a',
};

const LEFT = { label: '←', icon: left };
const RIGHT = { label: '→', icon: right };

/** The arrow buttons. In right-to-left languages, the maze's first column is on the right. */
function directions() {
  // A step of -1 column leads towards the first column. In right-to-left languages that is a step
  // to the right, so its button gets the → label and icon. Only the looks are swapped; the steps
  // stay the same.
  const [previous, next] = direction.isRtl ? [RIGHT, LEFT] : [LEFT, RIGHT];
  return [
    { label: '↑', icon: up, rows: -1, columns: 0 },
    { ...previous, rows: 0, columns: -1 },
    { label: '↓', icon: down, rows: 1, columns: 0 },
    { ...next, rows: 0, columns: 1 },
  ];
}

/**
 * The place has to match the `S` cell of the map, which is at row 0, column 0.
 */
const newGame = () => ({ place: { row: 0, column: 0 }, moves: 0 });

/** A maze in which the user has to reach the flag on the green cell. */
export const Maze = observer(() => {
  const [{ place, moves }, setGame] = useSavedGame('maze', newGame);
  const move = (rows: number, columns: number) => {
    const next = moveInMaze(place, rows, columns);
    // Bumping into a wall or the edge doesn't count as a move.
    if (!next) return;
    setGame({ place: next, moves: moves + 1 });
    if (mazeMap[next.row]![next.column] === 'goal') {
      // `moves` still holds the count from before this step: on the 14th move it is 13, so 1 is
      // added here as well.
      showNotice('', tr('game_maze_win', { moves: moves + 1 }));
    }
  };
  return (
    <GamePage title={tr('maze_title')}>
      <div className={styles.puzzle}>
        <div className={styles.head}>
          <strong>{tr('puzzle_moves', { moves })}</strong>
          <button onClick={() => setGame(newGame())} type="button">
            {tr('puzzle_reset')}
          </button>
        </div>
        <div className={styles.maze}>
          {mazeMap.map((cells, row) =>
            cells.map((cellType, column) => {
              const isHere = row === place.row && column === place.column;
              // The user's position takes precedence over the type of the cell, so the goal loses
              // its green color and its flag while the user stands on it.
              const background = COLORS[isHere ? 'here' : cellType];
              return (
                <span className={styles.cell} key={`${row} ${column}`} style={{ background }}>
                  {isHere && <Icon size={20} src={marker} />}
                  {!isHere && cellType === 'goal' && <Icon size={20} src={flag} />}
                </span>
              );
            }),
          )}
        </div>
        <div className={styles.arrows}>
          {directions().map(({ label, icon, rows, columns }) => (
            <button
              aria-label={label}
              // Prevents the arrows from being mirrored.
              dir="ltr"
              key={label}
              onClick={() => move(rows, columns)}
              type="button"
            >
              <Icon src={icon} />
            </button>
          ))}
        </div>
        <p className={styles.hint}>{tr('game_maze_hint')}</p>
      </div>
    </GamePage>
  );
});
