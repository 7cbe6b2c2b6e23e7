import { flag, oneOf, readFields } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { Member } from '../rooms/member';
import type { Room } from '../rooms/room';
import type { AnyRules } from './kinds';
import type { RollDie } from './rules';
import { type Purse, Stakes } from './stakes';

/** How long a player can take for a move before the service makes it. */
const MOVE_TIMEOUT_MS = 60_000;
const ABSENT_MOVE_TIMEOUT_MS = 5000;
/** How long a seat is reserved for a player whose connection is lost. */
const SEAT_RESERVATION_MS = 120_000;
/** How long a finished game stays open while there are people at the table. */
const ENDED_TABLE_TIMEOUT_MS = 300_000;
/** Some games never end by themselves. They are closed after this long without a move by a person. */
const IDLE_TABLE_TIMEOUT_MS = 1_800_000;

interface Player {
  nameId: number;
  nickname: string;
  isBot: boolean;
  isReady: boolean;
  /** Whether the player has asked the service to play for them. */
  isAuto: boolean;
  /** Whether the player has left a running game: the service plays for them until its end. */
  hasLeft: boolean;
  absentSince?: number | undefined;
}

/** A game with its players and spectators. The table knows who sits on each seat, which the rules don't. */
export class Table {
  private readonly players: Player[] = [];
  private readonly spectators = new Set<number>();
  private readonly stakes: Stakes;
  private readonly seating: { min: number; max: number };
  private game: object;
  private hasBegun = false;
  private changedAt = Date.now();
  /** When a person last did something at this table. Moves made by the service don't count. */
  private lastPlayerActionAt = Date.now();
  /** The table's own details about the last event, in addition to those from the rules. */
  private lastEvent: object = {};

  constructor(
    readonly id: string,
    readonly room: Room,
    readonly rules: AnyRules,
    private readonly config: Record<string, unknown>,
    purse: Purse,
  ) {
    this.seating = rules.seating(config);
    this.stakes = new Stakes(purse, Number(config.stake ?? 0));
    this.game = rules.begin(config, 0);
  }

  get status(): 'lobby' | 'active' | 'ended' {
    if (!this.hasBegun) return 'lobby';
    return this.rules.movers(this.game, this.players.length).length ? 'active' : 'ended';
  }

  /** Whether all remaining players are bots: there are no people left, not even absent ones. */
  get isDeserted(): boolean {
    return !this.players.some(isPerson);
  }

  /** Whether nobody can join anymore, because the game has started. Games without a lobby are always open. */
  private get isClosed(): boolean {
    return this.hasBegun && this.rules.hasLobby === true;
  }

  get takenSeats(): number {
    return this.players.length;
  }

  roleOf(nameId: number): 'player' | 'spectator' | '' {
    if (this.player(nameId)) return 'player';
    return this.spectators.has(nameId) ? 'spectator' : '';
  }

  /** Gives the member a seat, or their previous one if they return. */
  sit({ nameId, nickname }: Member): void {
    const seated = this.players.find((player) => player.nameId === nameId);
    if (seated) {
      seated.hasLeft = false;
      this.updateAbsence(seated, Date.now());
    } else {
      if (this.isClosed) throw new Refusal('GAME_HAS_BEGUN');
      if (this.players.length >= this.seating.max) throw new Refusal('TABLE_FULL');
      this.stakes.take(nameId);
      this.seat({ nameId, nickname, isBot: false });
    }
    this.spectators.delete(nameId);
    this.lastPlayerActionAt = Date.now();
  }

  watch({ nameId }: Member): void {
    if (!this.player(nameId)) this.spectators.add(nameId);
  }

  addBot(): void {
    if (this.hasBegun) throw new Refusal('NOT_ALLOWED');
    if (this.players.length >= this.seating.max) throw new Refusal('TABLE_FULL');
    const number = this.players.filter((player) => player.isBot).length + 1;
    this.seat({ nameId: -number, nickname: `Bot ${number}`, isBot: true });
  }

  /** Returns false if the member wasn't at the table. */
  leave(nameId: number): boolean {
    const player = this.player(nameId);
    if (!player) return this.spectators.delete(nameId);
    if (this.isClosed) player.hasLeft = true;
    else {
      this.players.splice(this.players.indexOf(player), 1);
      this.stakes.giveBack(nameId);
      if (this.players.length < this.seating.min) this.hasBegun = false;
      if (!this.hasBegun) this.game = this.rules.begin(this.config, this.players.length);
      this.changedAt = Date.now();
      this.beginIfReady();
    }
    return true;
  }

  act(nameId: number, action: Record<string, unknown>, rollDie: RollDie): void {
    const player = this.player(nameId);
    if (!player) throw new Refusal(this.spectators.has(nameId) ? 'SPECTATOR' : 'NOT_AT_TABLE');
    this.lastPlayerActionAt = Date.now();
    const { kind, hasLobby, moves } = this.rules;
    const type = String(action.type);
    if (Object.hasOwn(moves, type)) {
      const move = { ...readFields(moves[type]!, action), type };
      this.play(this.players.indexOf(player), move, rollDie);
    } else if (hasLobby) this.handleLobbyAction(player, action);
    else if (type === `${kind}_reset`) this.restart(player);
    else throw new Refusal('BAD_REQUEST', `Unknown move ${type}`);
  }

  /** Called regularly. Updates who is absent, and makes overdue moves. Returns whether anything has changed. */
  tick(now: number, rollDie: RollDie): boolean {
    const hasChanged = this.updateAbsences(now);
    const { rules, game, players } = this;
    const isAlone = players.length < 2;
    if (this.status !== 'active' || isAlone || !rules.suggest) return hasChanged;
    const lateSeat = rules.movers(game, players.length).find((seat) => {
      const player = players[seat]!;
      return now - Math.max(this.changedAt, player.absentSince ?? 0) >= moveTimeoutFor(player);
    });
    const move = lateSeat !== undefined && rules.suggest(game, lateSeat, rollDie);
    if (!move) return hasChanged;
    this.play(lateSeat, move, rollDie, !players[lateSeat]!.isBot);
    return true;
  }

  isOutdated(now: number): boolean {
    if (this.status === 'ended') return now - this.changedAt > ENDED_TABLE_TIMEOUT_MS;
    return this.status === 'active' && now - this.lastPlayerActionAt > IDLE_TABLE_TIMEOUT_MS;
  }

  refundStakes(): void {
    this.stakes.refund();
  }

  /** The table as an entry in the list of a room's games. */
  describeFor(nameId: number): object {
    const { rules, players, spectators, seating } = this;
    // Players can return after a lost connection. They can also return after
    // leaving, while other people are still playing.
    const canReturn = this.status === 'active' && !this.isDeserted;
    const isAway = players.some(
      (one) =>
        one.nameId === nameId && (one.absentSince !== undefined || (one.hasLeft && canReturn)),
    );
    return {
      gameId: this.id,
      kind: rules.kind,
      status: this.status,
      players: players.length,
      // Clients offer free seats, but nobody can join anymore.
      maxPlayers: this.isClosed ? players.length : seating.max,
      spectators: spectators.size,
      myRole: isAway ? 'player' : this.roleOf(nameId),
      ...(rules.hasLobby && {
        mode: this.config.mode ?? 'classic',
        ...this.stakes.toJSON(),
        myOffline: isAway,
      }),
    };
  }

  /** Everything that clients need to show the table. */
  toJSON(): object {
    const { rules, players, spectators, config, status } = this;
    const ids = players.map(({ nameId }) => nameId);
    const game: { last?: object } = rules.describe(this.game, ids);
    return {
      gameId: this.id,
      kind: rules.kind,
      players: players.map(({ nameId, nickname, absentSince }) => ({
        nameId,
        nickname,
        offline: absentSince !== undefined,
      })),
      spectators: [...spectators],
      state: {
        status,
        config,
        [rules.kind]: {
          ...game,
          ...(rules.hasLobby && {
            ...this.describeArrangement(),
            last: { ...game.last, ...this.lastEvent },
          }),
        },
      },
    };
  }

  private describeArrangement(): object {
    const { players, spectators, seating } = this;
    const byId = <T>(read: (player: Player) => T) =>
      Object.fromEntries(players.map((player) => [player.nameId, read(player)]));
    const isAutomated = (player: Player) => player.isBot || player.hasLeft;
    return {
      ...(!this.hasBegun && { phase: 'lobby' }),
      seats: players.map(({ nameId }) => nameId),
      bots: byId(isAutomated),
      botNames: byId(({ nickname }) => nickname),
      ready: byId(({ isReady }) => isReady),
      auto: byId(({ isAuto }) => isAuto),
      offline: byId(({ absentSince }) => absentSince !== undefined),
      spectators: [...spectators],
      maxPlayers: seating.max,
      ...this.stakes.toJSON(),
    };
  }

  private player(nameId: number): Player | undefined {
    return this.players.find((player) => player.nameId === nameId && isPerson(player));
  }

  private seat(who: Pick<Player, 'nameId' | 'nickname' | 'isBot'>): void {
    this.players.push({ ...who, isReady: who.isBot, isAuto: false, hasLeft: false });
    if (!this.hasBegun) this.game = this.rules.begin(this.config, this.players.length);
    this.beginIfReady();
  }

  private beginIfReady(): void {
    if (this.hasBegun || this.players.length < this.seating.min) return;
    if (this.rules.hasLobby && !this.players.every(({ isReady }) => isReady)) return;
    this.hasBegun = true;
    this.changedAt = Date.now();
  }

  private handleLobbyAction(player: Player, action: Record<string, unknown>): void {
    const { kind } = this.rules;
    const words = [`${kind}_ready`, `${kind}_auto`, `${kind}_add_bot`];
    const { type } = readFields({ type: oneOf(...words) }, action);
    if (type === `${kind}_add_bot`) this.addBot();
    else if (type === `${kind}_auto`) player.isAuto = !player.isAuto;
    else if (!this.hasBegun) {
      player.isReady = readFields({ ready: flag }, action).ready;
      this.beginIfReady();
    }
  }

  /** Restarts the game. While it is running, only the player who has been at the table longest may restart it. */
  private restart(player: Player): void {
    const isRunning = this.status !== 'ended';
    if (isRunning && player !== this.players[0]) throw new Refusal('NOT_ALLOWED');
    this.game = this.rules.begin(this.config, this.players.length);
    this.changedAt = Date.now();
  }

  private play(seat: number, move: { type: string }, rollDie: RollDie, isAutomatic = false): void {
    const { rules, players } = this;
    if (!this.hasBegun) {
      const isAlone = players.length < this.seating.min;
      throw new Refusal(isAlone ? 'NEED_2_PLAYERS' : 'NOT_ACTIVE');
    }
    const movers = rules.movers(this.game, players.length);
    if (!movers.length) throw new Refusal('NOT_ACTIVE');
    if (!movers.includes(seat)) throw new Refusal(rules.outOfTurnError);
    this.game = rules.play(this.game, move, seat, rollDie);
    this.changedAt = Date.now();
    this.setLastEvent(isAutomatic ? { type: 'automation' } : {});
    if (this.status === 'ended') {
      const winners = rules.winners?.(this.game) ?? [];
      this.stakes.settle(winners.map((winner) => players[winner]!.nameId));
    }
  }

  private updateAbsences(now: number): boolean {
    let hasChanged = false;
    for (const player of this.players.filter(isPerson)) {
      if (this.updateAbsence(player, now)) hasChanged = true;
      else if (now - (player.absentSince ?? now) > SEAT_RESERVATION_MS) {
        hasChanged = this.leave(player.nameId);
      }
    }
    for (const nameId of this.spectators) {
      if (!this.room.members.has(nameId)) hasChanged = this.spectators.delete(nameId);
    }
    return hasChanged;
  }

  /**
   * Updates whether a player is absent, and returns whether that has changed. Players count as present while
   * they are in the room, whatever screen they have open.
   */
  private updateAbsence(player: Player, now: number): boolean {
    const isAbsent = !this.room.members.has(player.nameId);
    if (isAbsent === (player.absentSince !== undefined)) return false;
    player.absentSince = isAbsent ? now : undefined;
    this.setLastEvent({ type: isAbsent ? 'player_offline' : 'resume' });
    return true;
  }

  private setLastEvent(event: object): void {
    this.lastEvent = { ...event, ts: Date.now() };
  }
}

const isPerson = (player: Player) => !player.isBot && !player.hasLeft;

function moveTimeoutFor({ isBot, isAuto, hasLeft, absentSince }: Player): number {
  if (isBot || isAuto || hasLeft) return 0;
  return absentSince === undefined ? MOVE_TIMEOUT_MS : ABSENT_MOVE_TIMEOUT_MS;
}
