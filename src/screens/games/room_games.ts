import { makeAutoObservable } from 'mobx';
import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { failureText, type Outcome } from '../../remote/outcome';
import { isTransient } from '../../remote/refusal';
import {
  createGame,
  fetchGame,
  type GameEvent,
  gameEvents,
  joinGame,
  watchGame,
} from '../../session/games/games';
import { perOwner } from '../../session/per_owner';
import { Scope } from '../../session/scope';
import { isJsonObject, type JsonObject } from '../../text/lenient_json';
import { navigation } from '../../ui/navigation';
import { pendingTasks } from '../../ui/pending_tasks';
import { GameLists } from './game_lists';
import { GameNotice } from './game_notice';
import { rulesOf } from './kind_rules';
import { OpenGame } from './open_game';
import { type GameTable, readGameRecord, type ServerGame } from './server_games';
import { TablePresence } from './table_presence';

const textOrNone = (key: TranslationKey | undefined) => (key ? tr(key) : '');

const hasEnded = ({ status }: Pick<GameTable, 'status'>) => status === 'ended';

const isLudoPageOpen = () => navigation.currentRoute === '/ServerLudoScr';
/** The Ludo page shows no other games: users would take the end of another game for that of their Ludo game. */
const isShownOnPage = (kind: string) => kind === 'ludo' || !isLudoPageOpen();

/** The games on the room's server: the user joins, watches, resumes and leaves their tables here. */
export class RoomGames {
  readonly notice = new GameNotice();
  readonly lists = new GameLists(this.notice, () => this.syncTables());
  readonly openGame: OpenGame;
  private readonly presence: TablePresence;
  private pages = 0;
  private scope = new Scope();
  /** Whether the user has left a game since they opened the pages: they may not want to see another one now. */
  private hasLeftGame = false;

  constructor(private readonly room: RoomState) {
    this.openGame = new OpenGame(room, this.notice);
    this.presence = new TablePresence(room);
    makeAutoObservable<RoomGames, 'presence' | 'pages' | 'scope' | 'hasLeftGame' | 'room'>(this, {
      notice: false,
      lists: false,
      openGame: false,
      presence: false,
      pages: false,
      scope: false,
      hasLeftGame: false,
      room: false,
    });
  }

  /** The tables whose game has not ended. For the open game, its own record is newer than the list. */
  get openTables(): readonly GameTable[] {
    const { game, isOver } = this.openGame;
    return this.lists.tables.filter((table) =>
      table.gameId === game?.gameId ? !isOver && !hasEnded(game) : !hasEnded(table),
    );
  }

  /** Whether a request to enter or leave a table is pending. */
  get isBusy(): boolean {
    return pendingTasks.has(this);
  }

  /** Follows the games while at least one of their pages is open. The returned function closes the page. */
  open(): () => void {
    this.pages += 1;
    if (this.pages === 1) this.begin();
    return () => {
      this.pages -= 1;
      this.notice.hide();
      if (this.pages) return;
      this.presence.forgetSynced();
      this.scope.end();
    };
  }

  join({ gameId, kind }: Pick<GameTable, 'gameId' | 'kind'>): Promise<void> {
    const { messages } = rulesOf(kind);
    const reply = this.requestEntry(joinGame, gameId);
    return this.enterNewTable(reply, messages.joinFailed, textOrNone(messages.joined));
  }

  watch({ gameId, kind }: Pick<GameTable, 'gameId' | 'kind'>): Promise<void> {
    const { messages } = rulesOf(kind);
    const reply = this.requestEntry(watchGame, gameId);
    return this.enterNewTable(reply, messages.watchFailed, textOrNone(messages.watching));
  }

  /** `success` is the notice for the user, which differs by game. */
  create(kind: string, config: JsonObject, success: string): Promise<void> {
    return this.enterNewTable(
      createGame(kind, config),
      rulesOf(kind).messages.createFailed,
      success,
    );
  }

  /**
   * Brings the user back to a table where they were. Servers keep a player's seat over a
   * lost connection, but forget spectators.
   */
  async resume(
    table: Pick<GameTable, 'gameId' | 'kind' | 'status' | 'myRole' | 'isKept'>,
  ): Promise<void> {
    const { gameId, kind, myRole, isKept } = table;
    this.presence.markSynced(gameId);
    const { messages, needsRejoin } = rulesOf(kind);
    const hasLeft = this.presence.hasLeft(gameId);
    const isPlayer = myRole === 'player';
    const enter = isPlayer ? joinGame : watchGame;
    const isStillThere = hasEnded(table) || (myRole !== '' && !hasLeft && !needsRejoin);
    const joinedAgain = isKept && !hasLeft ? messages.joinedAfterLoss : messages.joinedAgain;
    const outcome = await this.awaitEntry(
      this.requestEntry(isStillThere ? (id) => readOrEnter(id, enter) : enter, gameId),
      isPlayer ? messages.joinFailed : messages.watchFailed,
      textOrNone(isPlayer ? joinedAgain : messages.watchingAgain),
    );
    if (outcome.status === 'refused' && this.openGame.game?.gameId === gameId) this.openGame.hide();
    await this.lists.refreshTables();
  }

  /** Opens a table of the list. A player resumes their seat, even if they only asked to watch. */
  async visit(table: GameTable, takesSeat: boolean): Promise<void> {
    this.notice.hide();
    const isBack = table.myRole === 'player' || (table.myRole !== '' && !takesSeat);
    if (isBack) await this.resume(table);
    else await (takesSeat ? this.join(table) : this.watch(table));
  }

  async leave(): Promise<void> {
    const { game, isOver } = this.openGame;
    if (!game) return;
    // The user's other games may open next, also those that were open before.
    this.presence.forgetSynced();
    const left = this.presence.leave(game);
    if (!isOver) await this.whileBusy(left);
    this.openGame.close();
    this.hasLeftGame = true;
    this.notice.showNews(tr(rulesOf(game.kind).messages.left));
    await this.lists.refreshTables();
  }

  private begin(): void {
    this.scope = new Scope();
    this.hasLeftGame = false;
    this.scope.addCleanup(gameEvents.listen((event) => this.apply(event)));
    // A user who accepted an invitation may have been at the table before this page opened, and missed its events.
    const { game } = this.openGame;
    if (game && this.presence.isSynced(game.gameId)) void this.openGame.load(game.gameId);
    this.lists.follow(this.scope);
  }

  private apply({ type, gameId, kind, game }: GameEvent): void {
    const { openGame } = this;
    const isOpen = gameId !== '' && gameId === openGame.game?.gameId;
    if (game && isOpen) openGame.update(game);
    else if (game && this.canAppear(type, kind)) this.showJoined(game);
    if (isOpen && type === 'ended') void this.handleGameEnded(gameId);
    else if (isOpen && !game) void openGame.load(gameId);
    this.lists.refreshTablesSoon();
  }

  /**
   * Whether a game of others that the server sends to everybody opens for the user to watch it. Kinds with a page
   * of their own have a list there to choose from.
   */
  private canAppear(type: string, kind: string): boolean {
    // A "state" can be a late reply, for a table that the user has left in the meantime.
    return (
      !this.openGame.game &&
      !this.hasLeftGame &&
      type !== 'state' &&
      rulesOf(kind).page === '/GameHubScr'
    );
  }

  private async handleGameEnded(gameId: string): Promise<void> {
    const { openGame } = this;
    openGame.markOver(gameId);
    this.showGameEnded(openGame.game!, () => openGame.isOver);
    await openGame.load(gameId);
    // Some servers send the last record of a game as if it were still running.
    openGame.markOver(gameId);
  }

  private showGameEnded({ kind }: ServerGame, isTrue = () => true): void {
    this.notice.showNews(tr(rulesOf(kind).messages.ended), () => isShownOnPage(kind) && isTrue());
  }

  /** Leaves the listed tables that the user has left, and brings the user back to one where they still are. */
  private syncTables(): void {
    const { openGame, presence } = this;
    const { game, isOver } = openGame;
    if (this.isBusy || isOver) return;
    const unsynced = this.openTables.filter(
      ({ gameId, myRole }) => myRole !== '' && !presence.isSynced(gameId),
    );
    for (const table of unsynced) {
      if (presence.isLeaveUnconfirmed(table.gameId)) void presence.leave(table);
    }
    if (game && presence.isSynced(game.gameId)) return;
    const table = game
      ? this.lists.tables.find(({ gameId }) => gameId === game.gameId)
      : unsynced.find((one) => this.canOpen(one));
    if (table) void this.resume(table);
    else if (game) {
      openGame.close();
      this.showGameEnded(game);
      this.syncTables();
    } else void this.reopenFinished();
  }

  /** Whether a table opens without a tap. Users who have left a Ludo table choose the next one themselves. */
  private canOpen({ gameId, kind }: GameTable): boolean {
    const isChosenByUser = isLudoPageOpen() && this.hasLeftGame;
    return isShownOnPage(kind) && !this.presence.hasLeft(gameId) && !isChosenByUser;
  }

  /** Shows the result of the game that was open before a reload. `syncTables` resumes one that still runs. */
  private async reopenFinished(): Promise<void> {
    const { room } = this;
    const table = this.lists.tables.find(
      ({ gameId }) => gameId !== '' && gameId === room.openGameId,
    );
    if (!table || !hasEnded(table) || !this.canOpen(table)) return;
    const outcome = await fetchGame(table.gameId);
    // In the meantime the user may have left the page, or opened another game.
    if (room.openGameId !== table.gameId || this.isBusy || !this.canOpen(table)) return;
    if (outcome.status === 'done' && hasResult(outcome.reply)) this.showJoined(outcome.reply);
    else if (outcome.status === 'done') room.openGameId = '';
    else if (outcome.status === 'refused' && !isTransient(outcome.code)) room.openGameId = '';
  }

  /** From now on the user counts as present, even if the reply is lost. */
  private requestEntry(request: typeof joinGame, gameId: string): Promise<Outcome> {
    this.presence.enter(gameId);
    return request(gameId);
  }

  /** Enters a table where the user has not been yet. */
  private async enterNewTable(
    reply: Promise<Outcome>,
    failure: TranslationKey,
    success: string,
  ): Promise<void> {
    this.notice.hide();
    const outcome = await this.awaitEntry(reply, failure, success);
    // The user may have got a seat, and paid for it: lets the list of tables bring them there.
    if (outcome.status === 'unanswered' && !this.openGame.game) {
      this.presence.forgetSynced();
      this.hasLeftGame = false;
    }
    await this.lists.refreshTables();
  }

  /** Shows the game that the server replies with, or why the user didn't get in. */
  private async awaitEntry(
    reply: Promise<Outcome>,
    failure: TranslationKey,
    success: string,
  ): Promise<Outcome> {
    const { notice } = this;
    const outcome = await this.whileBusy(reply);
    if (outcome.status === 'done') {
      this.showJoined(outcome.reply);
      // A game that resumes without a tap doesn't replace the notice about the user's last action.
      if (!notice.text) notice.showNews(success);
    } else if (outcome.status === 'unanswered') notice.showNews(failureText(outcome));
    else notice.showNews(`${withColon(tr(failure))} ${failureText(outcome)}`);
    return outcome;
  }

  /** Shows a game for which the server knows, over this connection, that the user is there. */
  private showJoined(record: JsonObject): void {
    this.openGame.update(record);
    const { game } = this.openGame;
    if (game) this.presence.markSynced(game.gameId);
  }

  private async whileBusy<Result>(request: Promise<Result>): Promise<Result> {
    await pendingTasks.run(this, () => request);
    return request;
  }
}

/** Some servers send the state of a game only to users who enter it. */
async function readOrEnter(gameId: string, enter: typeof joinGame): Promise<Outcome> {
  const outcome = await fetchGame(gameId);
  return outcome.status === 'done' && !isJsonObject(outcome.reply.state) ? enter(gameId) : outcome;
}

/** Some servers keep no board of a finished game, or one on which it seems to be running. */
function hasResult(record: JsonObject): boolean {
  const game = readGameRecord(record);
  return game?.status === 'ended' && Object.keys(game.state).length > 0;
}

const gamesOf = perOwner<RoomState, RoomGames>((room) => new RoomGames(room));
/** The games of the current stay in a room. */
export const roomGames = (): RoomGames => gamesOf(model.room);
