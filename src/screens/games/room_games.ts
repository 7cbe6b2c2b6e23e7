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
/**
 * Whether the current page shows games of this kind. The Ludo page shows only Ludo: if it said that another game
 * had ended, users would think that it was their Ludo game.
 */
const isShownOnPage = (kind: string) => kind === 'ludo' || !isLudoPageOpen();

/** The games on the room's server. Lets the user join, watch, resume and leave their tables. */
export class RoomGames {
  readonly notice = new GameNotice();
  readonly lists = new GameLists(this.notice, () => this.syncTables());
  readonly openGame: OpenGame;
  private readonly presence: TablePresence;
  private pages = 0;
  private scope = new Scope();
  /** Whether the user has left a game since opening the game pages, and may not want another one to open now. */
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

  /**
   * The tables with unfinished games. The open game's status comes from its own record, which is newer than the
   * list.
   */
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

  /**
   * Call when a game page opens; call the returned function when it closes. The games are kept up to date while at
   * least one page is open.
   */
  follow(): () => void {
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

  /** `success` is the message to show when the table has been created. */
  create(kind: string, config: JsonObject, success: string): Promise<void> {
    return this.enterNewTable(
      createGame(kind, config),
      rulesOf(kind).messages.createFailed,
      success,
    );
  }

  /**
   * Returns the user to a table that they were at. After a lost connection, servers keep the seats of players but
   * forget spectators.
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

  /** Opens a table from the list. Users who already have a seat return to it, even if they only asked to watch. */
  async visit(table: GameTable, takesSeat: boolean): Promise<void> {
    this.notice.hide();
    const isBack = table.myRole === 'player' || (table.myRole !== '' && !takesSeat);
    if (isBack) await this.resume(table);
    else await (takesSeat ? this.join(table) : this.watch(table));
  }

  async leave(): Promise<void> {
    const { game, isOver } = this.openGame;
    if (!game) return;
    // Allows the user's other games to open next, even those that were open before.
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
    // If the user accepted an invitation, they may have joined before this page opened, and missed some events.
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
   * Whether to open a game between other players, so that the user can watch it. Some games have their own page
   * with a list to choose from, and never open this way.
   */
  private canAppear(type: string, kind: string): boolean {
    // A "state" event can be a late reply about a table that the user has already left.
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
    // In the last record of a game, some servers still report it as running.
    openGame.markOver(gameId);
  }

  private showGameEnded({ kind }: ServerGame, isTrue = () => true): void {
    this.notice.showNews(tr(rulesOf(kind).messages.ended), () => isShownOnPage(kind) && isTrue());
  }

  /**
   * Called with each new list of tables. Repeats unconfirmed requests to leave a table, and returns the user to a
   * table that they haven't left.
   */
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

  /** Whether the table may open automatically. Users who have left a Ludo table choose the next one themselves. */
  private canOpen({ gameId, kind }: GameTable): boolean {
    const isChosenByUser = isLudoPageOpen() && this.hasLeftGame;
    return isShownOnPage(kind) && !this.presence.hasLeft(gameId) && !isChosenByUser;
  }

  /**
   * If a finished game was open before the page was reloaded, shows its result again. Games that are still running
   * are resumed by `syncTables`.
   */
  private async reopenFinished(): Promise<void> {
    const { room } = this;
    const table = this.lists.tables.find(
      ({ gameId }) => gameId !== '' && gameId === room.openGameId,
    );
    if (!table || !hasEnded(table) || !this.canOpen(table)) return;
    const outcome = await fetchGame(table.gameId);
    // The user may have left the page or opened another game in the meantime.
    if (room.openGameId !== table.gameId || this.isBusy || !this.canOpen(table)) return;
    if (outcome.status === 'done' && hasResult(outcome.reply)) this.showJoined(outcome.reply);
    else if (outcome.status === 'done') room.openGameId = '';
    else if (outcome.status === 'refused' && !isTransient(outcome.code)) room.openGameId = '';
  }

  /** Sends a request to join or watch a game. The user counts as present from now on, even if the reply is lost. */
  private requestEntry(request: typeof joinGame, gameId: string): Promise<Outcome> {
    this.presence.enter(gameId);
    return request(gameId);
  }

  /** Enters a table for the first time. */
  private async enterNewTable(
    reply: Promise<Outcome>,
    failure: TranslationKey,
    success: string,
  ): Promise<void> {
    this.notice.hide();
    const outcome = await this.awaitEntry(reply, failure, success);
    // Although the reply was lost, the user may have a seat and have paid for it. If so, the next list of tables
    // takes them there.
    if (outcome.status === 'unanswered' && !this.openGame.game) {
      this.presence.forgetSynced();
      this.hasLeftGame = false;
    }
    await this.lists.refreshTables();
  }

  /** Waits for the reply to a request to enter a table, and shows the game or the reason for the rejection. */
  private async awaitEntry(
    reply: Promise<Outcome>,
    failure: TranslationKey,
    success: string,
  ): Promise<Outcome> {
    const { notice } = this;
    const outcome = await this.whileBusy(reply);
    if (outcome.status === 'done') {
      this.showJoined(outcome.reply);
      // A game that resumes automatically must not replace the message about the user's last action.
      if (!notice.text) notice.showNews(success);
    } else if (outcome.status === 'unanswered') notice.showNews(failureText(outcome));
    else notice.showNews(`${withColon(tr(failure))} ${failureText(outcome)}`);
    return outcome;
  }

  /**
   * Shows a game after the server has confirmed that the user is at its table. The user doesn't have to enter it
   * again over this connection.
   */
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

/** Reads the game, or enters it if its state is missing: some servers send the state only to users who enter. */
async function readOrEnter(gameId: string, enter: typeof joinGame): Promise<Outcome> {
  const outcome = await fetchGame(gameId);
  return outcome.status === 'done' && !isJsonObject(outcome.reply.state) ? enter(gameId) : outcome;
}

/**
 * Whether the record contains the final board of a finished game. Some servers delete the board, or still report
 * the game as running.
 */
function hasResult(record: JsonObject): boolean {
  const game = readGameRecord(record);
  return game?.status === 'ended' && Object.keys(game.state).length > 0;
}

const gamesOf = perOwner<RoomState, RoomGames>((room) => new RoomGames(room));
/** The games in the room where the user is staying. */
export const roomGames = (): RoomGames => gamesOf(model.room);
