import type { Member } from '../../model/members';
import { hasPlace, type MicHolder } from '../../model/mic';
import { model } from '../../model/model';
import { isSameNick, type Nickname } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { decodeNickname } from '../../text/decode_nickname';
import {
  booleanOf,
  firstOf,
  integerOf,
  integerOrNull,
  isJsonObject,
  type JsonObject,
  pickText,
  textOf,
} from '../../text/lenient_json';
import { EventConfirmations } from '../event_confirmations';
import { ownMember } from '../own_member';
import { schedulePresenceRefresh } from '../presence';
import { currentSession, type MessageHandlers, type RoomSession } from '../room_session';
import { micQueue, micSpeakers, reportedEnd, reportedPlace, reportedSeat } from './mic_places';
import { changeTurn, reportGraceMs } from './own_turn';
import { roomVoice } from './room_voice';

/**
 * Pending mic requests, by room number. A report that lists the user at the mic or in its queue confirms
 * them, too.
 */
export const micReports = new EventConfirmations();

/** After the first mic report of a session, member lists no longer decide who is at the mic. */
const sessionsWithReports = new WeakSet<RoomSession>();

export function hasMicReport(): boolean {
  const session = currentSession();
  return session !== null && sessionsWithReports.has(session);
}

function applyMicLists(data: JsonObject): void {
  const { room } = model;
  const holders = Array.isArray(data.holders)
    ? data.holders.filter(isJsonObject)
    : namedSpeaker(data);
  if (holders) {
    room.micHolders = holders;
    room.micHoldersReportedAt = platform.clock.now();
  }
  if (Array.isArray(data.queue)) room.micQueue = data.queue.filter(isJsonObject);
  const seatCount = integerOrNull(data.micSlots);
  if (seatCount !== null && seatCount >= 0) room.seatCount = seatCount;
  room.micApprovalRequired = optionalFlag(data.approvalRequired) ?? room.micApprovalRequired;
  const isLocked = optionalFlag(data.handRaiseLocked) ?? room.handRaiseLocked;
  // In a room where nobody may talk, the server always reports hand raising as locked, which isn't true for
  // the owner.
  room.handRaiseLocked = isLocked && room.settings.talkPolicy !== 'nobody';
}

/** Whether the flag is set; undefined if it is missing. */
function optionalFlag(value: unknown): boolean | undefined {
  return value === undefined || value === null
    ? undefined
    : value === true || textOf(value) === '1';
}

/** Servers send these names if nobody is speaking. */
const NOBODY = ['', 'T', 'X'];

/**
 * Some servers send only the speaker's name instead of a list. Returns undefined if there is no name, or if
 * an earlier message has listed the speakers.
 */
function namedSpeaker({ activeNickname, activeRemainingSec }: JsonObject): MicHolder[] | undefined {
  const isListed = model.room.micHolders.some(
    ({ empty, isNamed }) => !booleanOf(empty) && !isNamed,
  );
  if (isListed || activeNickname === undefined) return undefined;
  const nickname = textOf(activeNickname).trim();
  if (NOBODY.includes(nickname)) return [];
  return [{ nickname, remainingSec: activeRemainingSec, isNamed: true }];
}

/** Updates the `micPlace` of all members. */
function placeMembers(): void {
  const { members } = model.room;
  const places = placesOfMembers();
  for (const member of members.all) members.change(member, { micPlace: places.get(member) ?? 0 });
}

/** The `micPlace` of the members at the mic and in its queue. */
function placesOfMembers(): ReadonlyMap<Member, number> {
  const places = new Map<Member, number>();
  // The report that lists the user as a speaker may still be in transit.
  const user = model.room.isOnMic && ownMember();
  if (user) places.set(user, 1);
  for (const { member, position } of micQueue()) {
    if (member && member !== user) places.set(member, position + 1);
  }
  for (const [index, { member }] of micSpeakers().entries()) {
    if (member) places.set(member, index === 0 ? 1 : -1);
  }
  return places;
}

/**
 * Updates the `micPlace` of one member: of the user after a change of their turn, or of a new member, who may
 * have arrived after the mic report that names them.
 */
export function updateMicPlace(member: Member): void {
  model.room.members.change(member, { micPlace: placesOfMembers().get(member) ?? 0 });
}

/** Applies a mic report from the server, also to the user's own turn. */
export function applyMicReport(data: JsonObject, session: RoomSession): void {
  sessionsWithReports.add(session);
  applyMicLists(data);
  updateOwnTurn(Array.isArray(data.holders), session);
  placeMembers();
  sortByMicPlace();
  const voice = roomVoice();
  void voice.bind(model.room.number);
  voice.updateParticipants();
}

/**
 * Applies the latest lists to the user's turn. If the lists may be older than the user's last action, they
 * are applied again later.
 */
function updateOwnTurn(isWhole: boolean, session: RoomSession): void {
  const { room } = model;
  const place = reportedPlace();
  const seat = room.settings.talkPolicy === 'fourSeats' ? reportedSeat() : 0;
  changeTurn({ type: 'reported', place, seat, endsAt: reportedEnd(), isWhole });
  if (place !== 'none' && hasPlace(room.ownTurn)) {
    micReports.eventReceived(room.number, { status: place === 'speaking' ? 'ON_MIC' : 'QUEUED' });
  }
  const graceMs = reportGraceMs(room.ownTurn, platform.clock.now());
  if (graceMs === 0 || (place === 'speaking') === room.isOnMic) return;
  schedulePresenceRefresh();
  session.scope.after(graceMs, () => {
    if (session.isCurrent) applyMicReport({}, session);
  });
}

/** Clears the lists, since reports from an old connection may be wrong for a new one. */
export function clearMicLists(): void {
  model.room.micHolders = [];
  model.room.micQueue = [];
  placeMembers();
}

/** Removes a person from the mic lists without waiting for the next report. */
export function removeFromMicLists(nameId: number, nickname: Nickname): void {
  const isOther = (entry: JsonObject) => {
    const id = integerOf(firstOf(entry, 'nameId', 'id'));
    return nameId > 0 && id > 0
      ? id !== nameId
      : !isSameNick(decodeNickname(pickText(entry, 'nickname', 'name'), id), nickname);
  };
  const { room } = model;
  // Assigns only changed lists, since each assignment triggers reactions.
  if (!room.micHolders.every(isOther)) room.micHolders = room.micHolders.filter(isOther);
  if (!room.micQueue.every(isOther)) room.micQueue = room.micQueue.filter(isOther);
}

/** Sorts the members: speakers first, then the queue, then everybody else in order of arrival. */
export function sortByMicPlace(): void {
  const { members } = model.room;
  const places = new Map(
    members.all
      .filter(({ micPlace }) => micPlace !== 0)
      .map((member) => [member, member.micPlace === -1 ? 1.5 : member.micPlace] as const),
  );
  if (places.size === 0) return;
  const placeOf = (member: Member) => places.get(member) ?? Number.MAX_VALUE;
  members.sort((a, b) => placeOf(a) - placeOf(b));
}

export const micStateHandlers: MessageHandlers = { MIC_STATE: applyMicReport };
