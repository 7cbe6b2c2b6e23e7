import { makeAutoObservable, reaction } from 'mobx';
import { type TranslationKey, tr, withColon } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { stringifyJson } from '../../../platform/bigint_json';
import { failureText } from '../../../remote/outcome';
import type { Move } from '../../../session/games/games';
import { type Invitation, invitations, inviteToGame } from '../../../session/games/invitations';
import { nameWithRole } from '../../../session/members/name_with_role';
import { Scope } from '../../../session/scope';
import type { RoomGames } from '../room_games';
import { isTeamGame, type LudoState, type LudoTable, readLudo, readLudoTable } from './ludo_state';
import { NewTable } from './new_table';

/**
 * Some servers don't report their bots' moves, so the table is reloaded after this time. The bot has moved by
 * then.
 */
const BOT_MOVE_MS = 850;

/** Ludo at the room's tables: their state, and the user's actions. */
export class ServerLudo {
  readonly newTable = new NewTable();
  private lastBotTurn = '';

  constructor(readonly games: RoomGames) {
    makeAutoObservable<ServerLudo, 'lastBotTurn'>(this, {
      games: false,
      newTable: false,
      lastBotTurn: false,
    });
  }

  get tables(): readonly LudoTable[] {
    return this.games.openTables.filter(({ kind }) => kind === 'ludo').map(readLudoTable);
  }

  /** The open Ludo table; null if there is none. */
  get table(): LudoState | null {
    const { game, isOver } = this.games.openGame;
    if (game?.kind !== 'ludo') return null;
    const table = readLudo(game, model.ownNameId);
    return isOver ? { ...table, phase: 'ended' } : table;
  }

  /** Keeps the tables up to date until the returned function is called. */
  follow(): () => void {
    const scope = new Scope();
    scope.addCleanup(this.games.follow());
    scope.addCleanup(
      reaction(
        () => invitations.current,
        (invitation) => invitation && this.showInvitation(invitation),
        { fireImmediately: true },
      ),
    );
    scope.addCleanup(
      reaction(
        () => this.table,
        () => this.loadAfterBotMove(scope),
        { fireImmediately: true },
      ),
    );
    return () => scope.end();
  }

  async create(): Promise<void> {
    const { config, seats, bots, stake } = this.newTable;
    const created = isTeamGame(this.newTable)
      ? tr('ludo_created_team')
      : tr('ludo_created_classic', { seats });
    const withBots = bots ? tr('ludo_created_with_bots', { bots }) : '';
    const withStake = stake ? tr('ludo_created_with_stake', { stake }) : '';
    await this.games.create('ludo', config, created + withBots + withStake);
  }

  roll(): Promise<void> {
    return this.play({ type: 'ludo_roll' }, 'ludo_roll_refused');
  }

  moveToken(tokenIndex: number): Promise<void> {
    return this.play({ type: 'ludo_move', tokenIndex }, 'ludo_move_refused');
  }

  markReady(): Promise<void> {
    return this.play({ type: 'ludo_ready', ready: true });
  }

  toggleAuto(): Promise<void> {
    return this.play({ type: 'ludo_auto' });
  }

  addBot(): Promise<void> {
    return this.play({ type: 'ludo_add_bot' }, 'ludo_bot_refused');
  }

  async invite(nameId: number, nickname: string): Promise<void> {
    const { table } = this;
    if (!table) return;
    const note = `ludo:${table.mode}:${table.seats.length}/${table.maxSeats}`;
    const outcome = await inviteToGame(table.gameId, nameId, note);
    const { notice } = this.games;
    const params = { name: nickname };
    if (outcome.status === 'done') notice.showNews(tr('ludo_invite_sent', params));
    else if (outcome.status === 'unanswered') notice.showNews(failureText(outcome));
    else notice.showNews(`${withColon(tr('ludo_invite_failed', params))} ${failureText(outcome)}`);
  }

  private play(move: Move, refusal?: TranslationKey): Promise<void> {
    return this.games.openGame.play(move, refusal ? tr(refusal) : '');
  }

  /** Reloads the table after a bot has had time to move, once for each state of the bot's turn. */
  private loadAfterBotMove(scope: Scope): void {
    const { table } = this;
    if (!table?.ownSeat || !table.turnSeat?.isBot || table.status !== 'active') return;
    const { gameId, turnSeat, phase, dice } = table;
    const key = stringifyJson([gameId, turnSeat.nameId, phase, dice, table.last]);
    if (!['await_roll', 'await_move'].includes(phase) || key === this.lastBotTurn) return;
    this.lastBotTurn = key;
    scope.after(BOT_MOVE_MS, () => {
      // Unnecessary if the server has reported the bot's move in the meantime.
      if (this.lastBotTurn === key && this.table?.gameId === gameId)
        void this.games.openGame.load(gameId);
    });
  }

  private showInvitation({ from, gameId }: Invitation): void {
    const { lists, notice } = this.games;
    const { tables } = lists;
    const text = from.nickname
      ? tr('ludo_invited_by', { name: nameWithRole(from) })
      : tr('ludo_invited');
    // Show the invitation until a new list no longer contains the table. The current list may be older than the
    // table.
    const isListed = () =>
      lists.tables === tables || lists.tables.some((table) => table.gameId === gameId);
    notice.showNews(text, isListed);
  }
}
