/*
 * Draws the hub page from `RoomGames`, which holds the notice, the busy state, the open game and
 * the lists of kinds and tables. The `observer` components read it while they render, so a change
 * in what they read renders them again. Taps go the other way, as calls such as `visit`, `leave`
 * or `openGame.play`, whose promises are not awaited here: the outcome shows up through the same
 * object. For each kind, `KIND_VIEWS` gives the icon, the board and the options of a new table,
 * while `rulesOf` decides whether the game is played on this page or on one of its own.
 */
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
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { entryOf, type JsonObject } from '../../../text/lenient_json';
import { moveFocusInto } from '../../../ui/focus_management';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { Name } from '../../../ui/name';
import { navigation } from '../../../ui/navigation';
import { RefreshButton } from '../../../ui/refresh_button';
import { useCloseAfterRoomExit } from '../../shared/close_after_room_exit';
import { useConfirmGiveUp } from '../confirm_give_up';
import { GamePage } from '../game_page';
import { rulesOf } from '../kind_rules';
import { MessageBar } from '../message_bar';
import { type RoomGames, roomGames } from '../room_games';
import { endsWithout, seatOf } from '../seats';
import {
  botOrOfflineText,
  canPlay,
  type GameKind,
  type GamePlayer,
  type GameTable,
  kindTitle,
  playerName,
  type ServerGame,
  statusText,
} from '../server_games';
import { usePlayerNames } from '../use_player_names';
import { useScrollIntoView } from '../use_scroll_into_view';
import { BackgammonBoard } from './backgammon_board';
import { type BoardProps, SeatMark } from './board';
import { createTable } from './create_table';
import styles from './game_hub_screen.module.css';
import { NoughtsBoard } from './noughts_board';
import { NumberBoard } from './number_board';
import { RockPaperScissorsBoard } from './rock_paper_scissors_board';
import { WheelBoard } from './wheel_board';

/**
 * How the hub presents one kind of game. Without a `Board`, `ActiveGame` shows the header and the
 * players but nothing to play on.
 */
interface KindView {
  readonly icon: string;
  readonly Board?: (props: BoardProps) => ReactNode;
  /** The options for a new table. */
  readonly config?: JsonObject;
}

/**
 * The keys are the kinds as the server names them. A kind without an entry still works in the
 * lists, with the controller icon, and when open it shows the `games_connected` text in place of a
 * board. Ludo needs its entry although it has no board: the entry gives it the dice and keeps that
 * text away.
 */
const KIND_VIEWS: Readonly<Record<string, KindView>> = {
  ludo: { icon: dice },
  xo: { icon: grid, Board: NoughtsBoard },
  rps: { icon: hand, Board: RockPaperScissorsBoard },
  bg: { icon: columns, Board: BackgammonBoard },
  wheel: { icon: target, Board: WheelBoard, config: { turnBased: true } },
  rng: { icon: pin, Board: NumberBoard, config: { min: 1, max: 100 } },
};

/**
 * The result may be undefined, since the server can offer a kind that has no entry, so callers
 * read it with `?.`.
 */
const viewOf = (kind: string) => entryOf(KIND_VIEWS, kind);
const iconOf = (kind: string) => viewOf(kind)?.icon ?? controller;

/** Ludo has its own page. */
const isPlayedHere = (kind: string) => rulesOf(kind).page === '/GameHubScr';
const openGamePage = (kind: string) => navigation.open(rulesOf(kind).page);

interface HubProps {
  readonly games: RoomGames;
}

/** The page for games on the room's server: the open game, the kinds of games to create, and the list of tables. */
export const GameHubScreen = observer(() => {
  // The state keeps one and the same object across renders, so the effect below doesn't start
  // again with each render.
  const [games] = useState(roomGames);
  // What `follow` returns becomes the cleanup of the effect, which React runs when the page is
  // unmounted.
  useEffect(() => games.follow(), [games]);
  useCloseAfterRoomExit();
  const { openGame, lists } = games;
  const { game } = openGame;
  // Takes the ID rather than the record: a move brings a new record of the same game, but the hook
  // still gets the same value.
  const topRef = useScrollIntoView(game?.gameId);
  return (
    <GamePage
      action={<RefreshButton isBusy={games.isBusy} onClick={() => void lists.refresh()} />}
      notice={<MessageBar notice={games.notice} />}
      title={tr('games_title')}
    >
      <div
        aria-busy={games.isBusy || openGame.isMovePending || lists.isLoading}
        className={styles.hub}
        ref={topRef}
      >
        {game && <ActiveGame game={game} games={games} key={game.gameId} />}
        <section>
          <h2>{tr('games_create')}</h2>
          <p className={styles.hint}>{tr('games_create_hint')}</p>
          <Kinds games={games} />
        </section>
        <section>
          <h2>{tr('games_open')}</h2>
          <p className={styles.hint}>
            {tr('games_open_count', { count: games.openTables.length })}
          </p>
          <Tables games={games} />
        </section>
      </div>
    </GamePage>
  );
});

/**
 * `GameHubScreen` uses the game's ID as the key, so opening another game mounts this component
 * anew and runs its focus effect again. A new state of the same game keeps it mounted, and the
 * focus stays where the user has put it, for example on a cell of the board.
 */
const ActiveGame = observer(({ games, game }: HubProps & { readonly game: ServerGame }) => {
  const { gameId, kind, players } = game;
  const Board = viewOf(kind)?.Board;
  const { openGame, lists } = games;
  // Once the game is over, this is false whatever `endsWithout` says, because leaving can't end it
  // any more.
  const endsGame = !openGame.isOver && endsWithout(model.ownNameId, game);
  const leave = useConfirmGiveUp(tr('games_leave'), endsGame, () => void games.leave());
  const section = useRef<HTMLElement>(null);
  // The section is rendered unconditionally, so the ref is set by the time the effect runs. Its
  // `tabIndex` of -1 lets scripts focus it without making it a stop for the Tab key.
  useEffect(() => moveFocusInto(section.current!), []);
  // The board is blocked by any of three things: a request of the hub, a pending move or the end
  // of the game. The last two parts are decided separately: the button depends on the page in the
  // kind's rules, the text on a missing entry in `KIND_VIEWS`. Ludo therefore gets the button
  // without the text.
  return (
    <section
      aria-label={kindTitle(kind, lists.kinds)}
      className={styles.active}
      ref={section}
      tabIndex={-1}
    >
      <header>
        <Icon size={28} src={iconOf(kind)} />
        <div className={styles.text}>
          <h2>{kindTitle(kind, lists.kinds)}</h2>
          <small>
            <bdi>#{gameId}</bdi> • <bdi>{statusText(game.status || 'active')}</bdi>
          </small>
        </div>
        <button disabled={games.isBusy} onClick={leave} type="button">
          {tr('games_leave')}
        </button>
      </header>
      {players.length > 0 && (
        <ul aria-live="polite" className={styles.players}>
          {players.map((player) => (
            <PlayerChip game={game} key={player.nameId} player={player} />
          ))}
        </ul>
      )}
      {Board && (
        <Board
          game={game}
          isBusy={games.isBusy || openGame.isMovePending || openGame.isOver}
          lastMove={openGame.lastMove}
          onMove={(move) => void openGame.play(move)}
        />
      )}
      {!isPlayedHere(kind) && (
        <button className={styles.ludo} onClick={() => openGamePage(kind)} type="button">
          {tr('games_open_ludo')}
        </button>
      )}
      {!viewOf(kind) && <p>{tr('games_connected')}</p>}
    </section>
  );
});

interface PlayerChipProps {
  readonly game: ServerGame;
  readonly player: GamePlayer;
}

/**
 * Someone without a seat has an empty seat text, for which `SeatMark` draws nothing, so the name
 * stands alone.
 */
function PlayerChip({ game, player }: PlayerChipProps) {
  const { nameId } = player;
  const status = botOrOfflineText(player);
  return (
    <li data-own={nameId === model.ownNameId}>
      <SeatMark seat={seatOf(nameId, game)} />
      <Name>{playerName(nameId, game)}</Name>
      {status && <small>{status}</small>}
    </li>
  );
}

/**
 * With 2 to 4 players this gives the range, with 2 to 2 the single count of 2. If the minimum is
 * above the maximum, the maximum alone is shown.
 */
function seatText({ minPlayers: min, maxPlayers: max }: GameKind): string {
  if (min < max) return tr('games_seat_range', { min, max });
  return tr('games_seats', { count: max });
}

const Kinds = observer(({ games }: HubProps) => {
  const { kinds, areKindsLoaded } = games.lists;
  // An empty list means "none offered" only after the kinds have been loaded. Until then nothing
  // is drawn, so the user isn't told too early that there are no games.
  if (!kinds.length) {
    return areKindsLoaded && <p className={styles.empty}>{tr('games_none_offered')}</p>;
  }
  // Creates a table at once for a game played here, and for others just opens their page, without
  // creating anything. `rng` passes its limits of 1 and 100; `xo` has no options, so `createTable`
  // falls back to an empty object.
  const create = (offered: GameKind) => {
    const { kind } = offered;
    if (isPlayedHere(kind)) void createTable(games, offered, viewOf(kind)?.config);
    else openGamePage(kind);
  };
  return (
    <div className={styles.kinds}>
      {kinds.map((kind) => (
        <button disabled={games.isBusy} key={kind.kind} onClick={() => create(kind)} type="button">
          <span className={styles.kindIcons}>
            <Icon size={28} src={iconOf(kind.kind)} />
            <Icon size={20} src={add} />
          </span>
          <strong>{kindTitle(kind.kind, kinds)}</strong>
          <small>{seatText(kind)}</small>
        </button>
      ))}
    </div>
  );
});

const Tables = observer(({ games }: HubProps) => {
  // The same rule as for the kinds: while the list isn't known to be current, its being empty
  // proves nothing, and no text is shown.
  if (!games.openTables.length) {
    return games.lists.areTablesCurrent && <p className={styles.empty}>{tr('games_none_open')}</p>;
  }
  return (
    <ul className={styles.tables}>
      {games.openTables.map((table) => (
        <TableCard games={games} key={table.gameId} table={table} />
      ))}
    </ul>
  );
});

const TableCard = observer(({ games, table }: HubProps & { readonly table: GameTable }) => {
  const { kind, players, maxPlayers, spectators, stake, myRole } = table;
  // Both buttons of the card end here, with true to take a seat and false to watch. For a game
  // with its own page, that page opens right away, while the request is still running.
  const visit = (takesSeat: boolean) => {
    void games.visit(table, takesSeat);
    if (!isPlayedHere(kind)) openGamePage(kind);
  };
  // One player at a table for two gives "1/2". A maximum of 0 can't be shown as a limit, so the
  // number of players stands alone.
  const seatCount = maxPlayers > 0 ? `${players}/${maxPlayers}` : players;
  const names = usePlayerNames(table);
  // Parts that say nothing are left out, so that no stray separators appear. One player of two, no
  // names yet, no spectators and a stake of 50 give two parts joined by one dot.
  const details = [
    tr('games_player_count', { count: seatCount }),
    ...(names ? [names] : []),
    ...(spectators > 0 ? [tr('games_spectator_count', { count: spectators })] : []),
    ...(stake > 0 ? [tr('ludo_stake', { stake })] : []),
  ];
  // An empty role means that the user isn't at this table, and no tag is shown. For the tag, a
  // role other than `spectator` counts as being inside, whereas the button says "resume" for
  // `player` alone.
  return (
    <li>
      <Icon src={iconOf(kind)} />
      <div className={styles.text}>
        <strong>
          {kindTitle(kind, games.lists.kinds)}
          {myRole && (
            <span className={styles.role}>
              {tr(myRole === 'spectator' ? 'games_role_watching' : 'games_role_inside')}
            </span>
          )}
        </strong>
        <small>{details.join(' • ')}</small>
      </div>
      <div className={styles.actions}>
        <IconButton
          icon={eye}
          label={tr('games_watch')}
          size={22}
          className={styles.watch}
          disabled={games.isBusy}
          onClick={() => visit(false)}
        />
        {canPlay(table) && (
          <button disabled={games.isBusy} onClick={() => visit(true)} type="button">
            {tr(myRole === 'player' ? 'games_resume' : 'games_enter')}
          </button>
        )}
      </div>
    </li>
  );
});
