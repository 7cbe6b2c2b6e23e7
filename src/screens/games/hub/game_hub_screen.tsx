import add from '@material-symbols/svg-400/rounded/add.svg';
import hand from '@material-symbols/svg-400/rounded/back_hand.svg';
import dice from '@material-symbols/svg-400/rounded/casino.svg';
import grid from '@material-symbols/svg-400/rounded/grid_3x3.svg';
import target from '@material-symbols/svg-400/rounded/mode_standby.svg';
import pin from '@material-symbols/svg-400/rounded/pin.svg';
import controller from '@material-symbols/svg-400/rounded/sports_esports.svg';
import columns from '@material-symbols/svg-400/rounded/view_week.svg';
import eye from '@material-symbols/svg-400/rounded/visibility.svg';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { RefreshButton } from '../../../ui/refresh_button';
import { GamePage } from '../game_page';
import { gamePages } from '../game_pages';
import { MessageBar } from '../message_bar';
import { type GameKind, type GameTable, nameOf, type ServerGame, titleOf } from '../server_games';
import { ServerLudoScreen } from '../server_ludo/server_ludo_screen';
import { BackgammonBoard } from './backgammon_board';
import type { BoardProps } from './board';
import { GameHub } from './game_hub';
import styles from './game_hub_screen.module.css';
import { NoughtsBoard } from './noughts_board';
import { NumberBoard } from './number_board';
import { RockPaperScissorsBoard } from './rock_paper_scissors_board';
import { WheelBoard } from './wheel_board';

interface KnownKind {
  readonly icon: string;
  readonly Board?: (props: BoardProps) => ReactNode;
}

const KNOWN: Readonly<Record<string, KnownKind>> = {
  ludo: { icon: dice },
  xo: { icon: grid, Board: NoughtsBoard },
  rps: { icon: hand, Board: RockPaperScissorsBoard },
  bg: { icon: columns, Board: BackgammonBoard },
  wheel: { icon: target, Board: WheelBoard },
  rng: { icon: pin, Board: NumberBoard },
};

const iconOf = (kind: string) => KNOWN[kind]?.icon ?? controller;

interface HubProps {
  readonly hub: GameHub;
}

async function openLudo(hub: GameHub, gameId?: string): Promise<void> {
  await gamePages.show(<ServerLudoScreen gameId={gameId} />);
  void hub.returnFromLudo();
}

/** The games that the room's server runs. */
export const GameHubScreen = observer(() => {
  const [hub] = useState(() => new GameHub());
  useEffect(() => hub.open(), [hub]);
  return (
    <GamePage
      action={<RefreshButton isBusy={hub.isBusy} onClick={() => void hub.refresh()} />}
      title={tr('games_title')}
    >
      <div aria-busy={hub.isBusy || hub.isLoading} className={styles.hub}>
        <MessageBar message={hub.message} onClose={() => hub.tell('')} />
        {hub.active && <ActiveGame game={hub.active} hub={hub} />}
        <section>
          <h2>{tr('games_create')}</h2>
          <p className={styles.hint}>{tr('games_create_hint')}</p>
          <Kinds hub={hub} />
        </section>
        <section>
          <h2>{tr('games_open')}</h2>
          <p className={styles.hint}>{tr('games_open_count', { count: hub.tables.length })}</p>
          <Tables hub={hub} />
        </section>
      </div>
    </GamePage>
  );
});

const ActiveGame = observer(({ hub, game }: HubProps & { readonly game: ServerGame }) => {
  const { gameId, kind, players } = game;
  const Board = KNOWN[kind]?.Board;
  return (
    <section aria-label={titleOf(kind, hub.kinds)} className={styles.active}>
      <header>
        <Icon size={28} src={iconOf(kind)} />
        <div className={styles.words}>
          <h2>{titleOf(kind, hub.kinds)}</h2>
          <small>
            <bdi>#{gameId}</bdi> • <bdi>{game.status || 'active'}</bdi>
          </small>
        </div>
        <button disabled={hub.isBusy} onClick={() => void hub.leave()} type="button">
          {tr('games_leave')}
        </button>
      </header>
      {players.length > 0 && (
        <ul className={styles.players}>
          {players.map(({ nameId }) => (
            <li data-own={nameId === model.ownNameId} key={nameId}>
              <bdi>{nameOf(nameId, game)}</bdi>
            </li>
          ))}
        </ul>
      )}
      {Board && <Board game={game} isBusy={hub.isBusy} onMove={(move) => void hub.play(move)} />}
      {kind === 'ludo' && (
        <button className={styles.ludo} onClick={() => void openLudo(hub, gameId)} type="button">
          {tr('games_open_ludo')}
        </button>
      )}
      {!KNOWN[kind] && <p>{tr('games_connected')}</p>}
    </section>
  );
});

const Kinds = observer(({ hub }: HubProps) => {
  if (!hub.kinds.length) {
    return hub.isListed && <p className={styles.empty}>{tr('games_none_offered')}</p>;
  }
  const create = (kind: GameKind) => void (kind.kind === 'ludo' ? openLudo(hub) : hub.create(kind));
  return (
    <div className={styles.kinds}>
      {hub.kinds.map((kind) => (
        <button disabled={hub.isBusy} key={kind.kind} onClick={() => create(kind)} type="button">
          <span className={styles.kindIcons}>
            <Icon size={28} src={iconOf(kind.kind)} />
            <Icon size={20} src={add} />
          </span>
          <strong>{titleOf(kind.kind, hub.kinds)}</strong>
          <small>{tr('games_seat_range', { min: kind.minPlayers, max: kind.maxPlayers })}</small>
        </button>
      ))}
    </div>
  );
});

const Tables = observer(({ hub }: HubProps) => {
  if (!hub.tables.length) {
    return hub.isListed && <p className={styles.empty}>{tr('games_none_open')}</p>;
  }
  return (
    <ul className={styles.tables}>
      {hub.tables.map((table) => (
        <TableCard hub={hub} key={table.gameId} table={table} />
      ))}
    </ul>
  );
});

const TableCard = observer(({ hub, table }: HubProps & { readonly table: GameTable }) => {
  const { gameId, kind, players, maxPlayers, spectators, myRole } = table;
  const isLudo = kind === 'ludo';
  const seats = maxPlayers > 0 ? `${players}/${maxPlayers}` : players;
  const facts = [
    tr('games_player_count', { count: seats }),
    ...(spectators > 0 ? [tr('games_spectator_count', { count: spectators })] : []),
  ];
  return (
    <li>
      <Icon src={iconOf(kind)} />
      <div className={styles.words}>
        <strong>
          {titleOf(kind, hub.kinds)}
          {myRole && (
            <span className={styles.role}>
              {tr(myRole === 'spectator' ? 'games_role_watching' : 'games_role_inside')}
            </span>
          )}
        </strong>
        <small>{facts.join(' • ')}</small>
      </div>
      <IconButton
        icon={eye}
        label={tr('games_watch')}
        size={22}
        className={styles.watch}
        disabled={hub.isBusy}
        onClick={() => void (isLudo ? openLudo(hub, gameId) : hub.watch(table))}
      />
      <button
        disabled={hub.isBusy}
        onClick={() => void (isLudo ? openLudo(hub, gameId) : hub.join(table))}
        type="button"
      >
        {tr(myRole === 'player' ? 'games_resume' : 'games_enter')}
      </button>
    </li>
  );
});
