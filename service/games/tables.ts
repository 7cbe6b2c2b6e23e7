/*
 * Keeps the tables of all rooms in one map and passes requests and timer ticks on to them. A
 * request changes the table first, and a refusal thrown there leaves before anybody is notified.
 * One shared timer makes overdue moves and updates absences: it starts with the first table and
 * stops when the last one is removed. People at a table receive its whole state, while the rest of
 * the room only learns that the list of tables has changed.
 */
import { randomInt } from 'node:crypto';
import { readFields } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { Member } from '../rooms/member';
import type { Room } from '../rooms/room';
import { gameKinds } from './kinds';
import type { RollDie } from './rules';
import type { Purse } from './stakes';
import { Table } from './table';

/** Slow enough for players to see each move that a bot makes. */
const TICK_INTERVAL_MS = 700;
/**
 * Counted per room, and only for tables where the member plays. Watching a game doesn't use up the
 * limit.
 */
const MAX_TABLES_PER_MEMBER = 5;

/**
 * The upper bound of randomInt is exclusive, hence the + 1: six sides give 1 to 6. Rules that pick
 * from an array subtract 1 from the result.
 */
const rollDie: RollDie = (sides) => randomInt(1, sides + 1);

/** The tables in all rooms. Notifies members when a table changes. */
export class GameTables {
  private readonly tables = new Map<string, Table>();
  private timer: NodeJS.Timeout | undefined;

  constructor(private readonly purse: Purse) {}

  inRoom(room: Room): Table[] {
    return [...this.tables.values()].filter((table) => table.room === room);
  }

  find(room: Room, id: string): Table {
    const table = this.tables.get(id.trim());
    // Also covers an unknown id, because undefined never equals the room. A table in another room
    // gets the same refusal.
    if (table?.room !== room) throw new Refusal('GAME_NOT_FOUND');
    return table;
  }

  create(room: Room, member: Member, kind: string, config: Record<string, unknown>): Table {
    const rules = gameKinds.find((known) => known.kind === kind);
    if (!rules) throw new Refusal('BAD_REQUEST', `Unknown game ${kind}`);
    const own = this.inRoom(room).filter((table) => table.roleOf(member.nameId) === 'player');
    if (own.length >= MAX_TABLES_PER_MEMBER) throw new Refusal('TOO_MANY_GAMES');
    const parsedConfig = readFields(rules.config, config);
    const table = new Table(this.freeId(), room, rules, parsedConfig, this.purse);
    try {
      table.sit(member);
      // A missing setting means no bots. One bot too many refuses the whole creation, because
      // addBot throws when the seats are taken.
      for (let bots = Number(parsedConfig.bots ?? 0); bots > 0; bots -= 1) table.addBot();
    } catch (error) {
      // The stake may already have been paid.
      table.refundStakes();
      throw error;
    }
    // Stored only after everybody is seated, so a failed creation leaves no table in the map and
    // starts no timer.
    this.tables.set(table.id, table);
    this.timer ??= setInterval(() => this.tick(Date.now()), TICK_INTERVAL_MS);
    this.pushToOthers(table, 'created');
    return table;
  }

  join(table: Table, member: Member): void {
    table.sit(member);
    this.pushToTable(table, 'join');
    this.pushToOthers(table, 'join');
  }

  watch(table: Table, member: Member): void {
    table.watch(member);
    this.pushToTable(table, 'spectate');
    this.pushToOthers(table, 'spectate');
  }

  leave(table: Table, nameId: number): void {
    if (!table.leave(nameId)) return;
    if (table.isDeserted) this.end(table);
    else this.pushToAll(table, 'leave');
  }

  act(table: Table, nameId: number, action: Record<string, unknown>): void {
    table.act(nameId, action, rollDie);
    this.pushToTable(table, 'move');
  }

  /** Updates all tables; called at regular intervals. */
  tick(now: number): void {
    for (const table of this.tables.values()) {
      // Read before the tick, which can give up the seats of players who were absent too long. If
      // 3 seats become 2, the whole room hears of it, not only the table.
      const { takenSeats } = table;
      const hasChanged = table.tick(now, rollDie);
      if (table.isDeserted || table.isOutdated(now)) this.end(table);
      else if (table.takenSeats < takenSeats) this.pushToAll(table, 'leave');
      else if (hasChanged) this.pushToTable(table, 'move');
    }
  }

  stopTimer(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  private end(table: Table): void {
    table.refundStakes();
    // Can happen during the loop in tick: a Map allows deleting the current entry while it is
    // iterated.
    this.tables.delete(table.id);
    if (!this.tables.size) this.stopTimer();
    this.pushToAll(table, 'ended');
  }

  private pushToAll({ id: gameId, room, rules: { kind } }: Table, type: string): void {
    room.push('GAME_EVENT', { gameId, kind, type });
  }

  /** Sends the current state to everybody at the table, so that clients needn't request it after each move. */
  private pushToTable(table: Table, type: string): void {
    const { id: gameId, room } = table;
    const event = { gameId, kind: table.rules.kind, type, game: table };
    room.push('GAME_EVENT', event, ({ nameId }) => table.roleOf(nameId) !== '');
  }

  /** Notifies the rest of the room, but only that the list of tables has changed. */
  private pushToOthers(table: Table, type: string): void {
    const { id: gameId, room } = table;
    const event = { gameId, kind: table.rules.kind, type };
    room.push('GAME_EVENT', event, ({ nameId }) => table.roleOf(nameId) === '');
  }

  private freeId(): string {
    // Draws from 1000 to 999999, and again if a table already has that number.
    const id = String(randomInt(1000, 1_000_000));
    return this.tables.has(id) ? this.freeId() : id;
  }
}
