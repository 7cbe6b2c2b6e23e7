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
const JITTER_MS = 700;
/**
 * A server or network that comes and goes is not stormed with attempts. They follow each other so soon
 * only as long as the outage is young, and no server has a part in it.
 */
const MIN_RETRY_GAP_MS = 3000;
/** For those whom the server has put out, though their connection stands: each time twice as long, up to this. */
const MAX_REJOIN_DELAY_MS = 60_000;
/** After a visit as long as this, it begins anew. */
const REJOIN_DELAY_RESET_MS = 300_000;
const CONNECTION_CHECK_MS = 4000;
const MIN_SYNC_GAP_MS = 3500;
const LEAVE_TIMEOUT_MS = 5000;

type RefusalCause =
  /** Nobody has told. */
  | 'unknown'
  /** The phone gets through to nobody, not even to the gateway. */
  | 'unreachable'
  /** The server says that the room is full now, for example. */
  | 'temporary'
  /** It says that the user is banned, for example. */
  | 'permanent';

/** An entry that has led neither inside nor to the door. */
export interface Refusal {
  readonly kind: 'refused';
  readonly cause: RefusalCause;
  /** Why, for the user. */
  readonly message: string;
  readonly needsNamePassword?: boolean;
}

/** What becomes of an entry. */
export type EntryResult = Inside | AtDoor | Refusal;

/** What the stay asks of the engine. None of it ever rejects. */
export interface RoomEngine {
  readonly isConnected: boolean;
  /** Called when the current connection is lost. */
  onConnectionLost: (() => void) | null;
  /** Where the open connection has the user, undefined when it is gone. */
  joinStateIn(roomNumber: string): Inside | AtDoor | undefined;
  enterRoom(nameId: number, nickname: string, roomNumber: string): Promise<EntryResult>;
  returnToRoom(nameId: number, nickname: string, roomNumber: string): Promise<EntryResult>;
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
  private networkType: string | null = null;
  private isAttemptRunning = false;
  /** There is another network since the running attempt began. */
  private isRetryRequested = false;
  private attempts = 0;
  private lastAttemptAt = Number.NEGATIVE_INFINITY;
  private lastCountedAt = Number.NEGATIVE_INFINITY;
  private retryTimer: Timer | null = null;
  private insideSince = Number.NEGATIVE_INFINITY;
  private rejoinDelay = 0;
  private isWatching = false;
  private leaving: Promise<void> | null = null;
  private lastSyncAt = Number.NEGATIVE_INFINITY;
  private readonly scope = new Scope();

  constructor(private readonly engine: RoomEngine) {
    const { room, scope } = this;
    scope.addCleanup(
      reaction(
        () => room.joinState,
        (joinState, before) => this.onJoinStateChange(joinState, before),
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
    const isRejoining = room.joinState.kind === 'cut off';
    if (!room.number.trim() || !model.ownNickname.trim()) {
      return this.markKeptOut({ why: 'refused', words: tr('room_name_or_number_empty') });
    }
    await persistedStay.begin(isRejoining);
    if (scope.ended) return;
    if (!room.isActivePage) return this.markKeptOut({ why: 'elsewhere' });
    await this.attempt(isRejoining ? this.tryToRejoin() : engine.enterRoom(...identity()));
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
      void (await Promise.all([this.sendLeave(joinState), persistedStay.flush()]));
    this.leaving ??= Promise.race([done(), sleep(platform.clock, LEAVE_TIMEOUT_MS)]);
    return this.leaving;
  }

  /** The connection or the network under it is gone. */
  markCutOff(): void {
    const now = this.networkType === '' ? 'without a network' : 'trying';
    if (!this.scope.ended) changeJoinState({ type: 'connection lost', now }, this.room);
  }

  /** Tries to get back at once; after the last attempt it begins anew. */
  tryAgain(): void {
    if (this.hasGivenUp) {
      this.attempts = 0;
      this.lastCountedAt = Number.NEGATIVE_INFINITY;
    }
    void this.reconnect();
  }

  /** Brings the members up to date; several calls in a row ask once, unless forced. */
  async syncPresence(force: boolean): Promise<void> {
    const isTooSoon = timeSince(platform.clock, this.lastSyncAt) < MIN_SYNC_GAP_MS;
    if (this.room.joinState.kind !== 'inside' || (isTooSoon && !force)) return;
    this.lastSyncAt = platform.clock.now();
    const reason = force ? 'forced_sync' : 'soft_sync';
    await this.engine.refreshPresence(reason, this.room.number.trim());
  }

  /** What follows from where the user stands, whoever has said so. */
  private onJoinStateChange(joinState: JoinState, before: JoinState): void {
    // So that what somebody reports from a bad network can be followed.
    if (joinState.kind !== before.kind) console.info(`[Room] ${joinState.kind}`);
    if (this.room.isStaying && wasInside(joinState)) this.watchConnection();
    switch (joinState.kind) {
      case 'entering':
      case 'at the door':
      case 'leaving':
        break;
      case 'inside':
        this.onInside(before);
        break;
      case 'cut off':
        if (before.kind !== 'cut off') this.onConnectionLost();
        break;
      case 'outside':
      case 'out':
        if (joinState.reason) this.onKeptOut(joinState.reason);
        break;
      default:
        joinState satisfies never;
    }
  }

  private markKeptOut(reason: Reason): void {
    changeJoinState({ type: 'kept out', reason }, this.room);
  }

  private onKeptOut(reason: Reason): void {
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
    this.lastCountedAt = Number.NEGATIVE_INFINITY;
    this.insideSince = platform.clock.now();
    const isFirst = !wasInside(before) || (before.kind === 'cut off' && before.now === 'returning');
    if (isFirst) return;
    appendReconnectNotice();
    void this.catchUp();
  }

  private onConnectionLost(): void {
    const { engine, networkType } = this;
    const isConnectionUp = engine.isConnected && networkType !== '';
    engine.cutOff();
    this.retryIn(Math.random() * JITTER_MS + (isConnectionUp ? this.nextRejoinDelay() : 0));
  }

  private nextRejoinDelay(): number {
    const wasLongInside = timeSince(platform.clock, this.insideSince) > REJOIN_DELAY_RESET_MS;
    const delay = wasLongInside ? 0 : this.rejoinDelay;
    this.rejoinDelay = Math.min(Math.max(2 * delay, MIN_RETRY_GAP_MS), MAX_REJOIN_DELAY_MS);
    return delay;
  }

  private async sendLeave(joinState: JoinState): Promise<void> {
    const { engine, room } = this;
    const roomNumber = room.number.trim();
    // What ends with the stay, such as a call, says so first: from outside the room nobody would hear it.
    if (wasInside(joinState)) await Promise.resolve();
    const canReturn =
      joinState.kind === 'cut off' && wasInside(joinState) && this.networkType !== '';
    if (canReturn && !this.hasGivenUp) {
      const result = await engine.returnToRoom(...identity());
      if (result.kind === 'refused') return;
    }
    await engine.leaveRoom(roomNumber);
  }

  private watchConnection(): void {
    if (this.isWatching) return;
    this.isWatching = true;
    const { scope, engine } = this;
    scope.addCleanup(showOnLockScreen());
    scope.addCleanup(platform.connectivity.onChange((reading) => this.applyNetwork(reading)));
    scope.addCleanup(
      reaction(
        () => model.isAppInForeground,
        (visible) => void (visible && this.retryNow()),
      ),
    );
    scope.every(CONNECTION_CHECK_MS, () => {
      if (!engine.isConnected) this.markCutOff();
    });
    void platform.connectivity.check().then((reading) => this.applyNetwork(reading));
  }

  private applyNetwork(reading: ConnectivityReading): void {
    if (this.scope.ended) return;
    const previous = this.networkType;
    this.networkType = networkTypeOf(reading);
    this.updateReconnectPhase();
    if (this.networkType === '') this.markCutOff();
    else if (previous !== null && previous !== this.networkType) void this.retryNow();
  }

  /** The user is looking again, or there is another network: no more waiting. */
  private async retryNow(): Promise<void> {
    await this.verifyConnection();
    void this.reconnect();
  }

  /** Finds out whether the connection has survived a change around it. */
  private async verifyConnection(): Promise<void> {
    const { engine, room, scope } = this;
    const isAlive = await engine.probeConnection();
    if (scope.ended) return;
    const confirmed = engine.joinStateIn(room.number);
    if (!isAlive) this.markCutOff();
    else if (room.joinState.kind === 'inside') void this.catchUp();
    else if (room.joinState.kind === 'cut off' && confirmed && !this.isAttemptRunning) {
      changeJoinState({ type: 'confirmed', joinState: confirmed }, room);
    }
  }

  private async reconnect(): Promise<void> {
    if (this.scope.ended || this.room.joinState.kind !== 'cut off' || this.hasGivenUp) return;
    this.isRetryRequested = this.isAttemptRunning;
    if (this.isAttemptRunning) return;
    this.retryTimer?.cancel();
    const remaining = MIN_RETRY_GAP_MS - timeSince(platform.clock, this.lastAttemptAt);
    if (remaining > 0) {
      this.retryIn(remaining);
      return;
    }
    this.lastAttemptAt = platform.clock.now();
    this.countAttempt();
    await this.attempt(this.tryToRejoin());
  }

  private retryIn(milliseconds: number): void {
    this.retryTimer = this.scope.after(milliseconds, () => void this.reconnect());
    this.updateReconnectPhase();
  }

  /** Attempts ahead of their time don't bring the end of the outage nearer. */
  private countAttempt(): void {
    if (timeSince(platform.clock, this.lastCountedAt) < RETRY_MS - 2 * JITTER_MS) return;
    this.lastCountedAt = platform.clock.now();
    this.attempts += 1;
  }

  private get hasGivenUp(): boolean {
    return this.attempts >= MAX_RECONNECT_ATTEMPTS && !this.isAttemptRunning;
  }

  /** Says how it stands with the way back. What the server has said holds until it says something else. */
  private updateReconnectPhase(message?: string): void {
    const { room, networkType, isAttemptRunning, attempts } = this;
    const { joinState } = room;
    if (joinState.kind !== 'cut off') return;
    let phase: CutOff['now'] = isAttemptRunning ? 'trying' : 'waiting';
    if (this.hasGivenUp) phase = 'given up';
    else if (networkType === '') phase = 'without a network';
    else if (isAttemptRunning && attempts === 0) phase = 'returning';
    const progress = { now: phase, attempts, words: message ?? joinState.words };
    changeJoinState({ type: 'reconnecting', ...progress }, room);
  }

  private async attempt(entry: Promise<EntryResult>): Promise<void> {
    this.isAttemptRunning = true;
    this.updateReconnectPhase();
    const result = await entry;
    this.isAttemptRunning = false;
    if (!this.scope.ended) this.applyResult(result);
  }

  /** One attempt counts also without a network: so an outage ends after the same time. */
  private async tryToRejoin(): Promise<EntryResult> {
    const { engine, scope } = this;
    this.networkType = networkTypeOf(await platform.connectivity.check());
    this.updateReconnectPhase();
    if (this.networkType === '' || scope.ended) return NOT_ATTEMPTED;
    // A connection that only looks open would be taken for the way back.
    if (engine.isConnected) await engine.probeConnection();
    return scope.ended ? NOT_ATTEMPTED : engine.returnToRoom(...identity());
  }

  private applyResult(result: EntryResult): void {
    const { room } = this;
    if (result.kind !== 'refused') {
      changeJoinState({ type: 'confirmed', joinState: result }, room);
      return;
    }
    const { cause, message, needsNamePassword } = result;
    if (room.joinState.kind !== 'cut off' || cause === 'permanent') {
      this.markKeptOut({ why: 'refused', words: message, needsNamePassword });
      return;
    }
    this.updateReconnectPhase(this.networkType !== '' && cause === 'temporary' ? message : '');
    if (!this.hasGivenUp) this.retryIn(this.isRetryRequested ? 0 : this.retryDelay(cause));
  }

  private retryDelay(cause: RefusalCause): number {
    if (this.attempts > 1) return RETRY_MS;
    const jitter = Math.random() * JITTER_MS;
    return cause === 'unreachable' ? MIN_RETRY_GAP_MS + jitter : RETRY_MS - JITTER_MS - jitter;
  }

  /** Exchanges with the server what both missed. */
  private async catchUp(): Promise<void> {
    const { engine } = this;
    await this.syncPresence(true);
    await engine.pullPrivateMessages(100);
  }
}

const NOT_ATTEMPTED: Refusal = { kind: 'refused', cause: 'unknown', message: '' };

function identity(): [nameId: number, nickname: string, roomNumber: string] {
  return [model.ownNameId, model.ownNickname, model.room.number];
}

function networkTypeOf(reading: ConnectivityReading): string {
  return [...new Set(reading)]
    .filter((kind) => kind !== 'none')
    .sort()
    .join('|');
}
