import { autorun, makeAutoObservable, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomEntry } from '../../model/room_state';
import { sleep, type Timer, timeSince } from '../../platform/clock';
import type { ConnectivityReading } from '../../platform/connectivity';
import { platform } from '../../platform/platform';
import { sendWaitingMessages } from '../chat/outbox';
import { keptStay } from '../kept/kept_stay';
import { Scope } from '../scope';
import { appendReconnectNotice } from '../system_lines';
import { keptPlace } from './kept_place';
import { displayRoom } from './room_display';

export const MAX_RECONNECT_ATTEMPTS = 200;

const RETRY_MS = 15_000;
/** By so much the first waits differ: phones that have lost a server at once aren't back in step. */
const SPREAD_MS = 2000;
/**
 * A server or network that comes and goes is not stormed with attempts. They follow each other so soon
 * only as long as the outage is young, and no server has a part in it.
 */
const SHORTEST_RETRY_GAP_MS = 3000;
const WATCH_MS = 4000;
const SHORTEST_SYNC_GAP_MS = 3500;
const LONGEST_GOODBYE_MS = 5000;

/** What has kept the last entry from working. */
export type Obstacle =
  /** Nobody has told. */
  | 'unknown'
  /** The phone gets through to nobody, not even to the gateway. */
  | 'no way'
  /** The server says that the room is full now, for example. */
  | 'passing'
  /** It says that the user is banned, for example. */
  | 'lasting';

/** What the stay asks of the engine. None of it ever rejects. */
export interface RoomEngine {
  readonly isConnected: boolean;
  /** Why the last connection or entry failed. */
  readonly entryError: string;
  readonly obstacle: Obstacle;
  /** Called when the current connection is lost. */
  onConnectionLost: (() => void) | null;
  isInRoom(roomNumber: string): boolean;
  /** True once the user is in the room or waits at its door. */
  enterRoom(nameId: number, nickname: string, roomNumber: string): Promise<boolean>;
  returnToRoom(nameId: number, nickname: string, roomNumber: string): Promise<boolean>;
  /** The connection may be gone: only what can wait goes out until a probe has found it. */
  cutOff(): void;
  /** False when the connection is gone, at the latest with this call. */
  probeConnection(): Promise<boolean>;
  leaveRoom(roomNumber: string): Promise<boolean>;
  close(): Promise<void>;
  pauseOwnVoice(): void;
  resumeOwnVoice(): void;
  refreshPresence(reason: string, roomNumber: string): Promise<void>;
  pullPrivateMessages(limit: number): Promise<void>;
}

type Phase =
  /** The first connection is on its way. */
  | 'entering'
  | 'at_door'
  | 'inside'
  /** Connection or network are gone; attempts follow until one gets back in. */
  | 'lost'
  | 'exhausted'
  /** The door said no, or the server to who wasn't inside yet. */
  | 'refused'
  /** Another copy of the app, or another device, goes on under the same name. */
  | 'elsewhere'
  /** Kicked or banned: the screen stays, but nothing enters again. */
  | 'removed';

export type ConnectionStage =
  | 'idle'
  | 'connecting'
  | 'waiting_approval'
  | 'ready'
  | 'waiting_network'
  | 'reconnecting'
  | 'reconnect_wait'
  | 'reconnect_exhausted'
  | 'elsewhere'
  | 'error';

const STAGES: Readonly<Record<Exclude<Phase, 'lost'>, ConnectionStage>> = {
  entering: 'connecting',
  at_door: 'waiting_approval',
  inside: 'ready',
  exhausted: 'reconnect_exhausted',
  refused: 'error',
  elsewhere: 'elsewhere',
  removed: 'ready',
};

/**
 * One entry into the current room and all that follows from it. An entry that fails is over. Whoever has
 * got into the room, or to its door, gets a lost connection back: a stay ends when the user leaves the
 * room in which they are, or is out of it for good. All else passes, whatever the server calls it.
 *
 *     entering ─┬─> at_door ──> inside <──> lost <──> exhausted
 *               └──────────────────^
 *
 * The door may also hold somebody who comes back. Every phase can end in `refused`, `elsewhere` or
 * `removed`.
 */
export class RoomStay {
  phase: Phase = 'entering';
  /** Why the server let nobody in, or what the entry waits for. */
  private message = '';
  reconnectAttempt = 0;
  /** Whether the user was ever inside. */
  entered = false;

  /** The kinds of connection that the phone has, "" without any; null until it has told. */
  private route: string | null = null;
  private isPlaceKept = false;
  private reconnecting = false;
  /** There is another network since the running attempt began. */
  private outdated = false;
  private triedAt = Number.NEGATIVE_INFINITY;
  private countedAt = Number.NEGATIVE_INFINITY;
  private retry: Timer | null = null;
  private goodbye: Promise<void> | null = null;
  private lastSyncAt = Number.NEGATIVE_INFINITY;
  private readonly scope = new Scope();

  constructor(private readonly engine: RoomEngine) {
    makeAutoObservable<RoomStay, 'scope' | 'engine' | 'retry' | 'goodbye'>(this, {
      scope: false,
      engine: false,
      retry: false,
      goodbye: false,
    });
    const { room } = model;
    this.scope.own(() => void keptPlace.forget());
    // Who comes back by their own wish doesn't speak before they want to.
    this.scope.own(() => {
      room.ownTurn = null;
    });
    this.scope.own(
      reaction(
        () => room.entry,
        (entry) => this.applyEntry(entry),
      ),
    );
    // So that what somebody reports from a bad network can be followed.
    autorun(() => console.info(`[Room] ${this.phase}`));
  }

  get stage(): ConnectionStage {
    // The other page has ended.
    if (this.phase === 'elsewhere' && model.room.keptBy === 'nobody') return 'error';
    if (this.phase !== 'lost') return STAGES[this.phase];
    if (this.route === '') return 'waiting_network';
    return this.reconnecting ? 'reconnecting' : 'reconnect_wait';
  }

  /** Why the entry failed, or what it waits for; "" otherwise. */
  get reason(): string {
    if (this.stage !== 'elsewhere') return this.message;
    // A page that has slept hears of the other one only after the server's word.
    return tr(model.room.isKeptHere ? 'err_session_replaced' : 'room_open_elsewhere');
  }

  /** Whether the user is still to get into the room, for the first time or again. */
  get isOnWayIn(): boolean {
    return ['entering', 'at_door', 'lost', 'exhausted'].includes(this.phase);
  }

  /** Ends everything that the stay would still do by itself. */
  end(): void {
    this.scope.end();
  }

  /**
   * `isBack` who was inside, be it until the page was loaded anew or in another one. They come back as
   * after a lost connection, perhaps on a network as bad as before.
   */
  async enter(isBack: boolean): Promise<void> {
    const { room } = model;
    if (!room.number.trim() || !model.ownNickname.trim()) {
      this.refuse(tr('room_name_or_number_empty'));
      return;
    }
    if (isBack) this.keepPlace();
    await keptStay.begin(isBack);
    if (this.scope.ended) return;
    if (!room.isKeptHere) return this.refuse('', 'elsewhere');
    // Another page may take over again before the user is back in the room.
    if (room.entry === 'replaced' || room.entry === 'rejected') room.entry = 'joined';
    const accepted = await this.engine.enterRoom(...identity());
    if (this.scope.ended) return;
    if (accepted) {
      this.arrive();
    } else if (isBack && this.engine.obstacle !== 'lasting') {
      this.phase = 'lost';
      if (room.entry !== 'waiting') {
        this.entered = true;
        this.supervise();
      }
      void this.reconnect();
    } else {
      this.refuse(this.engine.entryError.trim() || tr('room_entry_error_generic'));
    }
  }

  /**
   * Tells the server once that the user leaves, for which a lost connection is opened again. On a
   * bad network the user doesn't wait for it to the end.
   */
  sayGoodbye(): Promise<void> {
    this.end();
    // The door may open on the way out, too.
    if (model.room.isStaying) model.room.entry = 'leaving';
    // Where they leave for now, all that they have is there when they come again.
    const done = async () => void (await Promise.all([this.leave(), keptStay.isWritten()]));
    this.goodbye ??= Promise.race([done(), sleep(platform.clock, LONGEST_GOODBYE_MS)]);
    return this.goodbye;
  }

  /** The connection or the network under it is gone. */
  lose(): void {
    if (this.scope.ended || !['inside', 'at_door'].includes(this.phase)) return;
    this.phase = 'lost';
    this.message = '';
    this.engine.cutOff();
    // It may last, and until it is over the user can't mute.
    this.engine.pauseOwnVoice();
    void this.reconnect();
  }

  /** Tries to get back at once; after the last attempt it begins anew. */
  tryAgain(): void {
    if (this.phase === 'exhausted') {
      this.phase = 'lost';
      this.reconnectAttempt = 0;
    }
    void this.reconnect();
  }

  /** Brings the members up to date; several calls in a row ask once, unless forced. */
  async syncPresence(force: boolean): Promise<void> {
    const isEarly = timeSince(platform.clock, this.lastSyncAt) < SHORTEST_SYNC_GAP_MS;
    if (this.phase !== 'inside' || (isEarly && !force)) return;
    this.lastSyncAt = platform.clock.now();
    const reason = force ? 'forced_sync' : 'soft_sync';
    await this.engine.refreshPresence(reason, model.room.number.trim());
  }

  /** The server says where the user stands, also without having been asked. */
  private applyEntry(entry: RoomEntry): void {
    if (entry === 'joined' && this.phase === 'at_door') {
      this.goInside();
    } else if (entry === 'rejected') {
      this.refuse(tr('err_room_entry_rejected'));
    } else if (entry === 'expired') {
      // Who was inside knocks again.
      if (this.entered) this.lose();
      else this.refuse(tr('room_entry_waiting_timeout'));
    } else if (entry === 'replaced') {
      this.refuse('', 'elsewhere');
    } else if (entry === 'removed') {
      this.phase = 'removed';
      this.end();
      void keptStay.forget();
    }
  }

  private async leave(): Promise<void> {
    const roomNumber = model.room.number.trim();
    // What ends with the stay, such as a call, says so first: from outside the room nobody would hear it.
    if (this.entered) await Promise.resolve();
    const isCutOff = this.entered && this.phase === 'lost' && this.route !== '';
    if (isCutOff && !(await this.engine.returnToRoom(...identity()))) return;
    await this.engine.leaveRoom(roomNumber);
  }

  /** A reload leads back here, be it to the room or to its door. */
  private keepPlace(): void {
    if (this.isPlaceKept) return;
    this.isPlaceKept = true;
    this.scope.own(autorun(() => void keptPlace.keep()));
  }

  private refuse(reason: string, phase: 'refused' | 'elsewhere' = 'refused'): void {
    this.phase = phase;
    this.message = reason;
    this.end();
    void this.engine.close();
    const { room } = model;
    room.refusal = reason;
    // The user's camera and call follow where they stand.
    if (room.isStaying) room.entry = 'rejected';
    sendWaitingMessages();
  }

  /** Takes over from the engine, which has got into the room or to its door. */
  private arrive(): void {
    this.keepPlace();
    if (this.engine.isInRoom(model.room.number)) {
      this.goInside();
    } else {
      this.phase = 'at_door';
      this.message = model.room.doorMessage || tr('info_room_entry_request_sent');
    }
  }

  private goInside(): void {
    this.phase = 'inside';
    this.message = '';
    if (this.entered) {
      this.reconnectAttempt = 0;
      appendReconnectNotice();
      this.engine.resumeOwnVoice();
      void this.catchUp();
    } else {
      this.entered = true;
      this.supervise();
    }
  }

  private supervise(): void {
    const { scope, engine } = this;
    scope.own(displayRoom());
    scope.own(platform.connectivity.onChange((reading) => this.useNetwork(reading)));
    scope.own(
      reaction(
        () => model.isAppInForeground,
        (visible) => void (visible && this.tryAtOnce()),
      ),
    );
    scope.every(WATCH_MS, () => {
      if (!engine.isConnected) this.lose();
    });
    void platform.connectivity.check().then((reading) => this.useNetwork(reading));
  }

  private useNetwork(reading: ConnectivityReading): void {
    if (this.scope.ended) return;
    const before = this.route;
    this.route = routeOf(reading);
    if (this.route === '') this.lose();
    else if (before !== null && before !== this.route) void this.tryAtOnce();
  }

  /** The user is looking again, or there is another network: no more waiting. */
  private async tryAtOnce(): Promise<void> {
    await this.verify();
    void this.reconnect();
  }

  /** Finds out whether the connection has survived a change around it. */
  private async verify(): Promise<void> {
    const alive = await this.engine.probeConnection();
    if (this.scope.ended) return;
    if (!alive) this.lose();
    else if (this.phase === 'inside') void this.catchUp();
    else if (this.phase === 'lost' && !this.reconnecting) this.arrive();
  }

  private async reconnect(): Promise<void> {
    if (this.scope.ended || this.phase !== 'lost') return;
    this.outdated = this.reconnecting;
    if (this.reconnecting) return;
    this.retry?.cancel();
    const rest = SHORTEST_RETRY_GAP_MS - timeSince(platform.clock, this.triedAt);
    if (rest > 0) {
      this.retryIn(rest);
      return;
    }
    this.triedAt = platform.clock.now();
    this.count();
    this.reconnecting = true;
    this.conclude(await this.attempt());
  }

  private retryIn(milliseconds: number): void {
    this.retry = this.scope.after(milliseconds, () => void this.reconnect());
  }

  /** Attempts ahead of their time don't bring the end of the outage nearer. */
  private count(): void {
    if (timeSince(platform.clock, this.countedAt) < RETRY_MS - SPREAD_MS) return;
    this.countedAt = platform.clock.now();
    this.reconnectAttempt += 1;
  }

  private conclude(back: boolean): void {
    this.reconnecting = false;
    if (this.scope.ended) return;
    const { obstacle, entryError } = this.engine;
    this.message = this.route !== '' && obstacle === 'passing' ? entryError : '';
    if (back) this.arrive();
    else if (obstacle === 'lasting') this.refuse(entryError);
    else if (this.reconnectAttempt >= MAX_RECONNECT_ATTEMPTS) this.phase = 'exhausted';
    else if (this.outdated) this.retryIn(0);
    else this.retryIn(this.pause());
  }

  private pause(): number {
    if (this.reconnectAttempt > 1) return RETRY_MS;
    const spread = Math.random() * SPREAD_MS;
    return this.engine.obstacle === 'no way' ? SHORTEST_RETRY_GAP_MS + spread : RETRY_MS - spread;
  }

  /** One attempt counts also without a network: so an outage ends after the same time. */
  private async attempt(): Promise<boolean> {
    this.route = routeOf(await platform.connectivity.check());
    if (this.route === '' || this.scope.ended) return false;
    // A connection that only looks open would be taken for the way back.
    if (this.engine.isConnected) await this.engine.probeConnection();
    if (this.scope.ended) return false;
    return this.engine.returnToRoom(...identity());
  }

  /** Exchanges with the server what both missed. */
  private async catchUp(): Promise<void> {
    const { engine } = this;
    await this.syncPresence(true);
    await engine.pullPrivateMessages(100);
  }
}

function identity(): [nameId: number, nickname: string, roomNumber: string] {
  return [model.ownNameId, model.ownNickname, model.room.number];
}

function routeOf(reading: ConnectivityReading): string {
  return [...new Set(reading)]
    .filter((kind) => kind !== 'none')
    .sort()
    .join('|');
}
