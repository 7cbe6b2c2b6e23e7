import { type ObservableMap, observable } from 'mobx';
import type { Peer } from '../../model/conversations';
import { model } from '../../model/model';
import type { Timer } from '../../platform/clock';
import { timeLeft } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { integerOf, textOf } from '../../text/lenient_json';
import { personOf } from '../member_reader';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import { ask } from '../requests';
import {
  connectedSession,
  currentSession,
  type MessageHandlers,
  type RoomSession,
} from '../room_session';
import { reachableIdOf } from './peers';

const MARK_MS = 3400;
const SHORTEST_GAP_MS = 1200;

/** Until when a member counts as typing, with the timer that looks whether that is over. */
interface Mark {
  until: number;
  timer: Timer;
}

/** Members who are typing now; whoever draws them follows it. */
type Marks = ObservableMap<number, Mark>;
type Audience = 'room' | 'dm';

const noMarks = (): Marks => observable.map([], { deep: false });
const marks = perOwner<RoomSession, Record<Audience, Marks>>(() => ({
  room: noMarks(),
  dm: noMarks(),
}));
const toldLately = perOwner<RoomSession, RecentKeys<string>>(() => new RecentKeys());

function marksOf(audience: Audience): Marks | undefined {
  const session = currentSession();
  return session ? marks(session)[audience] : undefined;
}

/** However fast somebody types, their mark is drawn once and has one timer. */
function mark(audience: Audience, nameId: number, milliseconds: number): void {
  const session = currentSession();
  if (!session || nameId <= 0) return;
  const typing = marks(session)[audience];
  const until = platform.clock.now() + milliseconds;
  const known = typing.get(nameId);
  if (known) {
    known.until = until;
    return;
  }
  typing.set(nameId, { until, timer: session.scope.after(milliseconds, end) });

  function end(): void {
    const ending = typing.get(nameId);
    const left = timeLeft(platform.clock, ending?.until ?? 0, MARK_MS);
    if (ending && left > 0) {
      ending.timer = session!.scope.after(left, end);
      return;
    }
    typing.delete(nameId);
  }
}

function clear(audience: Audience, nameId: number): void {
  const typing = marksOf(audience);
  typing?.get(nameId)?.timer.cancel();
  typing?.delete(nameId);
}

/** Shows a member as typing in the room for so long. */
export function markRoomTyping(nameId: number, milliseconds = MARK_MS): void {
  mark('room', nameId, milliseconds);
}

export function clearRoomTyping(nameId: number): void {
  clear('room', nameId);
}

/** Takes away every mark of a member who has left. */
export function forgetTyping(nameId: number): void {
  clear('room', nameId);
  clear('dm', nameId);
}

export const typingHandlers: MessageHandlers = {
  TYPING(data) {
    const from = integerOf(data.fromNameId);
    const own = model.ownNameId;
    if (from <= 0 || from === own) return;
    const audience = textOf(data.scope).toLowerCase() === 'dm' ? 'dm' : 'room';
    const to = integerOf(data.toNameId);
    if (audience === 'dm' && own > 0 && to > 0 && to !== own) return;
    mark(audience, from, MARK_MS);
  },
  // What they were typing is there.
  CHAT_MSG: ({ from }) => clear('room', personOf(from).nameId),
  DM_MSG: ({ from }) => clear('dm', personOf(from).nameId),
};

/** Tells the room, or only the peer of a private conversation, that the user is typing. */
export function notifyTyping(peer?: Peer): void {
  const session = connectedSession();
  const { number: roomNo, members } = model.room;
  const toNameId = peer ? reachableIdOf(peer) : 0;
  if (!session || (peer ? !members.find(toNameId) : roomNo === '')) return;
  if (toldLately(session).isRepeated(`${toNameId}`, SHORTEST_GAP_MS)) return;
  void ask((transport) => transport.typing(peer ? { toNameId } : { roomNo }));
}

export function isTypingInRoom(nameId: number): boolean {
  return marksOf('room')?.has(nameId) ?? false;
}

/** Whether the member is writing to the user. */
export function isTypingPrivately(nameId: number): boolean {
  return marksOf('dm')?.has(nameId) ?? false;
}
