import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { roomConnection } from '../../../session/connection/room_connection';
import {
  createGame,
  type GameEvent,
  gameEvents,
  joinGame,
  leaveGame,
  listGames,
  type Move,
  playMove,
  readGame,
  watchGame,
} from '../../../session/games/games';
import { invitations, inviteToGame } from '../../../session/games/invitations';
import { failureWords, type Outcome } from '../../../session/requests';
import { Scope } from '../../../session/scope';
import type { Data } from '../../../text/lenient';
import { joined } from '../joined';
import { LISTED_CHANGES, readGameRecord, readTable, type ServerGame } from '../server_games';
import { isTeamGame, type LudoState, type LudoTable, readLudo, readLudoTable } from './ludo_state';
import { NewTable } from './new_table';

/** Servers that tell nobody of their bots' moves have made one by then. */
const BOT_MS = 850;

/** The table that the screen opens with. */
export interface WantedTable {
  readonly gameId: string;
  /** To play there, not to watch. */
  readonly takesSeat: boolean;
}

/** The room's Ludo tables, and the one that the user is at. */
export class ServerLudo {
  tables: readonly LudoTable[] = [];
  game: ServerGame | null = null;
  isBusy = false;
  isLoading = false;
  message = '';
  readonly newTable = new NewTable();
  private readonly scope = new Scope();
  private isPlaying = false;
  /** A table of the user's own is opened again only once, so that it can be left. */
  private hasResumed = false;
  private botTurn = '';

  constructor() {
    makeAutoObservable<ServerLudo, 'scope' | 'isPlaying' | 'botTurn'>(this, {
      tables: observableRef,
      game: observableRef,
      refreshQuietly: false,
      newTable: false,
      scope: false,
      isPlaying: false,
      botTurn: false,
    });
  }

  /** The open table as the user sees it. */
  get ludo(): LudoState | null {
    return this.game && readLudo(this.game, model.ownNameId);
  }

  /** Follows the room's tables until the returned function is called. */
  open(table?: WantedTable): () => void {
    this.scope.own(gameEvents.listen((event) => this.follow(event)));
    this.scope.own(
      reaction(
        () => invitations.current,
        (invitation) => invitation && this.tellInvitation(invitation.from),
        { fireImmediately: true },
      ),
    );
    this.scope.own(
      reaction(
        () => roomConnection.stage === 'ready',
        (isBack) => void (isBack ? this.catchUp() : this.tellOfLoss()),
      ),
    );
    this.hasResumed = table !== undefined;
    void this.begin(table);
    return () => this.scope.end();
  }

  readonly refreshQuietly = joined(async () => {
    const tables = await listGames();
    if (this.scope.ended || !tables) return;
    const ludoTables = tables.filter((table) => readTable(table).kind === 'ludo');
    runInAction(() => {
      this.tables = ludoTables.map(readLudoTable);
    });
    const own = this.tables.find(({ role }) => ['player', 'spectator'].includes(role));
    if (this.hasResumed || this.game || !own) return;
    this.hasResumed = true;
    void this.resume(own);
  });

  async refresh(): Promise<void> {
    this.isLoading = true;
    await this.refreshQuietly();
    runInAction(() => {
      this.isLoading = false;
    });
  }

  /** Comes back to a table where the user plays or watches. */
  async resume({ gameId, role, isKept }: LudoTable): Promise<void> {
    if (role === 'spectator') await this.watch(gameId, 'ludo_resumed_watching');
    else await this.join(gameId, isKept ? 'ludo_resumed_after_loss' : 'ludo_resumed');
  }

  join(gameId: string, success: TranslationKey = 'ludo_entered'): Promise<void> {
    return this.enter(() => joinGame(gameId), 'ludo_enter_failed', tr(success));
  }

  watch(gameId: string, success: TranslationKey = 'ludo_now_watching'): Promise<void> {
    return this.enter(() => watchGame(gameId), 'ludo_watch_failed', tr(success));
  }

  create(): Promise<void> {
    const { config, seats, bots, stake } = this.newTable;
    const created = isTeamGame(this.newTable)
      ? tr('ludo_created_team')
      : tr('ludo_created_classic', { seats });
    const withBots = bots ? tr('ludo_created_with_bots', { bots }) : '';
    const withStake = stake ? tr('ludo_created_with_stake', { stake }) : '';
    const success = created + withBots + withStake;
    return this.enter(() => createGame('ludo', config), 'ludo_create_failed', success);
  }

  async leave(): Promise<void> {
    const { game } = this;
    if (!game) return;
    await this.whileBusy(async () => {
      await leaveGame(game.gameId, 'left_ludo');
      this.close('ludo_left');
      await this.refreshQuietly();
    });
  }

  roll(): Promise<void> {
    return this.play({ type: 'ludo_roll' }, 'ludo_roll_refused');
  }

  moveToken(tokenIndex: number): Promise<void> {
    return this.play({ type: 'ludo_move', tokenIndex }, 'ludo_move_refused');
  }

  sayReady(): Promise<void> {
    return this.play({ type: 'ludo_ready', ready: true });
  }

  toggleAuto(): Promise<void> {
    return this.play({ type: 'ludo_auto' });
  }

  addBot(): Promise<void> {
    return this.play({ type: 'ludo_add_bot' }, 'ludo_bot_refused');
  }

  async invite(nameId: number, nickname: string): Promise<void> {
    const { ludo } = this;
    if (!ludo) return;
    const note = `ludo:${ludo.mode}:${ludo.seats.length}/${ludo.maxSeats}`;
    const isSent = await inviteToGame(ludo.gameId, nameId, note);
    this.tell(tr(isSent ? 'ludo_invite_sent' : 'ludo_invite_failed', { name: nickname }));
  }

  tell(message: string): void {
    this.message = message;
  }

  private async begin(wanted?: WantedTable): Promise<void> {
    if (roomConnection.stage !== 'ready') this.tellOfLoss();
    await this.refresh();
    if (!wanted || this.game) return;
    const { gameId, takesSeat } = wanted;
    const table = this.tables.find((listed) => listed.gameId === gameId);
    // Only those at a table hear of its moves.
    if (takesSeat && table?.role !== 'player') await this.join(gameId);
    else if (table?.role) await this.resume(table);
    else await this.watch(gameId);
  }

  private async enter(
    request: () => Promise<Outcome>,
    failure: TranslationKey,
    success: string,
  ): Promise<void> {
    await this.whileBusy(async () => {
      const outcome = await request();
      if (this.scope.ended) return;
      if (outcome.status === 'done') {
        this.show(outcome.reply);
        this.tell(success);
      } else this.tell(`${tr(failure)}: ${failureWords(outcome)}`);
      // The stake may be paid: whoever has got a seat all the same comes to it.
      if (outcome.status === 'unanswered') this.hasResumed = false;
      await this.refreshQuietly();
    });
  }

  /** One move at a time: a second tap would only be refused. */
  private async play(move: Move, refusal?: TranslationKey): Promise<void> {
    const gameId = this.game?.gameId;
    if (!gameId || this.isPlaying) return;
    this.isPlaying = true;
    const result = await playMove(gameId, move);
    this.isPlaying = false;
    if (!result.isAccepted && !result.code) this.tell(result.reason);
    else if (!result.isAccepted && refusal) this.tell(tr(refusal));
    await this.load(gameId);
  }

  private async load(gameId: string): Promise<void> {
    const open = this.game?.gameId;
    const outcome = await readGame(gameId);
    // Meanwhile the user may have gone elsewhere.
    const isWanted = !this.scope.ended && this.game?.gameId === open;
    if (isWanted && outcome.status === 'done') this.show(outcome.reply);
  }

  private tellOfLoss(): void {
    this.tell(tr('message_not_connected'));
  }

  /** After a lost connection: whoever had a seat takes it again. */
  private async catchUp(): Promise<void> {
    this.tell('');
    const { ludo } = this;
    if (ludo) {
      const goBack = ludo.own ? joinGame : ludo.isSpectator ? watchGame : readGame;
      const { status } = await goBack(ludo.gameId);
      if (status === 'refused') this.close('ludo_ended');
      else if (status === 'done') this.tell(tr('ludo_resumed_after_loss'));
    }
    await this.refreshQuietly();
  }

  private show(record: Data): void {
    const game = readGameRecord(record);
    if (game?.kind !== 'ludo') return;
    this.game = game;
    this.awaitBot();
  }

  private close(message: TranslationKey): void {
    this.game = null;
    this.tell(tr(message));
  }

  private follow({ type, gameId, kind, game }: GameEvent): void {
    if ((kind || this.game?.kind) !== 'ludo' || !gameId) return;
    const isOpen = gameId === this.game?.gameId;
    if (type === 'ended' && isOpen) this.close('ludo_ended');
    else if (game && isOpen) this.show(game);
    else if (isOpen) void this.load(gameId);
    if (LISTED_CHANGES.has(type)) void this.refreshQuietly();
  }

  /** One look for each new state of a bot's turn; the same state again changes nothing. */
  private awaitBot(): void {
    const { ludo } = this;
    if (!ludo?.own || !ludo.turn?.isBot || ludo.status !== 'active') return;
    const { gameId, turn, phase, dice } = ludo;
    const key = JSON.stringify([gameId, turn.nameId, phase, dice, ludo.last]);
    if (!['await_roll', 'await_move'].includes(phase) || key === this.botTurn) return;
    this.botTurn = key;
    this.scope.after(BOT_MS, () => {
      // Servers that push the move have made this needless.
      if (this.botTurn === key && this.game?.gameId === gameId) void this.load(gameId);
    });
  }

  private tellInvitation(from: string): void {
    this.tell(from ? tr('ludo_invited_by', { name: from }) : tr('ludo_invited'));
  }

  private async whileBusy(run: () => Promise<void>): Promise<void> {
    this.isBusy = true;
    await run();
    runInAction(() => {
      this.isBusy = false;
    });
  }
}
