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
import { navigation } from '../../../ui/navigation';
import { NoticeCard } from '../../../ui/notice_card';
import { Dice } from '../dice';
import { GamePage } from '../game_page';
import { LudoBoard } from '../ludo_board/ludo_board';
import styles from './local_ludo_screen.module.css';
import { type BotLevel, type LudoColor, LudoGame, legalTokens, type Player } from './ludo_game';
import { levelName, nameOf, standOf, statusOf } from './player_words';
import { tokenCell } from './token_cells';

const COLORS: Readonly<Record<LudoColor, HexColor>> = {
  red: '#e53935',
  yellow: '#f6c445',
  blue: '#1e88e5',
  green: '#2bb673',
};

/** Brings the user's own yard to the bottom left. */
const QUARTER_TURNS = 3;
const STEP_MS = 90;

interface GameProps {
  readonly game: LudoGame;
}

async function showWin(game: LudoGame, winner: Player): Promise<void> {
  const title = tr('ludo_wins', { name: nameOf(game, winner) });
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
  if (playsAgain) game.restart();
}

let chosen: readonly [level: BotLevel, players: number] = ['easy', 2];

/** The user is one of the players. */
export function openLocalLudo(level: BotLevel, players: number): void {
  chosen = [level, players];
  navigation.open('/LocalLudoScr');
}

/** Ludo against the phone. */
export const LocalLudoScreen = observer(() => {
  const [game] = useState(() => new LudoGame(...chosen));
  useEffect(() => {
    const stop = reaction(
      () => game.winner,
      (winner) => winner && void showWin(game, winner),
    );
    return () => {
      stop();
      game.close();
    };
  }, [game]);
  return (
    <GamePage
      action={
        <IconButton icon={restart} label={tr('ludo_restart')} onClick={() => game.restart()} />
      }
      footer={<BottomBar game={game} />}
      title={tr('ludo_local_title', {
        level: levelName(game.level),
        count: game.players.length,
      })}
    >
      <div className={styles.game}>
        <Board game={game} />
        <div className={styles.cards}>
          {game.players.map((player) => (
            <PlayerCard game={game} key={player.color} player={player} />
          ))}
        </div>
      </div>
    </GamePage>
  );
});

const Board = observer(({ game }: GameProps) => {
  const { current, awaitsMove, isMoving } = game;
  const movable = awaitsMove && !isMoving && !current.isBot ? current.pending[0] : undefined;
  const legal = movable === undefined ? [] : legalTokens(current, movable);
  const tokens = game.players.flatMap((player) => {
    const owner = nameOf(game, player);
    return player.tokens.map((token, index) => ({
      key: `${player.color} ${index}`,
      cell: tokenCell(player.color, index, token.progress),
      isInYard: token.progress < 0,
      color: COLORS[player.color],
      label: owner.charAt(0),
      isOnTurn: false,
      name: `${owner} ${index + 1}`,
      onTap: legal.includes(token) ? () => game.move(token) : undefined,
    }));
  });
  return (
    <div className={styles.board}>
      <LudoBoard quarterTurns={QUARTER_TURNS} tokens={tokens} travelMs={STEP_MS} />
    </div>
  );
});

const PlayerCard = observer(({ game, player }: GameProps & { readonly player: Player }) => {
  const isOnTurn = player === game.current;
  const canRoll = isOnTurn && game.canRoll;
  return (
    <div className={styles.card} data-turn={isOnTurn}>
      <span className={styles.seat} style={{ background: COLORS[player.color] }}>
        <Icon size={18} src={player === game.winner ? trophy : player.isBot ? robot : person} />
      </span>
      <span className={styles.words}>
        <strong>
          <bdi>{nameOf(game, player)}</bdi>
        </strong>
        <small>{statusOf(game, player)}</small>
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
  const { current, isRolling, dice } = game;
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
      <div className={styles.turn}>
        <Icon size={20} src={speaker} />
        <strong>{standOf(game)}</strong>
        {current.pending.map((value, index) => (
          <Dice key={index} size={22} value={value} />
        ))}
      </div>
    </div>
  );
});
