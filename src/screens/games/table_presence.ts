import type { RoomState } from '../../model/room_state';
import { leaveGame } from '../../session/games/games';
import { currentSession, type RoomSession } from '../../session/room_session';
import { rulesOf } from './kind_rules';
import type { GameTable } from './server_games';

/** The tables that the user has joined or left, as far as the server was told over the current connection. */
export class TablePresence {
  /**
   * By table, the connection over which the app last asked the server to let the user in or out. It asks only once
   * for each connection: after a rejection, the user has to try again.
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

  /** Lets the app enter each table again that the user hasn't left. */
  forgetSynced(): void {
    this.requestedOver.clear();
  }

  hasLeft(gameId: string): boolean {
    return this.room.leftGames[gameId] !== undefined;
  }

  /** The user has left the table, but the server has not confirmed it. */
  isLeaveUnconfirmed(gameId: string): boolean {
    return this.room.leftGames[gameId] === false;
  }

  /** Tells the server: otherwise the other players would wait for the user. */
  async leave({ gameId, kind }: Pick<GameTable, 'gameId' | 'kind'>): Promise<void> {
    this.markSynced(gameId);
    this.setLeft(gameId, false);
    const isConfirmed = await leaveGame(gameId, rulesOf(kind).leaveReason);
    // In the meantime the user may have entered the table again.
    if (this.isLeaveUnconfirmed(gameId)) this.setLeft(gameId, isConfirmed);
  }

  /** The user enters a table, which they may have left before. */
  enter(gameId: string): void {
    this.setLeft(gameId, undefined);
  }

  private setLeft(gameId: string, isConfirmed: boolean | undefined): void {
    this.room.leftGames = { ...this.room.leftGames, [gameId]: isConfirmed };
  }
}
