import { makeObservable, observable, runInAction } from 'mobx';
import type { Transport } from '../remote/transport';
import { randomHex } from '../text/hex';
import type { JsonObject } from '../text/lenient_json';
import { Scope } from './scope';

/** The live connection to a room. Whatever works for it belongs to its scope or is a memory of it. */
export class RoomSession {
  readonly scope = new Scope();
  /** By this, what is kept over a reload tells connections apart. */
  readonly id = randomHex(8);
  /** The room whose state confirmed the join; "" before, and while the door holds the entry. */
  joinedRoomNumber = '';
  /** Whether the server has told over it who is in the room. */
  knowsMembers = false;
  /** It may be lost, or the network under it: until it has shown that it isn't, nothing is asked for over it. */
  isCutOff = false;

  constructor(readonly transport: Transport) {
    makeObservable(this, { knowsMembers: observable, isCutOff: observable });
  }

  /** Whether this is still the session of the app. Late results of an older one change nothing. */
  get isCurrent(): boolean {
    return activeSession.get() === this;
  }
}

/** Whoever draws something of it, such as the user's voice, follows each new connection. */
const activeSession = observable.box<RoomSession | null>(null, { deep: false });

export function currentSession(): RoomSession | null {
  return activeSession.get();
}

export function replaceSession(next: RoomSession | null): void {
  runInAction(() => activeSession.set(next));
}

/** The session while its connection is open. */
export function connectedSession(): RoomSession | null {
  const current = activeSession.get();
  return current?.transport.socket ? current : null;
}

/** The session while the server can be asked for something, as far as anybody knows. */
export function reachableSession(): RoomSession | null {
  return activeSession.get()?.isCutOff ? null : connectedSession();
}

/** Handles what the server sends under one name. An answer can be older than what was told before it. */
export type MessageHandler = (data: JsonObject, session: RoomSession, isReply?: boolean) => void;

/** The handlers of one family of messages, by the name of the message. */
export type MessageHandlers = Readonly<Record<string, MessageHandler>>;
