import type { Peer } from '../../model/conversations';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import {
  isSameNick,
  type Named,
  type Nickname,
  normalizeForComparison,
} from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { decodeNamed, decodeNickname } from '../../text/decode_nickname';
import {
  integerOf,
  isJsonObject,
  type JsonObject,
  objectOf,
  pickText,
  textOf,
} from '../../text/lenient_json';
import { Listeners } from '../listeners';
import { readMember } from '../member_reader';
import { removeFromMicLists, sortByMicPlace } from '../mic/mic_state';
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
import { allowAlert } from './alert_rate_limit';
import { showEntrance } from './entrances';
import { updateMember } from './member_list';
import { keyOfPeer, memberOf, peerOf } from './peers';
import { appendPresenceLine } from './presence_lines';
import { clearAllTyping } from './typing';

const CONFIRMATION_MS = 12_000;
const SAME_LIST_MS = 2500;
const RECENT_JOIN_MS = 5200;
const SAME_VISIT_MS = 5 * 60_000;

/** An arrival or a departure that an event has reported. A member list has to confirm it. */
interface Transition {
  readonly type: 'join' | 'leave';
  readonly time: number;
  /** All data about the member from the event and from later lists. */
  member: JsonObject;
}

interface PresenceLists {
  /** The members in the last list, by name id; null before the first list, which doesn't announce anybody. */
  present: ReadonlyMap<number, Nickname> | null;
  /** The sequence numbers of the last list and event. Older ones that arrive late are dropped. */
  listSeq: number;
  transitionSeq: number;
  transitions: Map<number, Transition>;
  /** The last list or room state that was applied, to skip repetitions. */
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
 * The members who were present when the connection was lost. After a server restart they all reconnect
 * one by one, which must not look like arrivals.
 */
const presentBeforeOutage = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys(2000));

/**
 * People who have left recently. They may only have lost the connection, so a quick return continues
 * their visit.
 */
const recentlyLeft = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys(2000));

/** The URL of the entrance effect with which each person last left. People without an effect have no entry. */
const effectsOnLeaving = perOwner<RoomState, Map<string, string>>(() => new Map());

/** Emits the nickname of everybody who enters the room, but not of people who have only reconnected. */
export const newcomers = new Listeners<Nickname>();

interface Entry {
  readonly nameId: number;
  readonly names: Named;
  readonly member: JsonObject;
}

/**
 * Returns one entry for each nickname. The names are compared in the server's spelling. If one occurs
 * several times, the last entry counts, but nobody can replace the user.
 */
function readEntries(members: readonly unknown[]): Iterable<Entry> {
  const ownNameId = model.ownNameId;
  const byName = new Map<string, Entry>();
  for (const member of members) {
    if (!isJsonObject(member)) continue;
    const nameId = integerOf(member.nameId);
    const written = textOf(member.nickname ?? member.name);
    if (nameId <= 0 || written === '') continue;
    const key = normalizeForComparison(written);
    const previousEntry = byName.get(key);
    if (previousEntry?.nameId !== ownNameId || nameId === ownNameId) {
      byName.set(key, { nameId, names: decodeNamed(written, nameId), member });
    }
  }
  return byName.values();
}

/**
 * Updates the members to match a list from the server. With `announce`, arrivals and departures
 * that an event has reported get a line in the chat.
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
  session.hasMemberList = true;

  const previous = state.present;
  // The current members must be stored first, since the list may assign their ids to other guests.
  if (!previous)
    for (const member of model.room.members.all) rememberPerson(member, presentBeforeOutage);
  const present = new Map<number, Nickname>();
  for (const { nameId, names, member } of readEntries(members)) {
    present.set(nameId, names.nickname);
    updateMember(member, names);
    const transition = state.transitions.get(nameId);
    if (transition) transition.member = { ...transition.member, ...member };
  }
  // If a list temporarily leaves out the user, they aren't removed from the room.
  const ownNameId = model.ownNameId;
  const ownNickname = previous?.get(ownNameId);
  if (ownNickname !== undefined && !present.has(ownNameId) && connectedSession()) {
    present.set(ownNameId, ownNickname);
  }
  removeAbsent(present);

  pauseAfterList(session);

  state.present = present;
  if (!previous) state.transitions.clear();
  else if (announce) announceTransitions(state.transitions, previous, present, session);
}

/** Applies the member list from a message that may be outdated, unless another list has already arrived. */
export function applyFirstPresenceList(data: JsonObject, session: RoomSession): void {
  if (!presenceLists(session).present) applyPresenceList(data, session, false);
}

function rememberPerson(member: Member, recentPeople: typeof presentBeforeOutage): void {
  const people = recentPeople(model.room);
  const key = keyOfPeer(peerOf(member));
  people.forget(key);
  people.isRepeated(key, SAME_VISIT_MS);
}

function rememberEffect(member: Member): void {
  const effects = effectsOnLeaving(model.room);
  const key = keyOfPeer(peerOf(member));
  if (member.entranceUrl) effects.set(key, member.entranceUrl);
  else effects.delete(key);
}

function removeAbsent(present: ReadonlyMap<number, Nickname>): void {
  const { members } = model.room;
  // All listed members have been added by now, so equal numbers mean that nobody has left.
  if (members.size === present.size) return;
  for (const member of members.all) {
    const { nameId, nickname } = member;
    if (present.has(nameId)) continue;
    rememberPerson(member, recentlyLeft);
    rememberEffect(member);
    members.remove(nameId);
    removeFromMicLists(nameId, nickname);
    clearAllTyping(nameId);
  }
}

function announceTransitions(
  transitions: Map<number, Transition>,
  previous: ReadonlyMap<number, Nickname>,
  present: ReadonlyMap<number, Nickname>,
  session: RoomSession,
): void {
  const oldest = platform.clock.now() - CONFIRMATION_MS;
  const arrived: Member[] = [];
  for (const [nameId, { type, time, member }] of transitions) {
    const isJoin = type === 'join';
    const [from, to] = isJoin ? [previous, present] : [present, previous];
    const nickname = to.get(nameId);
    const isConfirmed = nickname !== undefined && !from.has(nameId);
    if (isConfirmed || time < oldest) transitions.delete(nameId);
    if (!isConfirmed || time < oldest || nameId === model.ownNameId) continue;
    const newcomer = isJoin && model.room.members.find(nameId);
    if (newcomer) {
      // Some servers send the effect only with the event.
      const { entranceEffect = '', entranceUrl = '' } = readMember(member);
      model.room.members.change(newcomer, { entranceEffect, entranceUrl });
    }
    if (!isRealChange(isJoin, peerOf({ nameId, nickname }))) continue;
    if (newcomer) {
      arrived.push(newcomer);
      const key = keyOfPeer(peerOf(newcomer));
      const isReturn = recentlyLeft(model.room).isRepeated(key, SAME_VISIT_MS);
      // Perhaps they have just bought another effect.
      const { entranceUrl } = newcomer;
      const hasOtherEffect =
        entranceUrl !== '' && entranceUrl !== effectsOnLeaving(model.room).get(key);
      if (!isReturn || (hasOtherEffect && allowAlert('entrance', newcomer))) {
        showEntrance(newcomer.nickname, member);
      }
      if (!isReturn) newcomers.emit(nickname);
    }
    appendPresenceLine(isJoin ? 'arrival' : 'departure', { nameId, nickname });
  }
  markNewcomers(arrived, session);
}

/** Whether somebody has really entered or left the room, and not only reconnected. */
function isRealChange(isJoin: boolean, peer: Peer): boolean {
  // A guest may already be back under another id.
  if (!isJoin && memberOf(peer)) return false;
  const people = presentBeforeOutage(model.room);
  const key = keyOfPeer(peer);
  const wasPresent = people.isRepeated(key, SAME_VISIT_MS);
  // The person's next arrival is announced again.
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

/** Stores an arrival or a departure, and requests the list that confirms it. */
export function applyPresenceEvent(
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

/** Whether an event has announced the arrival of somebody with that id who isn't in a member list yet. */
export function hasJoinEvent(nameId: number): boolean {
  const session = currentSession();
  return session !== null && presenceLists(session).transitions.get(nameId)?.type === 'join';
}

/**
 * The rank of somebody with that name whose arrival an event has announced, and who may not be in a
 * member list yet; 0 if there is nobody.
 */
export function rankInJoinEvent(nickname: Nickname): number {
  const session = currentSession();
  for (const [nameId, { member }] of session ? presenceLists(session).transitions : []) {
    const hasSameName = isSameNick(
      decodeNickname(member.nickname ?? member.name, nameId),
      nickname,
    );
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

/** Applies a separate member list, which may confirm arrivals and departures. */
export function applyPresence(data: JsonObject, session: RoomSession): void {
  if (isRepeatedState(data, 'presenceHash', SAME_LIST_MS, session)) return;
  applyPresenceList(data, session, true);
  roomVoice().updateParticipants();
  sortByMicPlace();
}

/**
 * Whether this list or room state has the same hash as the last one. If only an older one had the same
 * hash, it counts as new.
 */
export function isRepeatedState(
  data: JsonObject,
  name: 'presenceHash' | 'stateHash',
  milliseconds: number,
  session: RoomSession,
): boolean {
  const hash = pickText(data, name) || pickText(objectOf(data.sync), name);
  // Also called without a hash, so that the previous list or state no longer counts as the last one.
  const isRepeated = presenceLists(session).recentList.isRepeated(`${name}:${hash}`, milliseconds);
  return hash !== '' && isRepeated;
}

export const presenceHandlers: MessageHandlers = {
  PRESENCE_STATE: applyPresence,
  PRESENCE_EVENT(data, session) {
    if (isNewTransition(data, session)) schedulePresenceRefresh(roomNumberOf(data));
  },
};
