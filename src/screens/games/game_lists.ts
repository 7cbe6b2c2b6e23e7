import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { Timer } from '../../platform/clock';
import { listGameKinds, listGames } from '../../session/games/games';
import { reachableSession } from '../../session/room_session';
import { Scope } from '../../session/scope';
import { coalesceRuns } from './coalesce_runs';
import type { GameNotice } from './game_notice';
import { type GameKind, type GameTable, readKinds, readTables } from './server_games';

/** Long enough for a server's rate limit to reset, for example after the many requests that follow a reconnect. */
const RETRY_MS = 5000;
const TABLES_DELAY_MS = 1000;

/** The server's lists: the kinds of games that the room offers, and the room's game tables. */
export class GameLists {
  kinds: readonly GameKind[] = [];
  tables: readonly GameTable[] = [];
  areKindsLoaded = false;
  /** Whether the last request for the tables succeeded. */
  areTablesCurrent = false;
  isLoading = false;
  private scope = new Scope();
  private nextRefresh: Timer | null = null;

  /** `onTables` is called each time the tables have been loaded. */
  constructor(
    private readonly notice: GameNotice,
    private readonly onTables: () => void,
  ) {
    makeAutoObservable<GameLists, 'scope' | 'nextRefresh' | 'notice' | 'onTables'>(this, {
      kinds: observableRef,
      tables: observableRef,
      refreshTables: false,
      scope: false,
      nextRefresh: false,
      notice: false,
      onTables: false,
    });
  }

  /** Loads the lists now and after every reconnect, until the scope ends. */
  follow(scope: Scope): void {
    this.scope = scope;
    this.nextRefresh = null;
    scope.addCleanup(
      reaction(
        () => model.room.joinState.kind === 'inside',
        (isInside) => (isInside ? void this.catchUp() : this.notice.showConnectionLost()),
      ),
    );
    void this.catchUp();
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
        this.notice.showProblem(outcome.reason, () => !this.areKindsLoaded);
      }
    });
  }

  readonly refreshTables = coalesceRuns(async () => {
    const outcome = await listGames();
    if (this.scope.ended) return;
    runInAction(() => {
      this.areTablesCurrent = outcome.status === 'done';
      if (outcome.status === 'done') this.tables = readTables(outcome.reply);
    });
    if (this.areTablesCurrent) this.onTables();
    else {
      const text = outcome.status === 'refused' ? outcome.reason : tr('connection_trouble');
      this.notice.showProblem(text, () => !this.areTablesCurrent);
    }
  });

  /** Delayed, so that a burst of events from a running game causes only one request. */
  refreshTablesSoon(): void {
    this.nextRefresh ??= this.scope.after(TABLES_DELAY_MS, () => {
      this.nextRefresh = null;
      void this.refreshTables();
    });
  }

  /** Reloads the lists, because events are missed while no game page is open or the connection is down. */
  private async catchUp(): Promise<void> {
    await this.refresh();
    if (this.areTablesCurrent && this.areKindsLoaded) return;
    this.scope.after(RETRY_MS, () => reachableSession() && void this.refresh());
  }
}
