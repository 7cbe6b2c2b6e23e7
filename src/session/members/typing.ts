import { type ObservableMap, observable } from 'mobx';
import type { Peer } from '../../model/conversations';
import { model } from '../../model/model';
import type { Timer } from '../../platform/clock';
import { timeLeft } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { integerOf, objectOf, textOf } from '../../text/lenient_json';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import { sendRequest } from '../requests';
import {
  connectedSession,
  currentSession,
  type MessageHandlers,
  type RoomSession,
} from '../room_session';
import { reachableIdOf } from './peers';

const TYPING_MS = 3400;
const MIN_INTERVAL_MS = 1200;

/** Until when a member counts as typing, and the timer that checks whether that time is over. */
interface TypingEntry {
  until: number;
  timer: Timer;
}

/** The members who are typing now, observable. */
type TypingMembers = ObservableMap<number, TypingEntry>;
type Audience = 'room' | 'dm';

const noTypingMembers = (): TypingMembers => observable.map([], { deep: false });
const typingMembers = perOwner<RoomSession, Record<Audience, TypingMembers>>(() => ({
  room: noTypingMembers(),
  dm: noTypingMembers(),
}));
const recentlySent = perOwner<RoomSession, RecentKeys<string>>(() => new RecentKeys());

function typingMembersOf(audience: Audience): TypingMembers | undefined {
  const session = currentSession();
  return session ? typingMembers(session)[audience] : undefined;
}

/** Repeated events only extend the timeout, so a fast typist causes one render and one timer. */
function markTyping(audience: Audience, nameId: number, milliseconds: number): void {
  const session = currentSession();
  if (!session || nameId <= 0) return;
  const typing = typingMembers(session)[audience];
  const until = platform.clock.now() + milliseconds;
  const current = typing.get(nameId);
  if (current) {
    current.until = until;
    return;
  }
  typing.set(nameId, { until, timer: session.scope.after(milliseconds, expire) });

  function expire(): void {
    const entry = typing.get(nameId);
    const remainingMs = timeLeft(platform.clock, entry?.until ?? 0, TYPING_MS);
    if (entry && remainingMs > 0) {
      entry.timer = session!.scope.after(remainingMs, expire);
      return;
    }
    typing.delete(nameId);
  }
}

function clearTyping(audience: Audience, nameId: number): void {
  const typing = typingMembersOf(audience);
  typing?.get(nameId)?.timer.cancel();
  typing?.delete(nameId);
}

/** Shows the member as typing in the room for the given time. */
export function markRoomTyping(nameId: number, milliseconds = TYPING_MS): void {
  markTyping('room', nameId, milliseconds);
}

export function clearRoomTyping(nameId: number): void {
  clearTyping('room', nameId);
}

/** Called when a member has left, who must no longer be shown as typing anywhere. */
export function clearAllTyping(nameId: number): void {
  clearTyping('room', nameId);
  clearTyping('dm', nameId);
}

export const typingHandlers: MessageHandlers = {
  TYPING(data) {
    const from = integerOf(data.fromNameId);
    const ownNameId = model.ownNameId;
    if (from <= 0 || from === ownNameId) return;
    const audience = textOf(data.scope).toLowerCase() === 'dm' ? 'dm' : 'room';
    const to = integerOf(data.toNameId);
    if (audience === 'dm' && ownNameId > 0 && to > 0 && to !== ownNameId) return;
    markTyping(audience, from, TYPING_MS);
  },
  // The message has arrived, so its sender is no longer typing.
  CHAT_MSG: ({ from }) => clearTyping('room', integerOf(objectOf(from).nameId)),
  DM_MSG: ({ from }) => clearTyping('dm', integerOf(objectOf(from).nameId)),
};

/** Tells the room, or only the peer of a private conversation, that the user is typing. */
export function sendTyping(peer?: Peer): void {
  const session = connectedSession();
  const { number: roomNo, members } = model.room;
  const toNameId = peer ? reachableIdOf(peer) : 0;
  if (!session || (peer ? !members.find(toNameId) : roomNo === '')) return;
  if (recentlySent(session).isRepeated(`${toNameId}`, MIN_INTERVAL_MS)) return;
  void sendRequest((transport) => transport.typing(peer ? { toNameId } : { roomNo }));
}

export function isTypingInRoom(nameId: number): boolean {
  return typingMembersOf('room')?.has(nameId) ?? false;
}

/** Whether the member is typing a private message to the user. */
export function isTypingPrivately(nameId: number): boolean {
  return typingMembersOf('dm')?.has(nameId) ?? false;
}
