/*
 * Lists the room's Ludo tables as tiles with buttons to watch or enter them. `Lobby` draws its
 * tiles from `ludo.tables`, and a tile passes the user's choice to `ludo.games.visit`. The hint
 * that there are no tables waits until the list is current, so that it doesn't appear while the
 * tables are still unknown. Its button creates a table with the options currently set for new
 * ones.
 */
import wallet from '@material-symbols/svg-400/rounded/account_balance_wallet.svg';
import dice from '@material-symbols/svg-400/rounded/casino.svg';
import people from '@material-symbols/svg-400/rounded/group.svg';
import lock from '@material-symbols/svg-400/rounded/lock.svg';
import coin from '@material-symbols/svg-400/rounded/paid.svg';
import person from '@material-symbols/svg-400/rounded/person.svg';
import controller from '@material-symbols/svg-400/rounded/sports_esports.svg';
import trophy from '@material-symbols/svg-400/rounded/trophy.svg';
import eye from '@material-symbols/svg-400/rounded/visibility.svg';
import { observer } from 'mobx-react-lite';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { entryOf } from '../../../text/lenient_json';
import { Icon } from '../../../ui/icon';
import { canPlay, statusText } from '../server_games';
import { usePlayerNames } from '../use_player_names';
import styles from './lobby.module.css';
import type { LudoTable } from './ludo_state';
import type { ServerLudo } from './server_ludo';

interface LobbyProps {
  readonly ludo: ServerLudo;
}

/** The room's Ludo tables. */
export const Lobby = observer(({ ludo }: LobbyProps) => (
  <div className={styles.lobby}>
    <header className={styles.head}>
      <Icon size={30} src={dice} />
      <div>
        <h2>{tr('ludo_lobby_title')}</h2>
        <p>{tr('ludo_lobby_subtitle')}</p>
      </div>
    </header>
    {ludo.tables.map((table) => (
      <TableTile key={table.gameId} ludo={ludo} table={table} />
    ))}
    {!ludo.tables.length && ludo.games.lists.areTablesCurrent && (
      <div className={styles.empty}>
        <Icon size={36} src={controller} />
        <strong>{tr('ludo_no_tables')}</strong>
        <p>{tr('ludo_no_tables_hint')}</p>
        <button onClick={() => void ludo.create()} type="button">
          {tr('ludo_create_table')}
        </button>
      </div>
    )}
  </div>
));

/**
 * Modes without an entry, "classic" among them, get the title of a classic table.
 */
const MODE_TITLES: Readonly<Record<string, TranslationKey>> = {
  team2v2: 'ludo_team',
  coins: 'ludo_coins_table',
};

/**
 * `isKept` matters for players alone; a spectator or an outsider gets the same text with or
 * without it.
 */
function roleText({ myRole, isKept }: LudoTable): string {
  if (myRole === 'player') return tr(isKept ? 'ludo_role_kept' : 'ludo_role_player');
  return tr(myRole === 'spectator' ? 'ludo_role_spectator' : 'ludo_role_none');
}

/**
 * One table of the lobby. The details about coins appear only if there is a stake: a table with
 * stake 0 shows neither prize nor economy status, even if the server reports them.
 */
function TableTile({ ludo, table }: LobbyProps & { readonly table: LudoTable }) {
  const { gameId, mode, status, players, maxPlayers, spectators, stake, pot, economyStatus } =
    table;
  const isPlayer = table.myRole === 'player';
  const isFull = !canPlay(table);
  const hasStake = stake > 0;
  // May be empty, in which case the line with the names is left out.
  const names = usePlayerNames(table);
  // Both buttons end here: false visits the table to watch, true to take a seat.
  const visit = (takesSeat: boolean) => void ludo.games.visit(table, takesSeat);
  // The user's own seat is checked first, so a player reads "resume" even at a table that has no
  // room for others. "Full" comes next, and "enter" is what remains.
  const label = isPlayer ? 'games_resume' : isFull ? 'ludo_full' : 'games_enter';
  return (
    <article className={styles.table}>
      <h3>
        {tr(entryOf(MODE_TITLES, mode) ?? 'ludo_classic_table')} • <bdi>{gameId}</bdi>
      </h3>
      <p>{tr('ludo_table_state', { status: statusText(status), role: roleText(table) })}</p>
      <ul>
        <Detail icon={people} text={tr('ludo_players_of', { players, seats: maxPlayers })} />
        {names && <Detail icon={person} text={names} />}
        <Detail icon={eye} text={tr('games_spectator_count', { count: spectators })} />
        {hasStake && <Detail icon={coin} text={tr('ludo_stake', { stake })} />}
        {hasStake && <Detail icon={trophy} text={tr('ludo_prize', { pot })} />}
        {hasStake && <Detail icon={wallet} text={statusText(economyStatus)} />}
        {isFull && <Detail icon={lock} text={tr('ludo_full')} />}
      </ul>
      <div className={styles.buttons}>
        <button onClick={() => visit(false)} type="button">
          {tr('games_watch')}
        </button>
        <button className={styles.main} disabled={isFull} onClick={() => visit(true)} type="button">
          {tr(label)}
        </button>
      </div>
    </article>
  );
}

/**
 * Has to stand inside a list, since it renders a list item.
 */
const Detail = ({ icon, text }: { readonly icon: string; readonly text: string }) => (
  <li>
    <Icon size={16} src={icon} />
    {text}
  </li>
);
