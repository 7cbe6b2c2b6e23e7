import { makeObservable, observable, runInAction } from 'mobx';
import type { Transport } from '../remote/transport';
import { randomHex } from '../text/hex';
import type { JsonObject } from '../text/lenient_json';
import { Scope } from './scope';

/**
 * A live connection to a room. Everything that belongs to it ends with its scope, or is stored with
 * `perOwner`.
 */
export class RoomSession {
  readonly scope = new Scope();
  /** Identifies this connection in data that outlives a reload. */
  readonly id = randomHex(8);
  /**
   * The room in which the server has confirmed the user; "" before that, and while the user waits at the
   * door.
   */
  joinedRoomNumber = '';
  /** Whether a member list has arrived over this connection. */
  hasMemberList = false;
  /**
   * Whether the connection may be lost. Until it is known to work, only messages that can safely arrive
   * late are sent.
   */
  isPossiblyLost = false;

  constructor(readonly transport: Transport) {
    makeObservable(this, { hasMemberList: observable, isPossiblyLost: observable });
  }

  /** Whether this is still the app's session. Late results from an older session must be ignored. */
  get isCurrent(): boolean {
    return activeSession.get() === this;
  }
}

/** Observable, so that everything that depends on the session updates after a reconnect. */
const activeSession = observable.box<RoomSession | null>(null, { deep: false });

export function currentSession(): RoomSession | null {
  return activeSession.get();
}

export function replaceSession(next: RoomSession | null): void {
  runInAction(() => activeSession.set(next));
}

/** The current session, if its connection is open. */
export function connectedSession(): RoomSession | null {
  const current = activeSession.get();
  return current?.transport.socket ? current : null;
}

/** The current session, unless its connection is closed or possibly lost. */
export function reachableSession(): RoomSession | null {
  return activeSession.get()?.isPossiblyLost ? null : connectedSession();
}

/**
 * Handles all messages with one name. `isReply` matters because a reply can be older than messages that
 * arrived before it.
 */
export type MessageHandler = (data: JsonObject, session: RoomSession, isReply?: boolean) => void;

/** The handlers of one group of messages, by message name. */
export type MessageHandlers = Readonly<Record<string, MessageHandler>>;
