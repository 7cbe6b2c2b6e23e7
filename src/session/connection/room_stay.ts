import { autorun, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import {
  type AtDoor,
  type CutOff,
  type Inside,
  isRemoval,
  type JoinState,
  type Reason,
  wasInside,
} from '../../model/join_state';
import { model } from '../../model/model';
import { sleep, type Timer, timeSince } from '../../platform/clock';
import type { ConnectivityReading } from '../../platform/connectivity';
import { platform } from '../../platform/platform';
import { sendWaitingMessages } from '../chat/outbox';
import { changeJoinState } from '../join_state_changes';
import { persistedStay } from '../persistence/persisted_stay';
import { Scope } from '../scope';
import { appendReconnectNotice } from '../system_lines';
import { showOnLockScreen } from './lock_screen_display';
import { persistedPlace } from './persisted_place';

export const MAX_RECONNECT_ATTEMPTS = 200;

const RETRY_MS = 15_000;
/**
 * Phones that have lost a server at once don't come back in step, which would bring it down again: by so much
 * their first attempts differ, and by so much more the second ones.
 */
const SPREAD_MS = 700;
/**
 * A server or network that comes and goes is not stormed with attempts. They follow each other so soon
 * only as long as the outage is young, and no server has a part in it.
 */
const SHORTEST_RETRY_GAP_MS = 3000;
/** For those whom the server has put out, though their connection stands: each time twice as long, up to this. */
const LONGEST_OUTSIDE_MS = 60_000;
/** After a visit as long as this, it begins anew. */
const LONG_VISIT_MS = 300_000;
const WATCH_MS = 4000;
const SHORTEST_SYNC_GAP_MS = 3500;
const LONGEST_GOODBYE_MS = 5000;

type Obstacle =
  /** Nobody has told. */
  | 'unknown'
  /** The phone gets through to nobody, not even to the gateway. */
  | 'no way'
  /** The server says that the room is full now, for example. */
  | 'passing'
  /** It says that the user is banned, for example. */
  | 'lasting';

/** An entry that has led neither inside nor to the door. */
export interface Refusal {
  readonly kind: 'refused';
  readonly obstacle: Obstacle;
  /** Why, for the user. */
  readonly words: string;
  readonly needsNamePassword?: boolean;
}

/** What becomes of an entry. */
export type EntryAnswer = Inside | AtDoor | Refusal;

/** What the stay asks of the engine. None of it ever rejects. */
export interface RoomEngine {
  readonly isConnected: boolean;
  /** Called when the current connection is lost. */
  onConnectionLost: (() => void) | null;
  /** Where the open connection has the user, undefined when it is gone. */
  joinStateIn(roomNumber: string): Inside | AtDoor | undefined;
  enterRoom(nameId: number, nickname: string, roomNumber: string): Promise<EntryAnswer>;
  returnToRoom(nameId: number, nickname: string, roomNumber: string): Promise<EntryAnswer>;
  /** The connection may be gone: only what can wait goes out until a probe has found it. */
  cutOff(): void;
  /** False when the connection is gone, at the latest with this call. */
  probeConnection(): Promise<boolean>;
  leaveRoom(roomNumber: string): Promise<boolean>;
  close(): Promise<void>;
  refreshPresence(reason: string, roomNumber: string): Promise<void>;
  pullPrivateMessages(limit: number): Promise<void>;
}

/**
 * One entry into the current room and all that follows from it. Whoever has got into the room, or to its
 * door, gets a lost connection back: a stay ends when the user leaves the room in which they are, or is out
 * of it for good. All else passes, whatever the server calls it.
 *
 *     entering ─┬─> at the door ──> inside <──> cut off
 *               └──────────────────────^
 *
 * Whoever learns something of it says so to `changeJoinState`: the server's messages, another page, or the
 * stay itself, which follows what comes of it. An entry that fails leads outside; a stay that is over, out.
 */
export class RoomStay {
  private readonly room = model.room;
  /** The kinds of connection that the phone has, "" without any; null until it has told. */
  private route: string | null = null;
  private isTrying = false;
  /** There is another network since the running attempt began. */
  private outdated = false;
  private attempts = 0;
  private triedAt = Number.NEGATIVE_INFINITY;
  private countedAt = Number.NEGATIVE_INFINITY;
  private retry: Timer | null = null;
  private insideSince = Number.NEGATIVE_INFINITY;
  private pauseOutside = 0;
  private isWatched = false;
  private goodbye: Promise<void> | null = null;
  private lastSyncAt = Number.NEGATIVE_INFINITY;
  private readonly scope = new Scope();

  constructor(private readonly engine: RoomEngine) {
    const { room, scope } = this;
    scope.addCleanup(
      reaction(
        () => room.joinState,
        (joinState, before) => this.applyJoinState(joinState, before),
      ),
    );
    // A reload leads back here, be it to the room or to its door.
    scope.addCleanup(autorun(() => void (room.isStaying && persistedPlace.keep())));
    scope.addCleanup(() => void persistedPlace.forget());
  }

  /** Ends everything that the stay would still do by itself. */
  end(): void {
    this.scope.end();
  }

  /**
   * Enters the room, or goes on there: whoever is cut off comes back as after a lost connection, perhaps on
   * a network as bad as before.
   */
  async begin(): Promise<void> {
    const { room, scope, engine } = this;
    const isBack = room.joinState.kind === 'cut off';
    if (!room.number.trim() || !model.ownNickname.trim()) {
      return this.markKeptOut({ why: 'refused', words: tr('room_name_or_number_empty') });
    }
    await persistedStay.begin(isBack);
    if (scope.ended) return;
    if (!room.isActivePage) return this.markKeptOut({ why: 'elsewhere' });
    await this.attempt(isBack ? this.tryToReturn() : engine.enterRoom(...identity()));
  }

  /**
   * Tells the server once that the user leaves, for which a lost connection is opened again. On a
   * bad network the user doesn't wait for it to the end.
   */
  sayGoodbye(): Promise<void> {
    this.end();
    const { room } = this;
    const { joinState } = room;
    changeJoinState({ type: 'leaving' }, room);
    // Where they leave for now, all that they have is there when they come again.
    const done = async () =>
      void (await Promise.all([this.leave(joinState), persistedStay.flush()]));
    this.goodbye ??= Promise.race([done(), sleep(platform.clock, LONGEST_GOODBYE_MS)]);
    return this.goodbye;
  }

  /** The connection or the network under it is gone. */
  markCutOff(): void {
    const now = this.route === '' ? 'without a network' : 'trying';
    if (!this.scope.ended) changeJoinState({ type: 'connection lost', now }, this.room);
  }

  /** Tries to get back at once; after the last attempt it begins anew. */
  tryAgain(): void {
    if (this.hasGivenUp) {
      this.attempts = 0;
      this.countedAt = Number.NEGATIVE_INFINITY;
    }
    void this.reconnect();
  }

  /** Brings the members up to date; several calls in a row ask once, unless forced. */
  async syncPresence(force: boolean): Promise<void> {
    const isEarly = timeSince(platform.clock, this.lastSyncAt) < SHORTEST_SYNC_GAP_MS;
    if (this.room.joinState.kind !== 'inside' || (isEarly && !force)) return;
    this.lastSyncAt = platform.clock.now();
    const reason = force ? 'forced_sync' : 'soft_sync';
    await this.engine.refreshPresence(reason, this.room.number.trim());
  }

  /** What follows from where the user stands, whoever has said so. */
  private applyJoinState(joinState: JoinState, before: JoinState): void {
    // So that what somebody reports from a bad network can be followed.
    if (joinState.kind !== before.kind) console.info(`[Room] ${joinState.kind}`);
    if (this.room.isStaying && wasInside(joinState)) this.watch();
    switch (joinState.kind) {
      case 'entering':
      case 'at the door':
      case 'leaving':
        break;
      case 'inside':
        this.onInside(before);
        break;
      case 'cut off':
        if (before.kind !== 'cut off') this.onCutOff();
        break;
      case 'outside':
      case 'out':
        if (joinState.reason) this.onOut(joinState.reason);
        break;
      default:
        joinState satisfies never;
    }
  }

  private markKeptOut(reason: Reason): void {
    changeJoinState({ type: 'kept out', reason }, this.room);
  }

  private onOut(reason: Reason): void {
    this.end();
    if (isRemoval(reason)) {
      // The connection stays, over which they take leave of whoever they talked to.
      void persistedStay.forget();
      return;
    }
    void this.engine.close();
    sendWaitingMessages();
  }

  /** They are inside, for the first time or again. */
  private onInside(before: JoinState): void {
    this.attempts = 0;
    this.countedAt = Number.NEGATIVE_INFINITY;
    this.insideSince = platform.clock.now();
    const isFirst = !wasInside(before) || (before.kind === 'cut off' && before.now === 'returning');
    if (isFirst) return;
    appendReconnectNotice();
    void this.catchUp();
  }

  private onCutOff(): void {
    const { engine, route } = this;
    const isPutOut = engine.isConnected && route !== '';
    engine.cutOff();
    this.retryIn(Math.random() * SPREAD_MS + (isPutOut ? this.nextPauseOutside() : 0));
  }

  private nextPauseOutside(): number {
    const isLong = timeSince(platform.clock, this.insideSince) > LONG_VISIT_MS;
    const pause = isLong ? 0 : this.pauseOutside;
    this.pauseOutside = Math.min(Math.max(2 * pause, SHORTEST_RETRY_GAP_MS), LONGEST_OUTSIDE_MS);
    return pause;
  }

  private async leave(joinState: JoinState): Promise<void> {
    const { engine, room } = this;
    const roomNumber = room.number.trim();
    // What ends with the stay, such as a call, says so first: from outside the room nobody would hear it.
    if (wasInside(joinState)) await Promise.resolve();
    const canReturn = joinState.kind === 'cut off' && wasInside(joinState) && this.route !== '';
    if (canReturn && !this.hasGivenUp) {
      const answer = await engine.returnToRoom(...identity());
      if (answer.kind === 'refused') return;
    }
    await engine.leaveRoom(roomNumber);
  }

  private watch(): void {
    if (this.isWatched) return;
    this.isWatched = true;
    const { scope, engine } = this;
    scope.addCleanup(showOnLockScreen());
    scope.addCleanup(platform.connectivity.onChange((reading) => this.applyNetwork(reading)));
    scope.addCleanup(
      reaction(
        () => model.isAppInForeground,
        (visible) => void (visible && this.tryAtOnce()),
      ),
    );
    scope.every(WATCH_MS, () => {
      if (!engine.isConnected) this.markCutOff();
    });
    void platform.connectivity.check().then((reading) => this.applyNetwork(reading));
  }

  private applyNetwork(reading: ConnectivityReading): void {
    if (this.scope.ended) return;
    const before = this.route;
    this.route = routeOf(reading);
    this.updateReconnectPhase();
    if (this.route === '') this.markCutOff();
    else if (before !== null && before !== this.route) void this.tryAtOnce();
  }

  /** The user is looking again, or there is another network: no more waiting. */
  private async tryAtOnce(): Promise<void> {
    await this.verify();
    void this.reconnect();
  }

  /** Finds out whether the connection has survived a change around it. */
  private async verify(): Promise<void> {
    const { engine, room, scope } = this;
    const isAlive = await engine.probeConnection();
    if (scope.ended) return;
    const place = engine.joinStateIn(room.number);
    if (!isAlive) this.markCutOff();
    else if (room.joinState.kind === 'inside') void this.catchUp();
    else if (room.joinState.kind === 'cut off' && place && !this.isTrying) {
      changeJoinState({ type: 'placed', place }, room);
    }
  }

  private async reconnect(): Promise<void> {
    if (this.scope.ended || this.room.joinState.kind !== 'cut off' || this.hasGivenUp) return;
    this.outdated = this.isTrying;
    if (this.isTrying) return;
    this.retry?.cancel();
    const rest = SHORTEST_RETRY_GAP_MS - timeSince(platform.clock, this.triedAt);
    if (rest > 0) {
      this.retryIn(rest);
      return;
    }
    this.triedAt = platform.clock.now();
    this.count();
    await this.attempt(this.tryToReturn());
  }

  private retryIn(milliseconds: number): void {
    this.retry = this.scope.after(milliseconds, () => void this.reconnect());
    this.updateReconnectPhase();
  }

  /** Attempts ahead of their time don't bring the end of the outage nearer. */
  private count(): void {
    if (timeSince(platform.clock, this.countedAt) < RETRY_MS - 2 * SPREAD_MS) return;
    this.countedAt = platform.clock.now();
    this.attempts += 1;
  }

  private get hasGivenUp(): boolean {
    return this.attempts >= MAX_RECONNECT_ATTEMPTS && !this.isTrying;
  }

  /** Says how it stands with the way back. What the server has said holds until it says something else. */
  private updateReconnectPhase(words?: string): void {
    const { room, route, isTrying, attempts } = this;
    const { joinState } = room;
    if (joinState.kind !== 'cut off') return;
    let now: CutOff['now'] = isTrying ? 'trying' : 'waiting';
    if (this.hasGivenUp) now = 'given up';
    else if (route === '') now = 'without a network';
    else if (isTrying && attempts === 0) now = 'returning';
    const news = { now, attempts, words: words ?? joinState.words };
    changeJoinState({ type: 'on the way back', ...news }, room);
  }

  private async attempt(entry: Promise<EntryAnswer>): Promise<void> {
    this.isTrying = true;
    this.updateReconnectPhase();
    const answer = await entry;
    this.isTrying = false;
    if (!this.scope.ended) this.applyAnswer(answer);
  }

  /** One attempt counts also without a network: so an outage ends after the same time. */
  private async tryToReturn(): Promise<EntryAnswer> {
    const { engine, scope } = this;
    this.route = routeOf(await platform.connectivity.check());
    this.updateReconnectPhase();
    if (this.route === '' || scope.ended) return UNTRIED;
    // A connection that only looks open would be taken for the way back.
    if (engine.isConnected) await engine.probeConnection();
    return scope.ended ? UNTRIED : engine.returnToRoom(...identity());
  }

  private applyAnswer(answer: EntryAnswer): void {
    const { room } = this;
    if (answer.kind !== 'refused') {
      changeJoinState({ type: 'placed', place: answer }, room);
      return;
    }
    const { obstacle, words, needsNamePassword } = answer;
    if (room.joinState.kind !== 'cut off' || obstacle === 'lasting') {
      this.markKeptOut({ why: 'refused', words, needsNamePassword });
      return;
    }
    this.updateReconnectPhase(this.route !== '' && obstacle === 'passing' ? words : '');
    if (!this.hasGivenUp) this.retryIn(this.outdated ? 0 : this.pause(obstacle));
  }

  private pause(obstacle: Obstacle): number {
    if (this.attempts > 1) return RETRY_MS;
    const spread = Math.random() * SPREAD_MS;
    return obstacle === 'no way' ? SHORTEST_RETRY_GAP_MS + spread : RETRY_MS - SPREAD_MS - spread;
  }

  /** Exchanges with the server what both missed. */
  private async catchUp(): Promise<void> {
    const { engine } = this;
    await this.syncPresence(true);
    await engine.pullPrivateMessages(100);
  }
}

const UNTRIED: Refusal = { kind: 'refused', obstacle: 'unknown', words: '' };

function identity(): [nameId: number, nickname: string, roomNumber: string] {
  return [model.ownNameId, model.ownNickname, model.room.number];
}

function routeOf(reading: ConnectivityReading): string {
  return [...new Set(reading)]
    .filter((kind) => kind !== 'none')
    .sort()
    .join('|');
}
