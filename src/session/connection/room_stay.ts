import { autorun, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import {
  type AtDoor,
  type CutOff,
  type ExclusionReason,
  type Inside,
  isRemoval,
  type JoinState,
  type MissingProof,
  wasInside,
} from '../../model/join_state';
import { model } from '../../model/model';
import { type Timer, timeSince } from '../../platform/clock';
import type { ConnectivityReading } from '../../platform/connectivity';
import { platform } from '../../platform/platform';
import { tryWithTimeout } from '../../platform/try_with_timeout';
import { sendWaitingMessages } from '../chat/outbox';
import { changeJoinState } from '../join_state_changes';
import { appendReconnectEvent } from '../non_message_lines';
import { persistedStay } from '../persistence/persisted_stay';
import { Scope } from '../scope';
import { showOnLockScreen } from './lock_screen_display';
import { persistedTab } from './persisted_tab';

export const MAX_RECONNECT_ATTEMPTS = 200;

const RETRY_MS = 15_000;
/**
 * Jitter for the first attempts of an outage, so that phones that lost a server at the same moment don't
 * all reconnect at once and bring it down again.
 */
const JITTER_MS = 700;
/**
 * The minimum time between attempts, so that a flapping server or network isn't flooded with them. Also the
 * retry delay at the start of an outage while even the gateway is unreachable.
 */
const MIN_RETRY_GAP_MS = 3000;
/**
 * The maximum delay before rejoining when the server drops the user from the room although the connection
 * is up. The delay doubles each time.
 */
const MAX_REJOIN_DELAY_MS = 60_000;
/** Once the user has been in the room this long, the delay before rejoining is reset to 0. */
const REJOIN_DELAY_RESET_MS = 300_000;
const CONNECTION_CHECK_MS = 4000;
const MIN_SYNC_GAP_MS = 3500;
const LEAVE_TIMEOUT_MS = 5000;
/** Longer, because messages that aren't saved in this time are lost. */
const SAVE_TIMEOUT_MS = 15_000;

type RefusalCause =
  /** No reason is known, for example after a timeout. */
  | 'unknown'
  /** Not even the gateway can be reached. */
  | 'unreachable'
  /** The server rejects the user temporarily, for example because the room is full. */
  | 'temporary'
  /** The server rejects the user permanently, for example because of a ban. */
  | 'permanent';

/** A failed attempt: the user got neither into the room nor to its door. */
export interface Refusal {
  readonly kind: 'refused';
  readonly cause: RefusalCause;
  /** The reason, shown to the user; "" for none. */
  readonly message: string;
  readonly missing?: MissingProof | undefined;
}

export type EntryResult = Inside | AtDoor | Refusal;

/** What `RoomStay` needs from the engine. None of the methods rejects. */
export interface RoomEngine {
  readonly isConnected: boolean;
  /** Called when the current connection is lost. */
  onConnectionLost: (() => void) | null;
  /** Whether the user is in the room or at its door over the open connection; undefined if neither. */
  joinStateIn(roomNumber: string): Inside | AtDoor | undefined;
  enterRoom(nameId: number, nickname: string, roomNumber: string): Promise<EntryResult>;
  returnToRoom(nameId: number, nickname: string, roomNumber: string): Promise<EntryResult>;
  /**
   * Marks the connection as possibly lost. Until a probe succeeds, only messages that can safely arrive
   * late are sent.
   */
  markPossiblyLost(): void;
  /** Checks whether the connection works. If it doesn't, it is closed by the time this resolves. */
  probeConnection(): Promise<boolean>;
  leaveRoom(roomNumber: string): Promise<boolean>;
  close(): Promise<void>;
  refreshPresence(reason: string, roomNumber: string): Promise<void>;
  pullPrivateMessages(limit: number): Promise<void>;
}

/**
 * A stay in the current room, from the attempt to enter until its end. Once the user has reached the
 * room or its door, the stay ends only when the user leaves, continues it in another tab or on another
 * device, or is permanently rejected or removed. After any other problem it reconnects, whatever the
 * server calls the problem.
 *
 *     entering ─┬─> at the door ──> inside <──> cut off
 *               └──────────────────────^
 *
 * All state changes go through `changeJoinState`, whether the server, another tab or the stay has caused
 * them. The stay then reacts to the new state. The state is 'outside' after a failed entry, and 'out'
 * after the end of a stay.
 */
export class RoomStay {
  private readonly room = model.room;
  /** The kinds of network that the phone is on, such as "wifi"; "" for none, null before the first reading. */
  private networkType: string | null = null;
  private isAttemptRunning = false;
  /**
   * Whether another attempt was requested during the current one, for example because the network had
   * changed. If the current attempt fails, the next one starts immediately.
   */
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
    // Saved so that a reload returns to the room or its door.
    scope.addCleanup(autorun(() => void (room.isStaying && persistedTab.save())));
    scope.addCleanup(() => void persistedTab.remove());
  }

  /** Stops reconnecting and everything else that the stay does automatically. */
  end(): void {
    this.scope.end();
  }

  /**
   * Enters the room, or rejoins it if the state is 'cut off'. Rejoining is retried as after a lost
   * connection, since the network may still be bad.
   */
  async begin(): Promise<void> {
    const { room, scope, engine } = this;
    const isRejoining = room.joinState.kind === 'cut off';
    if (!room.number.trim() || !model.ownNickname.trim()) {
      return this.markKeptOut({ why: 'refused', message: tr('room_name_or_number_empty') });
    }
    await persistedStay.begin(isRejoining);
    if (scope.ended) return;
    if (!room.isActivePage) return this.markKeptOut({ why: 'elsewhere' });
    await this.attempt(isRejoining ? this.tryToRejoin() : engine.enterRoom(...identity()));
  }

  /**
   * Tells the server once that the user is leaving, and reconnects first if necessary. On a bad network,
   * this resolves before the server has been told.
   */
  leave(): Promise<void> {
    this.end();
    const { room } = this;
    const { joinState } = room;
    changeJoinState({ type: 'leaving' }, room);
    const finish = async () =>
      void (await Promise.all([
        tryWithTimeout(() => this.sendLeave(joinState), LEAVE_TIMEOUT_MS),
        // Saves the stay, too, in case the user leaves only temporarily.
        tryWithTimeout(() => persistedStay.flush(), SAVE_TIMEOUT_MS),
      ]));
    this.leaving ??= finish();
    return this.leaving;
  }

  /** Called when the connection or the network is lost. */
  markConnectionLost(): void {
    const phase = this.networkType === '' ? 'without a network' : 'trying';
    if (!this.scope.ended) changeJoinState({ type: 'connection lost', phase }, this.room);
  }

  /** Reconnects immediately. If all attempts were used up, the count starts again at 0. */
  tryAgain(): void {
    if (this.hasGivenUp) {
      this.attempts = 0;
      this.lastCountedAt = Number.NEGATIVE_INFINITY;
    }
    void this.reconnect();
  }

  /** Refreshes the member list. Unless forced, calls in quick succession send only one request. */
  async syncPresence(force: boolean): Promise<void> {
    const isTooSoon = timeSince(platform.clock, this.lastSyncAt) < MIN_SYNC_GAP_MS;
    if (this.room.joinState.kind !== 'inside' || (isTooSoon && !force)) return;
    this.lastSyncAt = platform.clock.now();
    const reason = force ? 'forced_sync' : 'soft_sync';
    await this.engine.refreshPresence(reason, this.room.number.trim());
  }

  /** Reacts to every state change, whatever caused it. */
  private onJoinStateChange(joinState: JoinState, before: JoinState): void {
    // Logged to help trace problems that users on bad networks report.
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

  private markKeptOut(reason: ExclusionReason): void {
    changeJoinState({ type: 'kept out', reason }, this.room);
  }

  private onKeptOut(reason: ExclusionReason): void {
    this.end();
    if (isRemoval(reason)) {
      // The connection stays open, since the end of a private call, for example, still has to be sent.
      void persistedStay.remove();
      return;
    }
    void this.engine.close();
    sendWaitingMessages();
  }

  /** Called when the user has entered the room or returned to it. */
  private onInside(before: JoinState): void {
    this.attempts = 0;
    this.lastCountedAt = Number.NEGATIVE_INFINITY;
    this.insideSince = platform.clock.now();
    const isFirst =
      !wasInside(before) || (before.kind === 'cut off' && before.phase === 'returning');
    if (isFirst) return;
    appendReconnectEvent();
    void this.catchUp();
  }

  private onConnectionLost(): void {
    const { engine, networkType } = this;
    const isConnectionUp = engine.isConnected && networkType !== '';
    engine.markPossiblyLost();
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
    // Lets everything that ends with the stay, such as a call, send its last message first: the server
    // forwards nothing for users outside the room.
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
      if (!engine.isConnected) this.markConnectionLost();
    });
    void platform.connectivity.check().then((reading) => this.applyNetwork(reading));
  }

  private applyNetwork(reading: ConnectivityReading): void {
    if (this.scope.ended) return;
    const previous = this.networkType;
    this.networkType = networkTypeOf(reading);
    this.updateReconnectPhase();
    if (this.networkType === '') this.markConnectionLost();
    else if (previous !== null && previous !== this.networkType) void this.retryNow();
  }

  /**
   * Reconnects without waiting for the next scheduled attempt. Called when the user returns to the app or
   * the network changes.
   */
  private async retryNow(): Promise<void> {
    await this.verifyConnection();
    void this.reconnect();
  }

  /** Checks whether the connection has survived a network change or time in the background. */
  private async verifyConnection(): Promise<void> {
    const { engine, room, scope } = this;
    const isAlive = await engine.probeConnection();
    if (scope.ended) return;
    const confirmed = engine.joinStateIn(room.number);
    if (!isAlive) this.markConnectionLost();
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

  /**
   * Counts an attempt, unless it is an extra one between regular retries. Those must not use up the limit
   * early.
   */
  private countAttempt(): void {
    if (timeSince(platform.clock, this.lastCountedAt) < RETRY_MS - 2 * JITTER_MS) return;
    this.lastCountedAt = platform.clock.now();
    this.attempts += 1;
  }

  private get hasGivenUp(): boolean {
    return this.attempts >= MAX_RECONNECT_ATTEMPTS && !this.isAttemptRunning;
  }

  /** Updates the progress shown to the user. Without `message`, the server's last message stays. */
  private updateReconnectPhase(message?: string): void {
    const { room, networkType, isAttemptRunning, attempts } = this;
    const { joinState } = room;
    if (joinState.kind !== 'cut off') return;
    let phase: CutOff['phase'] = isAttemptRunning ? 'trying' : 'waiting';
    if (this.hasGivenUp) phase = 'given up';
    else if (networkType === '') phase = 'without a network';
    else if (isAttemptRunning && attempts === 0) phase = 'returning';
    const progress = { phase, attempts, message: message ?? joinState.message };
    changeJoinState({ type: 'reconnecting', ...progress }, room);
  }

  private async attempt(entry: Promise<EntryResult>): Promise<void> {
    this.isAttemptRunning = true;
    this.updateReconnectPhase();
    const result = await entry;
    this.isAttemptRunning = false;
    if (!this.scope.ended) this.applyResult(result);
  }

  /** Counts as an attempt even without a network, so that the app always gives up after the same time. */
  private async tryToRejoin(): Promise<EntryResult> {
    const { engine, scope } = this;
    this.networkType = networkTypeOf(await platform.connectivity.check());
    this.updateReconnectPhase();
    if (this.networkType === '' || scope.ended) return NOT_ATTEMPTED;
    // The connection may look open but be dead. Without this check, rejoining would seem to succeed.
    if (engine.isConnected) await engine.probeConnection();
    return scope.ended ? NOT_ATTEMPTED : engine.returnToRoom(...identity());
  }

  private applyResult(result: EntryResult): void {
    const { room } = this;
    if (result.kind !== 'refused') {
      changeJoinState({ type: 'confirmed', joinState: result }, room);
      return;
    }
    const { cause, message, missing } = result;
    if (room.joinState.kind !== 'cut off' || cause === 'permanent') {
      this.markKeptOut({ why: 'refused', message, missing });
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

  /** Fetches the current member list and any missed private messages. */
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
