/*
 * Puts the offline Ludo game on screen and keeps it stored between visits. Starting a game stores
 * a fresh snapshot and then opens the route; the screen builds its `LudoGame` from whatever is
 * stored, so storing must come first. From there the components read the observable game and pass
 * taps back through `roll`, `move` and `restart`. Two reactions link the game to the outside: one
 * stores its snapshots, the other shows a dialog after a win.
 */
import person from '@material-symbols/svg-400/rounded/person.svg';
import restart from '@material-symbols/svg-400/rounded/replay.svg';
import robot from '@material-symbols/svg-400/rounded/smart_toy.svg';
import trophy from '@material-symbols/svg-400/rounded/trophy.svg';
import speaker from '@material-symbols/svg-400/rounded/volume_up.svg';
import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../../i18n/translations';
import type { HexColor } from '../../../ui/colors';
import { showDialog } from '../../../ui/dialogs';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { Name } from '../../../ui/name';
import { navigation } from '../../../ui/navigation';
import { NoticeCard } from '../../../ui/notice_card';
import { useRefreshOnShow } from '../../../ui/screen_visibility';
import { useConfirmGiveUp } from '../confirm_give_up';
import { Dice } from '../dice';
import { GamePage } from '../game_page';
import { tokenCell } from '../ludo_board/cells';
import { LudoBoard } from '../ludo_board/ludo_board';
import { tokenName } from '../ludo_board/token_name';
import { savedGame, saveGame } from '../saved_game';
import styles from './local_ludo_screen.module.css';
import {
  type BotLevel,
  isLudoInProgress,
  LudoGame,
  type LudoSnapshot,
  newLudo,
  type Player,
} from './ludo_game';
import { gameStatusText, levelName, localPlayerName, playerStatusText } from './player_texts';

/** The players' colors, by corner of the board. */
const COLORS: readonly HexColor[] = ['#1e88e5', '#f6c445', '#2bb673', '#e53935'];
/**
 * Equals the 90 ms that `LudoGame.walk` waits between two steps, so change both together.
 */
const STEP_MS = 90;

interface GameProps {
  readonly game: LudoGame;
}

async function showWin(game: LudoGame): Promise<void> {
  // Read before the dialog opens, because a restart clears the winner and would change the text.
  const title = gameStatusText(game);
  const playsAgain = await showDialog<boolean>({
    label: title,
    content: (close) => (
      <NoticeCard
        actions={[
          { label: tr('ludo_close'), run: () => close() },
          { label: tr('ludo_play_again'), run: () => close(true) },
        ]}
        icon={trophy}
        title={title}
      >
        {null}
      </NoticeCard>
    ),
  });
  // "Close" passes no value, which leaves the finished board on screen. `restart` sets `winner`
  // back to null, so the reaction can report the next win.
  if (playsAgain) game.restart();
}

/** The key under which the game is saved whenever no animation is running. */
const SAVE_KEY = 'ludo';

/** Starts a new game in place of the saved one. `players` includes the user. */
export function openLocalLudo(level: BotLevel, players: number): void {
  // `players` must be 2, 3 or 4, the only counts that have an entry in `CORNERS`.
  saveGame(SAVE_KEY, newLudo(level, players));
  resumeLocalLudo();
}

/** The title of the saved game, or "" if no game is in progress. */
export function savedLudoTitle(): string {
  const snapshot = savedGame<LudoSnapshot>(SAVE_KEY);
  // Until a token has left its yard the game counts as not in progress, even if a six has already
  // been rolled.
  return snapshot && isLudoInProgress(snapshot) ? titleOf(snapshot) : '';
}

export const resumeLocalLudo = (): void => navigation.open('/LocalLudoScr');

/**
 * `progress` has one list per player, so its length includes the user. Both a snapshot and a live
 * `LudoGame` fit this parameter.
 */
const titleOf = ({ level, progress }: Pick<LudoSnapshot, 'level' | 'progress'>) =>
  tr('ludo_local_title', { level: levelName(level), count: progress.length });

/** Ludo against the computer. */
export const LocalLudoScreen = observer(() => {
  // The initializer runs once per mount, so later saves don't replace the running game. It relies
  // on a snapshot having been stored before the route opens.
  const [game] = useState(() => new LudoGame(savedGame<LudoSnapshot>(SAVE_KEY)!));
  // `run` restarts the pending steps with their full delays and returns the function that stops
  // them again.
  useRefreshOnShow(() => game.run(), game);
  // Restarting changes `winner` to null, which must not open the dialog, hence the check.
  useEffect(
    () =>
      reaction(
        () => game.winner,
        (winner) => winner && void showWin(game),
      ),
    [game],
  );
  // The snapshot is null during a roll or a move, so the last state at rest stays stored. Leaving
  // in the middle of a roll therefore resumes before that roll.
  useEffect(
    () =>
      reaction(
        () => game.snapshot,
        (snapshot) => snapshot && saveGame(SAVE_KEY, snapshot),
      ),
    [game],
  );
  // The flag is false before the first token leaves its yard and after a win, when a restart loses
  // no progress.
  const startAgain = useConfirmGiveUp(tr('ludo_restart'), isLudoInProgress(game), () =>
    game.restart(),
  );
  return (
    <GamePage
      action={<IconButton icon={restart} label={tr('ludo_restart')} onClick={startAgain} />}
      footer={<BottomBar game={game} />}
      title={titleOf(game)}
    >
      <div className={styles.game}>
        <Board game={game} />
        <div className={styles.cards}>
          {game.players.map((player) => (
            <PlayerCard game={game} key={player.corner} player={player} />
          ))}
        </div>
      </div>
    </GamePage>
  );
});

const Board = observer(({ game }: GameProps) => {
  // `movable` also lists the computer's tokens on its turn, and `move` doesn't check who calls it.
  // Without this condition the user could move them.
  const movable = game.currentPlayer.isBot ? [] : game.movable;
  const tokens = game.players.flatMap((player) => {
    const owner = localPlayerName(game, player);
    // Corner and index stay the same while a token moves, so its key is stable. Tokens that can't
    // use the roll get no tap handler.
    return player.tokens.map((token, index) => ({
      key: `${player.corner} ${index}`,
      cell: tokenCell(player.corner, index, token.progress),
      isInYard: token.progress < 0,
      color: COLORS[player.corner]!,
      label: owner.charAt(0),
      isOnTurn: false,
      name: tokenName(`${owner} ${index + 1}`, player.corner, token.progress),
      onTap: movable.includes(token) ? () => game.move(token) : undefined,
    }));
  });
  return (
    <div className={styles.board}>
      <LudoBoard colors={COLORS} tokens={tokens} travelMs={STEP_MS} />
    </div>
  );
});

const PlayerCard = observer(({ game, player }: GameProps & { readonly player: Player }) => {
  const isOnTurn = player === game.currentPlayer;
  // `game.canRoll` only says that the user may roll now. Without `isOnTurn`, the buttons on the
  // computer's cards would be enabled at the same time.
  const canRoll = isOnTurn && game.canRoll;
  return (
    <div className={styles.card} data-turn={isOnTurn}>
      <span className={styles.seat} style={{ background: COLORS[player.corner] }}>
        <Icon size={18} src={player === game.winner ? trophy : player.isBot ? robot : person} />
      </span>
      <span className={styles.text}>
        <strong>
          <Name>{localPlayerName(game, player)}</Name>
        </strong>
        <small>{playerStatusText(game, player)}</small>
      </span>
      <button
        aria-label={tr('ludo_local_roll')}
        className={styles.dice}
        disabled={!canRoll}
        onClick={() => game.roll()}
        type="button"
      >
        <Dice isRolling={isOnTurn && game.isRolling} size={32} value={isOnTurn ? game.dice : 1} />
      </button>
    </div>
  );
});

const BottomBar = observer(({ game }: GameProps) => {
  // `dice` is the face on display and changes during a roll; `thrown` is set only while a rolled
  // number waits to be used. After a third six, for example, `dice` is still 6 but `thrown` is
  // null.
  const { isRolling, dice, thrown, currentPlayer, winner } = game;
  // The computer's turns aren't announced: they are too quick for screen readers to keep up.
  const isBotTurn = currentPlayer.isBot && !winner;
  return (
    <div className={styles.bottom}>
      <button
        className={styles.roll}
        disabled={!game.canRoll}
        onClick={() => game.roll()}
        type="button"
      >
        <Dice isRolling={isRolling} size={28} value={dice} />
        {isRolling ? '...' : tr('ludo_local_roll')}
      </button>
      <div aria-live={isBotTurn ? 'off' : 'polite'} className={styles.turn}>
        <Icon size={20} src={speaker} />
        <strong>{gameStatusText(game)}</strong>
        {thrown !== null && <Dice size={22} value={thrown} />}
      </div>
    </div>
  );
});
