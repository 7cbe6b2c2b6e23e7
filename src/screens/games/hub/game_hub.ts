import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { roomConnection } from '../../../session/connection/room_connection';
import {
  createGame,
  type GameEvent,
  gameEvents,
  joinGame,
  leaveGame,
  listGameKinds,
  listGames,
  type Move,
  playMove,
  readGame,
  watchGame,
} from '../../../session/games/games';
import { failureWords, type Outcome } from '../../../session/requests';
import { Scope } from '../../../session/scope';
import type { Data } from '../../../text/lenient';
import { joined } from '../joined';
import {
  type GameKind,
  type GameTable,
  LISTED_CHANGES,
  readGameRecord,
  readKind,
  readTable,
  type ServerGame,
  titleOf,
} from '../server_games';

const CONFIGS: Readonly<Record<string, Data>> = {
  rng: { min: 1, max: 100 },
  wheel: { turnBased: true },
};

/** Servers put more into their codes than these parts, of which the first counts. */
const REFUSALS: readonly (readonly [string, TranslationKey])[] = [
  ['NOT_YOUR_TURN', 'games_not_your_turn'],
  ['NEED_2_PLAYERS', 'games_waiting_for_other'],
  ['NOT_ACTIVE', 'games_waiting_for_other'],
  ['COOLDOWN', 'games_wait_a_little'],
  ['RATE_LIMIT', 'games_wait_a_little'],
  ['SPECTATOR', 'games_only_watching'],
  ['NOT_ALLOWED', 'games_owner_only'],
  ['ALREADY_CHOSEN', 'games_already_chosen'],
];

function refusalNotice(code: string, reason: string): string {
  const known = REFUSALS.find(([part]) => code.toUpperCase().includes(part));
  return known ? tr(known[1]) : reason || tr('games_move_failed');
}

/** The games that the room's server runs: which there are, and the one that the user is at. */
export class GameHub {
  kinds: readonly GameKind[] = [];
  tables: readonly GameTable[] = [];
  /** The server has said what there is. */
  isListed = false;
  active: ServerGame | null = null;
  /** What the user asked for is not answered yet. */
  isBusy = false;
  isLoading = false;
  message = '';
  private readonly scope = new Scope();

  constructor() {
    makeAutoObservable<GameHub, 'scope'>(this, {
      kinds: observableRef,
      tables: observableRef,
      active: observableRef,
      refreshQuietly: false,
      scope: false,
    });
  }

  /** Follows the room's games until the returned function is called. */
  open(): () => void {
    this.scope.own(gameEvents.listen((event) => this.follow(event)));
    this.scope.own(
      reaction(
        () => roomConnection.stage === 'ready',
        (isBack) => isBack && void this.catchUp(),
      ),
    );
    void this.refresh();
    return () => this.scope.end();
  }

  readonly refreshQuietly = joined(async () => {
    const [kinds, tables] = await Promise.all([listGameKinds(), listGames()]);
    if (this.scope.ended) return;
    if (!kinds || !tables) {
      this.tell(tr('connection_trouble'));
      return;
    }
    runInAction(() => {
      this.kinds = kinds.map(readKind);
      this.tables = tables.map(readTable);
      this.isListed = true;
    });
    const own = this.tables.find(({ myRole }) => myRole !== '');
    if (!this.active && own) await this.goBack(own);
  });

  async refresh(): Promise<void> {
    this.isLoading = true;
    await this.refreshQuietly();
    runInAction(() => {
      this.isLoading = false;
    });
  }

  /** Ludo has a screen of its own. */
  create({ kind }: GameKind): Promise<void> {
    return this.enter(createGame(kind, CONFIGS[kind] ?? {}), 'games_create_failed', () =>
      tr('games_created', { title: titleOf(kind, this.kinds) }),
    );
  }

  join({ gameId }: GameTable): Promise<void> {
    return this.enter(joinGame(gameId), 'games_enter_failed');
  }

  watch({ gameId }: GameTable): Promise<void> {
    return this.enter(watchGame(gameId), 'games_watch_failed');
  }

  async leave(): Promise<void> {
    const { active } = this;
    if (!active) return;
    await this.whileBusy(async () => {
      await leaveGame(active.gameId, 'left');
      this.close('games_left');
      await this.refreshQuietly();
    });
  }

  async play(move: Move): Promise<void> {
    const { active } = this;
    if (!active || this.isBusy) return;
    await this.whileBusy(async () => {
      const result = await playMove(active.gameId, move);
      this.tell(result.isAccepted ? '' : refusalNotice(result.code, result.reason));
      await this.load(active.gameId);
    });
  }

  /** Back from the screen of Ludo, where the user may have left the table. */
  async returnFromLudo(): Promise<void> {
    await this.refreshQuietly();
    const table = this.tables.find(({ gameId }) => gameId === this.active?.gameId);
    runInAction(() => {
      if (!table?.myRole) this.active = null;
    });
  }

  tell(message: string): void {
    this.message = message;
  }

  private async enter(
    request: Promise<Outcome>,
    failure: TranslationKey,
    success = () => '',
  ): Promise<void> {
    await this.whileBusy(async () => {
      const outcome = await request;
      if (outcome.status === 'done') {
        this.show(outcome.reply);
        this.tell(success());
      } else this.tell(`${tr(failure)}: ${failureWords(outcome)}`);
      await this.refreshQuietly();
    });
  }

  private async load(gameId: string): Promise<void> {
    const active = this.active?.gameId;
    this.showIfWanted(await readGame(gameId), active);
  }

  /** Meanwhile the user may have gone elsewhere from the game that was `active`. */
  private showIfWanted(outcome: Outcome, active: string | undefined): void {
    const isWanted = !this.scope.ended && this.active?.gameId === active;
    if (isWanted && outcome.status === 'done') this.show(outcome.reply);
  }

  /**
   * After a lost connection: the server keeps a player's place, though it may want to be asked for
   * it, and forgets who only watched.
   */
  private async catchUp(): Promise<void> {
    this.tell('');
    await this.refreshQuietly();
    const { active } = this;
    if (!active) return;
    const table = this.tables.find(({ gameId }) => gameId === active.gameId);
    if (table) await this.goBack(table);
    else this.close('games_ended');
  }

  /** Takes the user's place again, which a look at the game alone need not do. */
  private async goBack({ gameId, myRole }: GameTable): Promise<void> {
    const active = this.active?.gameId;
    const outcome = await (myRole === 'player' ? joinGame(gameId) : watchGame(gameId));
    this.showIfWanted(outcome, active);
  }

  private show(record: Data): void {
    this.active = readGameRecord(record) ?? this.active;
  }

  private close(message: TranslationKey): void {
    this.active = null;
    this.tell(tr(message));
  }

  private follow({ type, gameId, game }: GameEvent): void {
    const isActive = gameId !== '' && gameId === this.active?.gameId;
    if (type === 'ended' && isActive) this.close('games_ended');
    // An answer may be late: it opens no table that the user has left meanwhile.
    else if (game && (isActive || (!this.active && type !== 'state'))) this.show(game);
    else if (!game && isActive) void this.load(gameId);
    if (LISTED_CHANGES.has(type)) void this.refreshQuietly();
  }

  private async whileBusy(run: () => Promise<void>): Promise<void> {
    this.isBusy = true;
    await run();
    runInAction(() => {
      this.isBusy = false;
    });
  }
}
