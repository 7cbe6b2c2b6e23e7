import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { failureWords, type Outcome } from '../../remote/outcome';
import { roomConnection } from '../../session/connection/room_connection';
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
} from '../../session/games/games';
import { memory } from '../../session/memory';
import { Scope } from '../../session/scope';
import type { Data } from '../../text/lenient';
import { underWay } from '../../ui/under_way';
import { joined } from './joined';
import {
  type GameKind,
  type GameTable,
  LISTED_CHANGES,
  readGameRecord,
  readKind,
  readTable,
  type ServerGame,
} from './server_games';

interface Words {
  readonly createFailed: TranslationKey;
  readonly joinFailed: TranslationKey;
  readonly watchFailed: TranslationKey;
  readonly left: TranslationKey;
  readonly ended: TranslationKey;
  /** Where these are missing, the board says enough. */
  readonly joined?: TranslationKey;
  readonly joinedAgain?: TranslationKey;
  readonly joinedAfterLoss?: TranslationKey;
  readonly watching?: TranslationKey;
  readonly watchingAgain?: TranslationKey;
}

const LUDO_WORDS: Words = {
  createFailed: 'ludo_create_failed',
  joinFailed: 'ludo_enter_failed',
  watchFailed: 'ludo_watch_failed',
  left: 'ludo_left',
  ended: 'ludo_ended',
  joined: 'ludo_entered',
  joinedAgain: 'ludo_resumed',
  joinedAfterLoss: 'ludo_resumed_after_loss',
  watching: 'ludo_now_watching',
  watchingAgain: 'ludo_resumed_watching',
};

const GAME_WORDS: Words = {
  createFailed: 'games_create_failed',
  joinFailed: 'games_enter_failed',
  watchFailed: 'games_watch_failed',
  left: 'games_left',
  ended: 'games_ended',
};

const wordsFor = (kind: string) => (kind === 'ludo' ? LUDO_WORDS : GAME_WORDS);

const said = (news: TranslationKey | undefined) => (news ? tr(news) : '');

/** A table in the list, or one that somebody has told of. */
type KnownTable = Pick<GameTable, 'gameId' | 'kind'>;

/** The games that the room's server runs: which there are, and the one that the user is at. */
export class RoomGames {
  kinds: readonly GameKind[] = [];
  tables: readonly GameTable[] = [];
  /** The server has said which kinds it offers. */
  areKindsTold = false;
  /** The server has said which tables there are, at the last question too. */
  isListed = false;
  game: ServerGame | null = null;
  isLoading = false;
  message = '';
  private pages = 0;
  private scope = new Scope();
  /** Until the user has left one: a table that they are at opens by itself. */
  private comesBack = true;
  /** The table that the user has left while the server didn't hear of it. */
  private left: KnownTable | null = null;

  constructor() {
    makeAutoObservable<RoomGames, 'pages' | 'scope' | 'comesBack' | 'left'>(this, {
      kinds: observableRef,
      tables: observableRef,
      game: observableRef,
      refreshTables: false,
      pages: false,
      scope: false,
      comesBack: false,
      left: false,
    });
  }

  /** The user is on the way to a table or from it. */
  get isBusy(): boolean {
    return underWay.has(this);
  }

  /** The last move is not answered yet. */
  get isPlaying(): boolean {
    return underWay.has(this.game?.gameId);
  }

  /** Follows the games while one of their pages is open, each until it calls the returned function. */
  open(): () => void {
    this.pages += 1;
    if (this.pages === 1) this.begin();
    return () => {
      this.pages -= 1;
      this.tell('');
      if (!this.pages) this.scope.end();
    };
  }

  async refresh(): Promise<void> {
    this.isLoading = true;
    const [kinds] = await Promise.all([listGameKinds(), this.refreshTables()]);
    runInAction(() => {
      if (kinds) {
        this.kinds = kinds.map(readKind);
        this.areKindsTold = true;
      }
      this.isLoading = false;
    });
  }

  readonly refreshTables = joined(async () => {
    const tables = await listGames();
    if (this.scope.ended) return;
    runInAction(() => {
      this.isListed = tables !== null;
      if (tables) this.tables = tables.map(readTable);
    });
    if (!this.isListed) this.tell(tr('connection_trouble'));
    else if (!this.isBusy) this.settlePlaces();
  });

  /** Gives the user a seat, or the own one back. */
  join(
    { gameId, kind }: KnownTable,
    news: 'joined' | 'joinedAgain' | 'joinedAfterLoss' = 'joined',
  ): Promise<Outcome> {
    const words = wordsFor(kind);
    return this.enter(joinGame(gameId), words.joinFailed, said(words[news]));
  }

  watch(
    { gameId, kind }: KnownTable,
    news: 'watching' | 'watchingAgain' = 'watching',
  ): Promise<Outcome> {
    const words = wordsFor(kind);
    return this.enter(watchGame(gameId), words.watchFailed, said(words[news]));
  }

  /**
   * Takes the user's place at a table again, which a look at the game alone need not do. Servers
   * keep a player's place over a lost connection, and forget who only watched.
   */
  async resume(table: GameTable): Promise<void> {
    const { gameId, myRole, isKept } = table;
    const outcome =
      myRole === 'player'
        ? await this.join(table, isKept ? 'joinedAfterLoss' : 'joinedAgain')
        : await this.watch(table, 'watchingAgain');
    if (outcome.status === 'refused' && this.game?.gameId === gameId) this.forget();
  }

  /** From the list. Who has a seat comes back to it, also to have a look. */
  async visit(table: GameTable, takesSeat: boolean): Promise<void> {
    if (table.myRole === 'player') await this.resume(table);
    else await (takesSeat ? this.join(table) : this.watch(table));
  }

  /** `success` says what there is now, for which each game has its own words. */
  create(kind: string, config: Data, success: string): Promise<Outcome> {
    return this.enter(createGame(kind, config), wordsFor(kind).createFailed, success);
  }

  async leave(): Promise<void> {
    const { game } = this;
    if (!game) return;
    await this.whileBusy(this.giveBack(game));
    this.close(wordsFor(game.kind).left);
    await this.refreshTables();
  }

  /**
   * One move at a time: a second tap would only be refused. `refusal` is said of any that the server
   * refuses; without it the reason is.
   */
  async play(move: Move, refusal?: string): Promise<void> {
    const gameId = this.game?.gameId;
    if (!gameId || this.isPlaying) return;
    await underWay.run(gameId, async () => {
      const outcome = await playMove(gameId, move);
      const isRefused = outcome.status === 'refused';
      if (outcome.status === 'done') this.tell('');
      else this.tell(isRefused ? (refusal ?? outcome.reason) : failureWords(outcome));
    });
    await this.load(gameId);
  }

  /** Looks at the open game anew. */
  async load(gameId: string): Promise<void> {
    const outcome = await readGame(gameId);
    // Meanwhile the user may have gone elsewhere.
    if (outcome.status === 'done' && this.game?.gameId === gameId) this.show(outcome.reply);
  }

  tell(message: string): void {
    this.message = message;
  }

  private begin(): void {
    this.scope = new Scope();
    this.comesBack = true;
    this.scope.own(gameEvents.listen((event) => this.follow(event)));
    this.scope.own(
      reaction(
        () => roomConnection.stage === 'ready',
        (isBack) => (isBack ? void this.catchUp() : this.tellOfLoss()),
      ),
    );
    void this.catchUp();
  }

  /** Nobody has told of the games for a while. */
  private async catchUp(): Promise<void> {
    this.tell('');
    const { game } = this;
    await this.refresh();
    if (!this.isListed || !game || this.game?.gameId !== game.gameId) return;
    const table = this.tables.find(({ gameId }) => gameId === game.gameId);
    if (table) await this.resume(table);
    else this.close(wordsFor(game.kind).ended);
  }

  /** The user is where they want to be, and nowhere else. */
  private settlePlaces(): void {
    const own = this.tables.filter(({ myRole }) => myRole !== '');
    const isLeft = ({ gameId }: GameTable) => gameId === this.left?.gameId;
    if (own.some(isLeft)) void this.giveBack(this.left!);
    const table = own.find((one) => !isLeft(one));
    if (table && !this.game && this.comesBack) void this.resume(table);
  }

  /** The others would wait for somebody who isn't there. */
  private async giveBack(table: KnownTable): Promise<void> {
    const { gameId, kind } = table;
    const isTold = await leaveGame(gameId, kind === 'ludo' ? 'left_ludo' : 'left');
    this.left = isTold ? null : table;
  }

  private tellOfLoss(): void {
    this.tell(tr('message_not_connected'));
  }

  private async enter(
    request: Promise<Outcome>,
    failure: TranslationKey,
    success: string,
  ): Promise<Outcome> {
    const outcome = await this.whileBusy(request);
    if (outcome.status === 'done') {
      this.show(outcome.reply);
      if (this.game?.gameId === this.left?.gameId) this.left = null;
      this.tell(success);
    } else this.tell(`${withColon(tr(failure))} ${failureWords(outcome)}`);
    // The stake may be paid: whoever has got a seat all the same comes to it.
    if (outcome.status === 'unanswered') this.comesBack = true;
    await this.refreshTables();
    return outcome;
  }

  private show(record: Data): void {
    this.game = readGameRecord(record) ?? this.game;
  }

  private close(message: TranslationKey): void {
    this.forget();
    this.tell(tr(message));
  }

  private forget(): void {
    this.game = null;
    this.comesBack = false;
  }

  private follow({ type, gameId, kind, game }: GameEvent): void {
    const isOpen = gameId !== '' && gameId === this.game?.gameId;
    if (type === 'ended' && isOpen) this.close(wordsFor(kind || this.game!.kind).ended);
    else if (game && (isOpen || this.mayAppear(type, kind))) this.show(game);
    else if (!game && isOpen) void this.load(gameId);
    if (LISTED_CHANGES.has(type)) void this.refreshTables();
  }

  /**
   * A game of others that the server shows to everybody is there to be watched, unless the user has
   * just left one. Ludo has a page of its own, with a list to choose from.
   */
  private mayAppear(type: string, kind: string): boolean {
    // An answer may be late: it opens no table that the user has left meanwhile.
    return !this.game && this.comesBack && type !== 'state' && kind !== 'ludo';
  }

  private async whileBusy<Result>(request: Promise<Result>): Promise<Result> {
    await underWay.run(this, () => request);
    return request;
  }
}

/** The room's games, for as long as the stay there. */
const gamesOf = memory<RoomState, RoomGames>(() => new RoomGames());
export const roomGames = (): RoomGames => gamesOf(model.room);
