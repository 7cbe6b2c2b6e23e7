import { makeAutoObservable, observableRef, when } from 'mobx';
import type { RoomState } from '../../model/room_state';
import { stringifyJson } from '../../platform/bigint_json';
import { failureText } from '../../remote/outcome';
import { fetchGame, type Move, playMove } from '../../session/games/games';
import type { JsonObject } from '../../text/lenient_json';
import { pendingTasks } from '../../ui/pending_tasks';
import type { GameNotice } from './game_notice';
import { readGameRecord, type ServerGame } from './server_games';

/** A move of the user, and the game in which they made it, as it was before. */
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
  /** The id of a game that has ended. It stays on the board until the user leaves it. */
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

  /** The winner is shown, and nobody can move. */
  get isOver(): boolean {
    return this.game?.gameId === this.endedGameId;
  }

  get isMovePending(): boolean {
    return pendingTasks.has(this.game?.gameId);
  }

  /** Changes with every move, but not when people come, leave or watch. */
  private get position(): string {
    const { spectators, offline, last, ...state } = this.game?.state ?? {};
    return stringifyJson([this.game?.gameId, state]);
  }

  /** Applies a record from the server. */
  update(record: JsonObject): void {
    const { position } = this;
    this.replace(readGameRecord(record) ?? this.game);
    // The players may start again at the same table.
    if (RUNNING.has(this.game?.status ?? '') && this.position !== position) this.endedGameId = '';
  }

  /**
   * Requests the game again. `problem` is the notice about a rejected move: if it is still shown, it stays until the
   * game changes after this.
   */
  async load(gameId: string, problem = ''): Promise<void> {
    const outcome = await fetchGame(gameId);
    // In the meantime the user may have opened another game.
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

  /** Clears the board, but keeps the game's id stored: if the game has ended, its result can still be shown. */
  hide(): void {
    this.game = null;
  }

  /**
   * Sends one move at a time: the server would reject a second tap. The move is no longer pending once the game's
   * position has changed, and then counts as accepted if the reply is lost. `refusal` replaces the server's reason
   * in the notice; with "" there is none.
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
    // Not the whole record: some servers number each one, or add the time.
    const snapshot = () => stringifyJson([this.game?.players, this.game?.data.state]);
    const shown = snapshot();
    this.notice.showNews(text, () => snapshot() === shown);
  }
}
