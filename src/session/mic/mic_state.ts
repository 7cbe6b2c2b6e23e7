import { tr } from '../../i18n/translations';
import type { Member } from '../../model/members';
import type { MicHolder } from '../../model/mic';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { timeLeft, timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import {
  type Data,
  firstOf,
  integerOf,
  integerOrNull,
  isMap,
  pickText,
  textOf,
  truthOf,
} from '../../text/lenient';
import { playSound } from '../../ui/sounds';
import { memory } from '../memory';
import { changeOwnMember, ownMember } from '../own_member';
import { schedulePresenceRefresh } from '../presence';
import { Proofs } from '../proofs';
import { currentSession, type MessageHandlers, type RoomSession } from '../room_session';
import { tellElsewhere } from '../told_elsewhere';
import { openOwnMic } from './mic_mutes';
import { micQueue, micSeats, micSpeakers } from './mic_places';
import { roomVoice } from './room_voice';
import { callToMic } from './unseen_turn';

const SHORTEST_SOUND_GAP_MS = 650;
/** So long at most what the user has just done counts more than reports. */
const LONGEST_GRACE_MS = 6000;

/** What the user has just done at the mic, which reports from before must not undo. */
interface OwnMic {
  /** The newest request; the reply to an older one changes nothing. */
  request: object;
  /** Until then a report without the user doesn't take away the mic that was granted. */
  grantedUntil: number;
  /** Until then a report with the user doesn't give back the mic that was left. */
  leftUntil: number;
  /** What such a report said: it counts when the window is over, unless another has come since. */
  heldBack: HeldReport | null;
}

type HeldReport = Pick<RoomState, 'micHolders' | 'micQueue' | 'micHoldersToldAt'>;

export const ownMic = memory<RoomState, OwnMic>(() => ({
  request: {},
  grantedUntil: 0,
  leftUntil: 0,
  heldBack: null,
}));

/** A report that has the user at the mic or in its queue answers their request, by the room. */
export const micReports = new Proofs();

interface Reports {
  /** From the first report on, the mic is the reports' business and not that of member lists. */
  came: boolean;
  wasOn: boolean;
  /** Or in the queue. */
  hadTurn: boolean;
  soundAt: number;
}

const reports = memory<RoomSession, Reports>(() => ({
  came: false,
  wasOn: false,
  hadTurn: false,
  soundAt: 0,
}));

export function micIsReported(): boolean {
  const session = currentSession();
  return session !== null && reports(session).came;
}

function takeOver(data: Data): void {
  const { room } = model;
  const holders = Array.isArray(data.holders) ? data.holders.filter(isMap) : namedSpeaker(data);
  if (holders) {
    room.micHolders = holders;
    room.micHoldersToldAt = platform.clock.now();
  }
  if (Array.isArray(data.queue)) room.micQueue = data.queue.filter(isMap);
  const seatCount = integerOrNull(data.micSlots);
  if (seatCount !== null && seatCount >= 0) room.seatCount = seatCount;
  room.micApprovalRequired = flagOf(data.approvalRequired) ?? room.micApprovalRequired;
  const isLocked = flagOf(data.handRaiseLocked) ?? room.handRaiseLocked;
  // Where nobody may talk it says only that, which doesn't hold for the owner.
  room.handRaiseLocked = isLocked && room.settings.talkPolicy !== 'nobody';
}

/** Undefined for one that is left out. */
function flagOf(value: unknown): boolean | undefined {
  return value === undefined || value === null
    ? undefined
    : value === true || textOf(value) === '1';
}

/** Names that stand for nobody. */
const NOBODY = ['', 'T', 'X'];

/**
 * A server that lists nobody may still name who speaks. Undefined where it doesn't, or
 * has listed them before.
 */
function namedSpeaker({ activeNickname, activeRemainingSec }: Data): MicHolder[] | undefined {
  const isListed = model.room.micHolders.some(({ empty, isNamed }) => !truthOf(empty) && !isNamed);
  if (isListed || activeNickname === undefined) return undefined;
  const nickname = textOf(activeNickname).trim();
  if (NOBODY.includes(nickname)) return [];
  return [{ nickname, remainingSec: activeRemainingSec, isNamed: true }];
}

/** Gives the members their places at the mic as the newest lists have them. */
function placeMembers(): void {
  const { members } = model.room;
  const places = reportedPlaces();
  for (const member of members.all) members.change(member, { micPlace: places.get(member) ?? 0 });
}

/** The members whom the newest report has at the mic, with their `micPlace`. */
function reportedPlaces(): ReadonlyMap<Member, number> {
  const places = new Map<Member, number>();
  for (const { member, position } of micQueue()) {
    if (member) places.set(member, position + 1);
  }
  for (const [index, { member }] of micSpeakers().entries()) {
    if (member) places.set(member, index === 0 ? 1 : -1);
  }
  return places;
}

/** Gives somebody new their place at the mic: the report of it may come before they do. */
export function showMicPlaceOf(member: Member): void {
  model.room.members.change(member, { micPlace: reportedPlaces().get(member) ?? 0 });
}

/** Shows the user off the mic, whatever the last report said. */
export function clearOwnPlace(): void {
  removeFromMic(model.ownNameId, model.ownNickname);
  changeOwnMember({ micPlace: 0 });
}

/** Whether the server has the user on the mic, unless they have given it back. */
export function isOwnMicListed(): boolean {
  if (model.room.isMicEndUntold) return false;
  return micSpeakers().some(({ isOwn }) => isOwn) || [1, -1].includes(ownMember()?.micPlace ?? 0);
}

export const isInQueue = () => micQueue().some(({ isOwn }) => isOwn);

/** The server still has the user at the mic who has given it back; false once it no longer does. */
function isEndUntold(isListed: boolean, { holders }: Data): boolean {
  const { room } = model;
  if (!room.isMicEndUntold) return false;
  const hasPlace = isListed || isInQueue();
  // Lists that are left out are those in which the user has been taken off the mic here.
  if (!hasPlace && Array.isArray(holders)) room.isMicEndUntold = false;
  return hasPlace;
}

/** Whether the user speaks, by the report and by what the user did since it was written. */
function judge(data: Data, session: RoomSession): boolean {
  const isListed = micSpeakers().some(({ isOwn }) => isOwn);
  if (isEndUntold(isListed, data)) {
    clearOwnPlace();
    return false;
  }
  const own = ownMic(model.room);
  const refusal = timeLeft(platform.clock, own.leftUntil, LONGEST_GRACE_MS);
  if (isListed && refusal > 0) {
    const { micHolders, micQueue, micHoldersToldAt } = model.room;
    own.heldBack = { micHolders, micQueue, micHoldersToldAt };
    session.scope.after(refusal, () => applyHeldReport(session));
    clearOwnPlace();
    schedulePresenceRefresh();
    return false;
  }
  const grant = timeLeft(platform.clock, own.grantedUntil, LONGEST_GRACE_MS);
  if (!isListed && grant > 0 && roomVoice().capturing) {
    changeOwnMember({ micPlace: 1 });
    schedulePresenceRefresh();
    // Without a report that confirms the grant the microphone doesn't stay open.
    session.scope.after(grant, () => applyMicReport({}, session));
    return true;
  }
  // The report agrees with the user: from here on reports count again.
  if (isListed) own.grantedUntil = 0;
  else own.leftUntil = 0;
  return isListed;
}

/** A connection that never had the user at the mic doesn't end the turn that the last one had. */
function noteTurn(isOn: boolean, isWaiting: boolean, known: Reports): void {
  const { room } = model;
  if (isOn || isWaiting) {
    known.hadTurn = true;
    // A place in the queue may bring that back at once.
    if (!isOn && !known.wasOn && room.isOnMic) return;
    const seat = room.settings.talkPolicy === 'fourSeats' ? ownSeat() : 0;
    room.ownTurn = { seat, isWaiting: !isOn, at: platform.clock.now() };
  } else if (known.hadTurn) {
    endOwnTurn();
  }
}

/** The server has taken the mic away, or the place in its queue. */
export function endOwnTurn(): void {
  const { room } = model;
  if (room.ownTurn) tellElsewhere(tr('mic_lowered'));
  room.ownTurn = null;
}

const ownSeat = () => micSeats().findIndex((sitter) => sitter?.isOwn) + 1;

/** Applies what the server says about the mic, and opens or closes the user's microphone with it. */
export function applyMicReport(data: Data, session: RoomSession): void {
  const known = reports(session);
  known.came = true;
  restoreHeldReport();
  takeOver(data);
  placeMembers();
  const isOn = judge(data, session);
  const isWaiting = isInQueue();
  if (isOn || isWaiting) {
    micReports.prove(model.room.number, { status: isOn ? 'ON_MIC' : 'QUEUED' });
  }
  const voice = roomVoice();
  if (isOn) openOwnMic();
  else if (voice.capturing) void voice.stop();
  // Whoever has looked away only since it began knows of it, and is heard.
  const isUnseen =
    isOn && !model.room.isOnMic && !model.isAppInForeground && model.room.isOwnMicMuted;
  noteTurn(isOn, isWaiting, known);
  playChange(known, isOn, isUnseen);
  sortByMicPlace();
  void voice.bind(model.room.number);
  voice.applyRoom();
}

/** A report that leaves something out means it as it was said last, held back or not. */
function restoreHeldReport(): void {
  const own = ownMic(model.room);
  Object.assign(model.room, own.heldBack);
  own.heldBack = null;
}

/** Judges anew the report that was held back, if there is one. */
export function applyHeldReport(session: RoomSession): void {
  if (session.isCurrent && ownMic(model.room).heldBack) applyMicReport({}, session);
}

function playChange(known: Reports, isOn: boolean, isUnseen: boolean): void {
  if (isOn === known.wasOn) return;
  known.wasOn = isOn;
  if (isUnseen) {
    callToMic();
    return;
  }
  if (timeSince(platform.clock, known.soundAt) < SHORTEST_SOUND_GAP_MS) return;
  known.soundAt = platform.clock.now();
  playTurn(isOn);
}

/** Lets the user hear whether they speak from now on. */
export function playTurn(isOn: boolean): void {
  if (!personalSettings.muteVoiceNoti) void playSound(isOn ? 'start' : 'stop');
}

/** Forgets all reports: those of an ended connection say nothing about a new one. */
export function forgetMicReports(): void {
  model.room.micHolders = [];
  model.room.micQueue = [];
  ownMic(model.room).heldBack = null;
  placeMembers();
}

/** Takes somebody out of the mic's lists ahead of the next report. */
export function removeFromMic(nameId: number, nickname: string): void {
  const isOther = (entry: Data) => {
    const id = integerOf(firstOf(entry, 'nameId', 'id'));
    return nameId > 0 && id > 0
      ? id !== nameId
      : !sameNick(pickText(entry, 'nickname', 'name'), nickname);
  };
  const { room } = model;
  // Lists that stay as they are say nothing new.
  if (!room.micHolders.every(isOther)) room.micHolders = room.micHolders.filter(isOther);
  if (!room.micQueue.every(isOther)) room.micQueue = room.micQueue.filter(isOther);
}

/** Speakers first, then the queue, then everybody else in the order in which they came. */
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
