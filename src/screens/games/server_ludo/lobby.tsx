import wallet from '@material-symbols/svg-400/rounded/account_balance_wallet.svg';
import add from '@material-symbols/svg-400/rounded/add.svg';
import dice from '@material-symbols/svg-400/rounded/casino.svg';
import people from '@material-symbols/svg-400/rounded/group.svg';
import lock from '@material-symbols/svg-400/rounded/lock.svg';
import coin from '@material-symbols/svg-400/rounded/paid.svg';
import controller from '@material-symbols/svg-400/rounded/sports_esports.svg';
import trophy from '@material-symbols/svg-400/rounded/trophy.svg';
import eye from '@material-symbols/svg-400/rounded/visibility.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import styles from './lobby.module.css';
import { isTeamGame, type LudoTable } from './ludo_state';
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
    {!ludo.tables.length && !ludo.isLoading && (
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

const TITLES: Readonly<Record<string, string>> = {
  team2v2: 'Team Up 2v2',
  coins: 'Ludo Coins',
};

function roleWords({ role, isKept }: LudoTable): string {
  if (role === 'player') return tr(isKept ? 'ludo_role_kept' : 'ludo_role_player');
  return tr(role === 'spectator' ? 'ludo_role_spectator' : 'ludo_role_none');
}

function TableTile({ ludo, table }: LobbyProps & { readonly table: LudoTable }) {
  const { gameId, mode, status, players, seats, spectators, stake, pot, economyStatus } = table;
  const isPlayer = table.role === 'player';
  const isFull = players >= seats && !isPlayer;
  const hasStake = stake > 0;
  const enter = () => void (isPlayer ? ludo.resume(table) : ludo.join(gameId));
  const label = isPlayer ? 'games_resume' : isFull ? 'ludo_full' : 'games_enter';
  return (
    <article className={styles.table}>
      <h3>
        {TITLES[mode] ?? 'Ludo Classic'} • <bdi>{gameId}</bdi>
      </h3>
      <p>{tr('ludo_table_state', { status, role: roleWords(table) })}</p>
      <ul>
        <Fact icon={people} text={tr('ludo_players_of', { players, seats })} />
        <Fact icon={eye} text={tr('games_spectator_count', { count: spectators })} />
        {hasStake && <Fact icon={coin} text={tr('ludo_stake', { stake })} />}
        {hasStake && <Fact icon={trophy} text={tr('ludo_prize', { pot })} />}
        {hasStake && <Fact icon={wallet} text={economyStatus} />}
        {isFull && <Fact icon={lock} text={tr('ludo_full')} />}
      </ul>
      <div className={styles.buttons}>
        <button onClick={() => void ludo.watch(gameId)} type="button">
          {tr('games_watch')}
        </button>
        <button className={styles.main} disabled={isFull} onClick={enter} type="button">
          {tr(label)}
        </button>
      </div>
    </article>
  );
}

const Fact = ({ icon, text }: { readonly icon: string; readonly text: string }) => (
  <li>
    <Icon size={16} src={icon} />
    {text}
  </li>
);

interface ChoiceProps {
  readonly label: string;
  readonly isOn: boolean;
  readonly onChoose: () => void;
}

const Choice = ({ label, isOn, onChoose }: ChoiceProps) => (
  <button aria-pressed={isOn} onClick={onChoose} type="button">
    {label}
  </button>
);

/** What kind of table to create. */
export const CreateStrip = observer(({ ludo }: LobbyProps) => {
  const { newTable } = ludo;
  const { seats, bots, stake, mode } = newTable;
  const title = isTeamGame(newTable)
    ? tr('ludo_create_team')
    : tr('ludo_create_classic', { seats });
  const withBots = bots ? tr('ludo_with_bots', { bots }) : '';
  const withStake = stake ? tr('ludo_with_stake', { stake }) : '';
  const bot = (label: string, count: number, isOn: boolean) => (
    <Choice isOn={isOn} label={label} onChoose={() => newTable.chooseBots(count)} />
  );
  return (
    <div className={styles.create}>
      <div className={styles.options}>
        <div className={styles.choices}>
          {[2, 3, 4].map((count) => (
            <Choice
              isOn={seats === count}
              key={count}
              label={tr('ludo_seats', { count })}
              onChoose={() => newTable.chooseSeats(count)}
            />
          ))}
        </div>
        <div className={styles.choices}>
          {bot(tr('ludo_no_bots'), 0, bots === 0)}
          {bot(tr('ludo_one_bot'), 1, bots === 1)}
          {bot(tr('ludo_bots'), seats - 1, bots > 1)}
        </div>
        <div className={styles.choices}>
          {(['classic', 'team2v2', 'coins'] as const).map((each, index) => (
            <Choice
              isOn={mode === each}
              key={each}
              label={['Classic', 'Team 2v2', 'Coins'][index]!}
              onChoose={() => newTable.chooseMode(each)}
            />
          ))}
        </div>
        <div className={styles.choices}>
          {[0, 10, 50, 100].map((coins, index) => (
            <Choice
              isOn={stake === coins}
              key={coins}
              label={[tr('ludo_no_stake'), tr('ludo_ten_coins'), '50', '100'][index]!}
              onChoose={() => newTable.chooseStake(coins)}
            />
          ))}
        </div>
      </div>
      <button
        className={styles.main}
        disabled={ludo.isBusy}
        onClick={() => void ludo.create()}
        type="button"
      >
        <Icon size={20} src={add} />
        <span>{title + withBots + withStake}</span>
      </button>
    </div>
  );
});
