import { makeAutoObservable, observableRef, when } from 'mobx';
import type { RoomState } from '../../model/room_state';
import { stringifyJson } from '../../platform/bigint_json';
import { failureText } from '../../remote/outcome';
import { fetchGame, type Move, playMove } from '../../session/games/games';
import type { JsonObject } from '../../text/lenient_json';
import { pendingTasks } from '../../ui/pending_tasks';
import type { GameNotice } from './game_notice';
import { readGameRecord, type ServerGame } from './server_games';

/** A move made by the user, with the state of the game before it. */
export interface PlayedMove {
  readonly move: Move;
  readonly game: ServerGame;
}

const RUNNING: ReadonlySet<string> = new Set(['lobby', 'active']);

/** The game on the board, and the user's moves in it. */
export class OpenGame {
  game: ServerGame | null = null;
  /** The last move that the server accepted. */
  lastMove: PlayedMove | null = null;
  /** The id of the game if it has ended. Its board stays visible until the user leaves it. */
  private endedGameId = '';

  constructor(
    private readonly room: RoomState,
    private readonly notice: GameNotice,
  ) {
    makeAutoObservable<OpenGame, 'room' | 'notice'>(this, {
      game: observableRef,
      lastMove: observableRef,
      room: false,
      notice: false,
    });
  }

  /** Whether the game has ended: its result is shown, and nobody can move. */
  get isOver(): boolean {
    return this.game?.gameId === this.endedGameId;
  }

  get isMovePending(): boolean {
    return pendingTasks.has(this.game?.gameId);
  }

  /** Changes with every move, but not when players go offline or spectators come and go. */
  private get position(): string {
    const { spectators, offline, last, ...state } = this.game?.state ?? {};
    return stringifyJson([this.game?.gameId, state]);
  }

  /** Updates the game with a record from the server. */
  update(record: JsonObject): void {
    const { position } = this;
    this.replace(readGameRecord(record) ?? this.game);
    // The players may have started a new game at the same table.
    if (RUNNING.has(this.game?.status ?? '') && this.position !== position) this.endedGameId = '';
  }

  /**
   * Reloads the game. `problem` is the message about a rejected move. If it is still visible, it stays until the
   * game changes again.
   */
  async load(gameId: string, problem = ''): Promise<void> {
    const outcome = await fetchGame(gameId);
    // The user may have opened another game in the meantime.
    if (outcome.status !== 'done' || this.game?.gameId !== gameId) return;
    const isProblemShown = problem !== '' && this.notice.text === problem;
    this.update(outcome.reply);
    if (isProblemShown) this.showUntilGameChanges(problem);
  }

  markOver(gameId: string): void {
    this.endedGameId = gameId;
  }

  close(): void {
    this.replace(null);
  }

  /**
   * Clears the board, but keeps the game's id stored. If the game has ended, its result can still be shown later.
   */
  hide(): void {
    this.game = null;
  }

  /**
   * Sends a move. Further taps, which the server would reject, are ignored until the reply arrives or the board
   * changes. If the reply is lost but the board has changed, the move counts as accepted. `refusal` replaces the
   * server's reason for rejecting the move; with "", no message is shown.
   */
  async play(move: Move, refusal?: string): Promise<void> {
    const { game, position } = this;
    if (!game || this.isMovePending) return;
    const { gameId } = game;
    const reply = playMove(gameId, move);
    const positionChanged = when(() => this.position !== position);
    await pendingTasks.run(gameId, () => Promise.race([reply, positionChanged]));
    positionChanged.cancel();
    const outcome = await reply;
    const isAcceptedUnanswered = outcome.status === 'unanswered' && this.position !== position;
    if (isAcceptedUnanswered || outcome.status === 'done') this.setLastMove({ move, game });
    if (isAcceptedUnanswered) return;
    if (outcome.status === 'notConnected') return this.notice.showConnectionLost();
    let problem = '';
    if (outcome.status === 'refused') problem = refusal ?? outcome.reason;
    else if (outcome.status !== 'done') problem = failureText(outcome);
    this.showUntilGameChanges(problem);
    await this.load(gameId, problem);
  }

  private replace(game: ServerGame | null): void {
    this.game = game;
    this.room.openGameId = game?.gameId ?? '';
  }

  private setLastMove(move: PlayedMove): void {
    this.lastMove = move;
  }

  private showUntilGameChanges(text: string): void {
    // Only compares these parts, because some servers add a new number or time to every record.
    const snapshot = () => stringifyJson([this.game?.players, this.game?.data.state]);
    const shown = snapshot();
    this.notice.showNews(text, () => snapshot() === shown);
  }
}
