import { action, makeAutoObservable, observableRef, reaction, runInAction, when } from 'mobx';
import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { jsonOf } from '../../platform/bigint_json';
import type { Timer } from '../../platform/clock';
import { failureText, type Outcome } from '../../remote/outcome';
import { isTransient } from '../../remote/refusal';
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
import { perOwner } from '../../session/per_owner';
import { currentSession, type RoomSession, reachableSession } from '../../session/room_session';
import { Scope } from '../../session/scope';
import { isJsonObject, type JsonObject } from '../../text/lenient_json';
import { navigation } from '../../ui/navigation';
import { pendingTasks } from '../../ui/pending_tasks';
import { coalesceRuns } from './coalesce_runs';
import { rulesOf } from './kind_rules';
import {
  type GameKind,
  type GameTable,
  readGameRecord,
  readKinds,
  readTables,
  type ServerGame,
} from './server_games';

const said = (news: TranslationKey | undefined) => (news ? tr(news) : '');

/** A table in the list, or one that somebody has told of. */
type KnownTable = Pick<GameTable, 'gameId' | 'kind'>;

/** A table where the user has a place, or had one. */
type OwnPlace = Pick<GameTable, 'gameId' | 'kind' | 'status' | 'myRole' | 'isKept'>;

/** What the pages say above the games, until the user hides it or it is true no longer. */
interface Notice {
  readonly words: string;
  readonly isTrue: () => boolean;
  /** Something has happened: that is news for a moment only, where a trouble is told while it lasts. */
  readonly isNews: boolean;
}

/** What the user has done in a game, which then stood like that. */
export interface OwnMove {
  readonly move: Move;
  readonly game: ServerGame;
}

/** How a game stands that is not over. */
const GOES_ON: ReadonlySet<string> = new Set(['lobby', 'active']);

const hasEnded = ({ status }: Pick<GameTable, 'status'>) => status === 'ended';

const always = () => true;
const NO_NOTICE: Notice = { words: '', isTrue: always, isNews: false };

const isAtLudo = () => navigation.currentRoute === '/ServerLudoScr';
/** The page for one kind of game shows no other, whose end would be taken there for that of its own. */
const isInSight = (kind: string) => kind === 'ludo' || !isAtLudo();

/** Long enough for a server that refuses what comes too fast, as after a lost connection. */
const PAUSE_MS = 5000;
const LIST_PAUSE_MS = 1000;

/** The games that the room's server runs: which there are, and the one that the user is at. */
export class RoomGames {
  kinds: readonly GameKind[] = [];
  tables: readonly GameTable[] = [];
  /** The server has said which kinds it offers. */
  areKindsLoaded = false;
  /** The server has said which tables there are, at the last question too. */
  isListed = false;
  game: ServerGame | null = null;
  /** The last one that the server has taken. */
  lastMove: OwnMove | null = null;
  /** The id of a game whose table is gone. It stays on the screen until the user leaves it. */
  private endedGameId = '';
  isLoading = false;
  notice = NO_NOTICE;
  private pages = 0;
  private scope = new Scope();
  /** The user has left one, and wants to see no game of others for now. */
  private hasSeenEnough = false;
  /**
   * By table, the connection over which the server knows of the user's place, or was asked for it. It is
   * asked once: what it refuses then is for the user to try again.
   */
  private readonly joinedConnections = new Map<string, RoomSession | null>();
  private nextList: Timer | null = null;

  constructor(private readonly room: RoomState) {
    makeAutoObservable<
      RoomGames,
      'isJoinedTo' | 'pages' | 'scope' | 'hasSeenEnough' | 'joinedConnections' | 'nextList' | 'room'
    >(this, {
      kinds: observableRef,
      tables: observableRef,
      game: observableRef,
      lastMove: observableRef,
      refreshTables: false,
      isJoinedTo: false,
      notice: observableRef,
      pages: false,
      scope: false,
      hasSeenEnough: false,
      joinedConnections: false,
      nextList: false,
      room: false,
    });
  }

  get message(): string {
    return this.notice.isTrue() ? this.notice.words : '';
  }

  /** Those where a game goes on or is to begin. The open game itself knows it first. */
  get openTables(): readonly GameTable[] {
    const { game, isOver } = this;
    return this.tables.filter((table) =>
      table.gameId === game?.gameId ? !isOver && game.status !== 'ended' : !hasEnded(table),
    );
  }

  /** The user is on the way to a table or from it. */
  get isBusy(): boolean {
    return pendingTasks.has(this);
  }

  /** The last move is not answered yet. */
  get isPlaying(): boolean {
    return pendingTasks.has(this.game?.gameId);
  }

  /** The open game has ended: who has won can be seen, and nobody moves any more. */
  get isOver(): boolean {
    return this.game?.gameId === this.endedGameId;
  }

  /** How the open game stands, whoever comes, goes or watches. */
  private get position(): string {
    const { spectators, offline, last, ...state } = this.game?.state ?? {};
    return jsonOf([this.game?.gameId, state]);
  }

  private isJoinedTo(gameId: string): boolean {
    const connection = this.joinedConnections.get(gameId) ?? null;
    return connection !== null && connection === currentSession();
  }

  /** Follows the games while one of their pages is open, each until it calls the returned function. */
  open(): () => void {
    this.pages += 1;
    if (this.pages === 1) this.begin();
    return () => {
      this.pages -= 1;
      this.showMessage('');
      if (this.pages) return;
      this.joinedConnections.clear();
      this.scope.end();
    };
  }

  async refresh(): Promise<void> {
    this.isLoading = true;
    const [outcome] = await Promise.all([listGameKinds(), this.refreshTables()]);
    runInAction(() => {
      this.isLoading = false;
      if (outcome.status === 'done') {
        this.kinds = readKinds(outcome.reply);
        this.areKindsLoaded = true;
      } else if (outcome.status === 'refused' && !this.areKindsLoaded) {
        this.showProblem(outcome.reason, () => !this.areKindsLoaded);
      }
    });
  }

  readonly refreshTables = coalesceRuns(async () => {
    const outcome = await listGames();
    if (this.scope.ended) return;
    runInAction(() => {
      this.isListed = outcome.status === 'done';
      if (outcome.status === 'done') this.tables = readTables(outcome.reply);
    });
    if (this.isListed) this.syncTables();
    else {
      const words = outcome.status === 'refused' ? outcome.reason : tr('connection_trouble');
      this.showProblem(words, () => !this.isListed);
    }
  });

  /** Whatever happens at a table may change how it is listed, and a game brings many moves in a row. */
  private refreshTablesSoon(): void {
    this.nextList ??= this.scope.after(LIST_PAUSE_MS, () => {
      this.nextList = null;
      void this.refreshTables();
    });
  }

  join({ gameId, kind }: KnownTable): Promise<void> {
    const { messages } = rulesOf(kind);
    return this.enter(this.go(joinGame, gameId), messages.joinFailed, said(messages.joined));
  }

  watch({ gameId, kind }: KnownTable): Promise<void> {
    const { messages } = rulesOf(kind);
    return this.enter(this.go(watchGame, gameId), messages.watchFailed, said(messages.watching));
  }

  /**
   * Leads the user back to their place. Servers keep that of a player over a lost connection, and forget who only
   * watched.
   */
  async resume(place: OwnPlace): Promise<void> {
    const { gameId, kind, myRole, isKept } = place;
    this.joinedConnections.set(gameId, currentSession());
    const { messages, isEnteredAgain } = rulesOf(kind);
    const hasLeft = this.hasLeft(gameId);
    const isPlayer = myRole === 'player';
    const enter = isPlayer ? joinGame : watchGame;
    const isThere = hasEnded(place) || (myRole !== '' && !hasLeft && !isEnteredAgain);
    const joinedAgain = isKept && !hasLeft ? messages.joinedAfterLoss : messages.joinedAgain;
    const outcome = await this.takePlace(
      this.go(isThere ? (id) => lookOrEnter(id, enter) : enter, gameId),
      isPlayer ? messages.joinFailed : messages.watchFailed,
      said(isPlayer ? joinedAgain : messages.watchingAgain),
    );
    if (outcome.status === 'refused' && this.game?.gameId === gameId) this.game = null;
    await this.refreshTables();
  }

  /** From the list. Who has a seat comes back to it, also to have a look. */
  async visit(table: GameTable, takesSeat: boolean): Promise<void> {
    this.showMessage('');
    const isBack = table.myRole === 'player' || (table.myRole !== '' && !takesSeat);
    if (isBack) await this.resume(table);
    else await (takesSeat ? this.join(table) : this.watch(table));
  }

  /** `success` says what there is now, for which each game has its own words. */
  create(kind: string, config: JsonObject, success: string): Promise<void> {
    return this.enter(createGame(kind, config), rulesOf(kind).messages.createFailed, success);
  }

  async leave(): Promise<void> {
    const { game } = this;
    if (!game) return;
    // Others of theirs may come into sight, also those that have been open before.
    this.joinedConnections.clear();
    const told = this.leaveTable(game);
    if (!this.isOver) await this.whileBusy(told);
    this.setGame(null);
    this.hasSeenEnough = true;
    this.showMessage(tr(rulesOf(game.kind).messages.left));
    await this.refreshTables();
  }

  /**
   * One move at a time: a second tap would only be refused. A table that has moved on has taken it,
   * whatever becomes of the answer. `refusal` is said of any that the server refuses; without it the
   * reason is.
   */
  async play(move: Move, refusal?: string): Promise<void> {
    const { game, position } = this;
    if (!game || this.isPlaying) return;
    const { gameId } = game;
    const answer = playMove(gameId, move);
    const movedOn = when(() => this.position !== position);
    await pendingTasks.run(gameId, () => Promise.race([answer, movedOn]));
    movedOn.cancel();
    const outcome = await answer;
    const hasMovedOn = outcome.status === 'unanswered' && this.position !== position;
    if (hasMovedOn || outcome.status === 'done') this.noteMove({ move, game });
    if (hasMovedOn) return;
    if (outcome.status === 'notConnected') return this.showConnectionLost();
    let trouble = '';
    if (outcome.status === 'refused') trouble = refusal ?? outcome.reason;
    else if (outcome.status !== 'done') trouble = failureText(outcome);
    this.showUntilGameChanges(trouble);
    await this.load(gameId, trouble);
  }

  /** Looks at the open game anew. What was `told` of the last move is about the game as it is found. */
  async load(gameId: string, told = ''): Promise<void> {
    const outcome = await readGame(gameId);
    // Meanwhile the user may have gone elsewhere.
    if (outcome.status !== 'done' || this.game?.gameId !== gameId) return;
    const isTold = told !== '' && this.message === told;
    this.show(outcome.reply);
    if (isTold) this.showUntilGameChanges(told);
  }

  /** `isTrue` is for what may become false by itself. */
  showMessage(words: string, isTrue = always): void {
    this.notice = { words, isTrue, isNews: words !== '' };
  }

  private showProblem(words: string, lasts: () => boolean): void {
    this.notice = { words, isTrue: lasts, isNews: false };
  }

  private begin(): void {
    this.scope = new Scope();
    this.nextList = null;
    this.hasSeenEnough = false;
    this.scope.addCleanup(gameEvents.listen((event) => this.apply(event)));
    this.scope.addCleanup(
      reaction(
        () => model.room.joinState.kind === 'inside',
        (isBack) => (isBack ? void this.catchUp() : this.showConnectionLost()),
      ),
    );
    // Who was invited may be at the table before its page is there, and nobody has told of it since.
    if (this.game && this.isJoinedTo(this.game.gameId)) void this.load(this.game.gameId);
    void this.catchUp();
  }

  /** Nobody has told of the games for a while. */
  private async catchUp(): Promise<void> {
    await this.refresh();
    if (this.isListed && this.areKindsLoaded) return;
    this.scope.after(PAUSE_MS, () => reachableSession() && void this.refresh());
  }

  /** The user is where they want to be, and nowhere else. */
  private syncTables(): void {
    if (this.isBusy || this.isOver) return;
    const { game } = this;
    const own = this.openTables.filter(
      ({ gameId, myRole }) => myRole !== '' && !this.isJoinedTo(gameId),
    );
    for (const table of own) {
      if (this.room.leftGames[table.gameId] === false) void this.leaveTable(table);
    }
    if (game && this.isJoinedTo(game.gameId)) return;
    const table = game
      ? this.tables.find(({ gameId }) => gameId === game.gameId)
      : own.find((one) => this.mayOpen(one));
    if (table) void this.resume(table);
    else if (game) {
      this.setGame(null);
      this.showGameEnded(game);
      this.syncTables();
    } else void this.reopenFinished();
  }

  /** By itself. Whoever has left a table of Ludo chooses the next one there. */
  private mayOpen({ gameId, kind }: GameTable): boolean {
    const isChosen = isAtLudo() && this.hasSeenEnough;
    return isInSight(kind) && !this.hasLeft(gameId) && !isChosen;
  }

  /** Shows the result of the game that was open before a reload. A running one resumes as a place of the user. */
  private async reopenFinished(): Promise<void> {
    const { room } = this;
    const table = this.tables.find(({ gameId }) => gameId !== '' && gameId === room.openGameId);
    if (!table || !hasEnded(table) || !this.mayOpen(table)) return;
    const outcome = await readGame(table.gameId);
    // In the meantime the user may have left the page, or opened another game.
    if (room.openGameId !== table.gameId || this.isBusy || !this.mayOpen(table)) return;
    if (outcome.status === 'done' && tellsEnd(outcome.reply)) this.showOwn(outcome.reply);
    else if (outcome.status === 'done') room.openGameId = '';
    else if (outcome.status === 'refused' && !isTransient(outcome.code)) room.openGameId = '';
  }

  /** Whatever the user has left before, they now want to be there, also when the answer is lost. */
  private go(request: typeof joinGame, gameId: string): Promise<Outcome> {
    this.remember(gameId, undefined);
    return request(gameId);
  }

  /** The others would wait for somebody who isn't there. */
  private async leaveTable({ gameId, kind }: KnownTable): Promise<void> {
    this.joinedConnections.set(gameId, currentSession());
    this.remember(gameId, false);
    const isTold = await leaveGame(gameId, rulesOf(kind).leaving);
    // Else the user is on the way back.
    if (this.room.leftGames[gameId] === false) this.remember(gameId, isTold);
  }

  private noteMove(move: OwnMove): void {
    this.lastMove = move;
  }

  private remember(gameId: string, isLeaveTold: boolean | undefined): void {
    this.room.leftGames = { ...this.room.leftGames, [gameId]: isLeaveTold };
  }

  private hasLeft(gameId: string): boolean {
    return this.room.leftGames[gameId] !== undefined;
  }

  private showConnectionLost(): void {
    this.showProblem(tr('message_not_connected'), () => model.room.joinState.kind !== 'inside');
  }

  /** To a table where the user has not been yet. */
  private async enter(
    request: Promise<Outcome>,
    failure: TranslationKey,
    success: string,
  ): Promise<void> {
    this.showMessage('');
    const outcome = await this.takePlace(request, failure, success);
    // The stake may be paid: whoever has got a seat all the same comes to it.
    if (outcome.status === 'unanswered' && !this.game) {
      this.joinedConnections.clear();
      this.hasSeenEnough = false;
    }
    await this.refreshTables();
  }

  private async takePlace(
    request: Promise<Outcome>,
    failure: TranslationKey,
    success: string,
  ): Promise<Outcome> {
    const outcome = await this.whileBusy(request);
    if (outcome.status === 'done') {
      this.showOwn(outcome.reply);
      // What is told of the user's last step is read before the news of a game that resumes by itself.
      if (!this.message) this.showMessage(success);
    } else if (outcome.status === 'unanswered') this.showMessage(failureText(outcome));
    else this.showMessage(`${withColon(tr(failure))} ${failureText(outcome)}`);
    return outcome;
  }

  /** Over this connection the server knows that the user is there. */
  private showOwn(record: JsonObject): void {
    this.show(record);
    if (this.game) this.joinedConnections.set(this.game.gameId, currentSession());
  }

  private show(record: JsonObject): void {
    const { position } = this;
    this.setGame(readGameRecord(record) ?? this.game);
    // Who stays at a table may play there again.
    if (GOES_ON.has(this.game?.status ?? '') && this.position !== position) this.endedGameId = '';
  }

  private setGame(game: ServerGame | null): void {
    this.game = game;
    this.room.openGameId = game?.gameId ?? '';
  }

  /** Says it for as long as the game stands as it does now. */
  private showUntilGameChanges(words: string): void {
    // Each record also has marks of its own, such as a number or a time.
    const stand = () => jsonOf([this.game?.players, this.game?.data.state]);
    const told = stand();
    this.showMessage(words, () => stand() === told);
  }

  private showGameEnded({ kind }: ServerGame, isTrue = always): void {
    this.showMessage(tr(rulesOf(kind).messages.ended), () => isInSight(kind) && isTrue());
  }

  private apply({ type, gameId, kind, game }: GameEvent): void {
    const isOpen = gameId !== '' && gameId === this.game?.gameId;
    if (game && isOpen) this.show(game);
    else if (game && this.mayAppear(type, kind)) this.showOwn(game);
    if (isOpen && type === 'ended') void this.handleGameEnded(gameId);
    else if (isOpen && !game) void this.load(gameId);
    this.refreshTablesSoon();
  }

  /** Some servers tell the last record of a game as if it went on. */
  private async handleGameEnded(gameId: string): Promise<void> {
    const markOver = action(() => {
      this.endedGameId = gameId;
    });
    markOver();
    this.showGameEnded(this.game!, () => this.isOver);
    await this.load(gameId);
    markOver();
  }

  /**
   * A game of others that the server shows to everybody is there to be watched, unless the user has
   * just left one. A game with a page of its own has a list there to choose from.
   */
  private mayAppear(type: string, kind: string): boolean {
    // An answer may be late: it opens no table that the user has left meanwhile.
    return (
      !this.game && !this.hasSeenEnough && type !== 'state' && rulesOf(kind).page === '/GameHubScr'
    );
  }

  private async whileBusy<Result>(request: Promise<Result>): Promise<Result> {
    await pendingTasks.run(this, () => request);
    return request;
  }
}

/** Some servers tell how a game stands only to who enters. */
async function lookOrEnter(gameId: string, enter: typeof joinGame): Promise<Outcome> {
  const look = await readGame(gameId);
  return look.status === 'done' && !isJsonObject(look.reply.state) ? enter(gameId) : look;
}

/** Some servers keep no board, or one on which the game seems to go on. */
function tellsEnd(record: JsonObject): boolean {
  const game = readGameRecord(record);
  return game?.status === 'ended' && Object.keys(game.state).length > 0;
}

/** The room's games, for as long as the stay there. */
const gamesOf = perOwner<RoomState, RoomGames>((room) => new RoomGames(room));
export const roomGames = (): RoomGames => gamesOf(model.room);
