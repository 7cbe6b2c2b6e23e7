import type { RoomState } from '../../model/room_state';
import { leaveGame } from '../../session/games/games';
import { currentSession, type RoomSession } from '../../session/room_session';
import { rulesOf } from './kind_rules';
import type { GameTable } from './server_games';

/**
 * Tracks which tables the user has entered or left, and whether the app has told the server over the current
 * connection.
 */
export class TablePresence {
  /**
   * Maps each table to the connection over which the app last sent a request to enter or leave it. The app
   * automatically sends only one such request per connection. If it is rejected, the user has to try again.
   */
  private readonly requestedOver = new Map<string, RoomSession | null>();

  constructor(private readonly room: RoomState) {}

  isSynced(gameId: string): boolean {
    const connection = this.requestedOver.get(gameId) ?? null;
    return connection !== null && connection === currentSession();
  }

  markSynced(gameId: string): void {
    this.requestedOver.set(gameId, currentSession());
  }

  /** Allows the app to enter tables automatically again, except for those that the user has left. */
  forgetSynced(): void {
    this.requestedOver.clear();
  }

  hasLeft(gameId: string): boolean {
    return this.room.leftGames[gameId] !== undefined;
  }

  /** Whether the user has left the table, but the server hasn't confirmed it yet. */
  isLeaveUnconfirmed(gameId: string): boolean {
    return this.room.leftGames[gameId] === false;
  }

  /** Leaves the table and tells the server, so that the other players don't wait for the user. */
  async leave({ gameId, kind }: Pick<GameTable, 'gameId' | 'kind'>): Promise<void> {
    this.markSynced(gameId);
    this.setLeft(gameId, false);
    const isConfirmed = await leaveGame(gameId, rulesOf(kind).leaveReason);
    // The user may have entered the table again in the meantime.
    if (this.isLeaveUnconfirmed(gameId)) this.setLeft(gameId, isConfirmed);
  }

  /** Marks the table as entered, even if the user had left it before. */
  enter(gameId: string): void {
    this.setLeft(gameId, undefined);
  }

  private setLeft(gameId: string, isConfirmed: boolean | undefined): void {
    this.room.leftGames = { ...this.room.leftGames, [gameId]: isConfirmed };
  }
}
