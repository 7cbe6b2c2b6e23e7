import type { Peer } from '../../model/conversations';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { folded, type Nickname, sameNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import {
  integerOf,
  isJsonObject,
  type JsonObject,
  objectOf,
  pickText,
  textOf,
} from '../../text/lenient_json';
import { readNickname } from '../../text/read_nickname';
import { Listeners } from '../listeners';
import { readMember } from '../member_reader';
import { removeFromMic, sortByMicPlace } from '../mic/mic_state';
import { roomVoice } from '../mic/room_voice';
import { perOwner } from '../per_owner';
import { pauseAfterList, schedulePresenceRefresh } from '../presence';
import { RecentKeys } from '../recent_keys';
import { roomNumberOf } from '../room_filter';
import {
  connectedSession,
  currentSession,
  type MessageHandlers,
  type RoomSession,
} from '../room_session';
import { showEntrance } from './entrances';
import { updateMember } from './member_list';
import { keyOfPeer, memberOf, peerOf } from './peers';
import { appendPresenceLine } from './presence_lines';
import { forgetTyping } from './typing';

const CONFIRMATION_MS = 12_000;
const SAME_LIST_MS = 2500;
const RECENT_JOIN_MS = 5200;
const SAME_VISIT_MS = 5 * 60_000;

/** Somebody came or left, as an event said. A list has to confirm it. */
interface Transition {
  readonly type: 'join' | 'leave';
  readonly time: number;
  /** All that the event and the lists since then have told. */
  member: JsonObject;
}

interface PresenceLists {
  /** Who the last list held, by name id; null before the first one, which announces nobody. */
  present: ReadonlyMap<number, Nickname> | null;
  /** The order of lists and events: an older one that comes late is dropped. */
  listSeq: number;
  transitionSeq: number;
  transitions: Map<number, Transition>;
  /** The list or state that was applied last. */
  recentList: RecentKeys<string>;
}

function emptyLists(): PresenceLists {
  return {
    present: null,
    listSeq: 0,
    transitionSeq: 0,
    transitions: new Map(),
    recentList: new RecentKeys(1),
  };
}

const presenceLists = perOwner<RoomSession, PresenceLists>(emptyLists);

/**
 * Who was there when the connection was lost. After a restart of the servers all of them come back,
 * one after the other, and none of them had left.
 */
const presentBeforeOutage = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys(2000));

/** Who went a short time ago: it may be their connection that was lost, and their visit goes on. */
const recentlyLeft = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys(2000));

/** Who begins a visit, by their nicknames. */
export const newcomers = new Listeners<Nickname>();

interface Entry {
  readonly nameId: number;
  readonly nickname: Nickname;
  readonly member: JsonObject;
}

/** One entry for each nickname as the server writes it, of several the last one; but nobody takes the user's place. */
function readEntries(members: readonly unknown[]): Iterable<Entry> {
  const own = model.ownNameId;
  const byName = new Map<string, Entry>();
  for (const member of members) {
    if (!isJsonObject(member)) continue;
    const nameId = integerOf(member.nameId);
    const written = textOf(member.nickname ?? member.name);
    if (nameId <= 0 || written === '') continue;
    const key = folded(written);
    const previousEntry = byName.get(key);
    if (previousEntry?.nameId !== own || nameId === own) {
      byName.set(key, { nameId, nickname: readNickname(written, nameId), member });
    }
  }
  return byName.values();
}

/**
 * Makes the member list equal to a list of the server. With `announce`, those whose coming or
 * leaving an event has told of get a line in the chat.
 */
export function applyPresenceList(
  { members, seq: order }: JsonObject,
  session: RoomSession,
  announce: boolean,
): void {
  const state = presenceLists(session);
  const seq = integerOf(order);
  if (!Array.isArray(members) || (seq > 0 && seq < state.listSeq)) return;
  state.listSeq = Math.max(state.listSeq, seq);
  session.knowsMembers = true;

  const before = state.present;
  // By now the ids may be those of other guests.
  if (!before)
    for (const member of model.room.members.all) rememberPerson(member, presentBeforeOutage);
  const present = new Map<number, Nickname>();
  for (const { nameId, nickname, member } of readEntries(members)) {
    present.set(nameId, nickname);
    updateMember(member);
    const transition = state.transitions.get(nameId);
    if (transition) transition.member = { ...transition.member, ...member };
  }
  // A list that leaves the user out for a moment is no reason to take them out of their room.
  const own = model.ownNameId;
  const ownNickname = before?.get(own);
  if (ownNickname !== undefined && !present.has(own) && connectedSession()) {
    present.set(own, ownNickname);
  }
  removeAbsent(present);

  pauseAfterList(session);

  state.present = present;
  if (!before) state.transitions.clear();
  else if (announce) announceTransitions(state.transitions, before, present, session);
}

/** Takes the members from a message whose list may be older than those that came already. */
export function applyFirstPresenceList(data: JsonObject, session: RoomSession): void {
  if (!presenceLists(session).present) applyPresenceList(data, session, false);
}

function rememberPerson(member: Member, recentPeople: typeof presentBeforeOutage): void {
  const people = recentPeople(model.room);
  const key = keyOfPeer(peerOf(member));
  people.forget(key);
  people.isRepeated(key, SAME_VISIT_MS);
}

function removeAbsent(present: ReadonlyMap<number, Nickname>): void {
  const { members } = model.room;
  // Everybody present is among the members by now.
  if (members.size === present.size) return;
  for (const member of members.all) {
    const { nameId, nickname } = member;
    if (present.has(nameId)) continue;
    rememberPerson(member, recentlyLeft);
    members.remove(nameId);
    removeFromMic(nameId, nickname);
    forgetTyping(nameId);
  }
}

function announceTransitions(
  transitions: Map<number, Transition>,
  before: ReadonlyMap<number, Nickname>,
  present: ReadonlyMap<number, Nickname>,
  session: RoomSession,
): void {
  const oldest = platform.clock.now() - CONFIRMATION_MS;
  const arrived: Member[] = [];
  for (const [nameId, { type, time, member }] of transitions) {
    const isJoin = type === 'join';
    const [from, to] = isJoin ? [before, present] : [present, before];
    const nickname = to.get(nameId);
    const isConfirmed = nickname !== undefined && !from.has(nameId);
    if (isConfirmed || time < oldest) transitions.delete(nameId);
    if (!isConfirmed || time < oldest || nameId === model.ownNameId) continue;
    const newcomer = isJoin && model.room.members.find(nameId);
    if (newcomer) {
      const { entranceEffect = '' } = readMember(member);
      if (!newcomer.entranceEffect) model.room.members.change(newcomer, { entranceEffect });
    }
    if (!isRealChange(isJoin, peerOf({ nameId, nickname }))) continue;
    if (newcomer) {
      arrived.push(newcomer);
      const key = keyOfPeer(peerOf(newcomer));
      if (!recentlyLeft(model.room).isRepeated(key, SAME_VISIT_MS)) {
        showEntrance(newcomer.nickname, member);
        newcomers.emit(nickname);
      }
    }
    appendPresenceLine(isJoin ? 'arrival' : 'departure', { nameId, nickname });
  }
  markNewcomers(arrived, session);
}

/** Whether somebody has come or left indeed, and not only had another connection. */
function isRealChange(isJoin: boolean, peer: Peer): boolean {
  // A guest may be here under another id already.
  if (!isJoin && memberOf(peer)) return false;
  const people = presentBeforeOutage(model.room);
  const key = keyOfPeer(peer);
  const wasPresent = people.isRepeated(key, SAME_VISIT_MS);
  // What they do after that is news again.
  people.forget(key);
  return !isJoin || !wasPresent;
}

function markNewcomers(arrived: readonly Member[], session: RoomSession): void {
  if (arrived.length === 0) return;
  const setMark = (recentlyJoined: boolean) => {
    for (const member of arrived) model.room.members.change(member, { recentlyJoined });
  };
  setMark(true);
  session.scope.after(RECENT_JOIN_MS, () => setMark(false));
}

/** Remembers that somebody came or left, and asks for the list that confirms it. */
export function applyTransition(
  type: 'join' | 'leave',
  data: JsonObject,
  session: RoomSession,
): void {
  if (!isNewTransition(data, session)) return;
  const member = objectOf(data.member);
  const nameId = integerOf(member.nameId ?? data.nameId);
  if (nameId > 0) {
    presenceLists(session).transitions.set(nameId, { type, time: platform.clock.now(), member });
  }
  schedulePresenceRefresh(roomNumberOf(data));
}

/** Whether an event has told that somebody with that id has come, whom no list holds yet. */
export function isComing(nameId: number): boolean {
  const session = currentSession();
  return session !== null && presenceLists(session).transitions.get(nameId)?.type === 'join';
}

/** The rank of whoever an event has announced under that name, whom no list may hold yet. */
export function announcedRank(nickname: Nickname): number {
  const session = currentSession();
  for (const [nameId, { member }] of session ? presenceLists(session).transitions : []) {
    const hasSameName = sameNick(readNickname(member.nickname ?? member.name, nameId), nickname);
    if (hasSameName) return readMember(member).rank ?? 0;
  }
  return 0;
}

function isNewTransition(data: JsonObject, session: RoomSession): boolean {
  const state = presenceLists(session);
  const seq = integerOf(data.seq);
  if (seq > 0 && seq < Math.max(state.listSeq, state.transitionSeq)) return false;
  state.transitionSeq = Math.max(state.transitionSeq, seq);
  return true;
}

/** Applies a list of its own, which may confirm who came and left. */
export function applyPresence(data: JsonObject, session: RoomSession): void {
  if (isLastAgain(data, 'presenceHash', SAME_LIST_MS, session)) return;
  applyPresenceList(data, session, true);
  roomVoice().applyRoom();
  sortByMicPlace();
}

/**
 * Whether the list or state is the last one come again, by the key that the server gave it. One that
 * returns to how it was before the last one is news.
 */
export function isLastAgain(
  data: JsonObject,
  name: 'presenceHash' | 'stateHash',
  milliseconds: number,
  session: RoomSession,
): boolean {
  const hash = pickText(data, name) || pickText(objectOf(data.sync), name);
  // Asked also without a key: whatever came before is no longer the last one.
  const isRepeated = presenceLists(session).recentList.isRepeated(`${name}:${hash}`, milliseconds);
  return hash !== '' && isRepeated;
}

export const presenceHandlers: MessageHandlers = {
  PRESENCE_STATE: applyPresence,
  PRESENCE_EVENT(data, session) {
    if (isNewTransition(data, session)) schedulePresenceRefresh(roomNumberOf(data));
  },
};
