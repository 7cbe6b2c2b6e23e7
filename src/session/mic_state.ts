import type { MemberRow } from '../model/members';
import { model } from '../model/model';
import { sameNick } from '../model/nicknames';
import type { RoomState } from '../model/room_state';
import { platform } from '../platform/platform';
import { GeneralSetCtrl } from '../settings/general_set_ctrl';
import {
  type Data,
  firstOf,
  integerOf,
  integerOrNull,
  isMap,
  pickText,
  textOf,
} from '../text/lenient';
import { mpStart } from '../ui/sounds';
import { memory } from './memory';
import { type MicSpeaker, micQueue, micSeats, micSpeakers } from './mic_places';
import { schedulePresenceRefresh } from './presence';
import { updateUsers } from './repaint';
import { currentSession, type MessageHandlers, type RoomSession } from './room_session';
import { roomVoice } from './room_voice';
import { localMicNameId } from './self';

const SHORTEST_SOUND_GAP_MS = 650;
const SEATS = ['micro01', 'micro02', 'micro03', 'micro04'] as const;

/** What the user has just done at the mic, which reports from before must not undo. */
interface OwnMic {
  /** The newest request; the reply to an older one changes nothing. */
  request: object;
  /** Until then a report without the user doesn't take away the mic that was granted. */
  grantedUntil: number;
  /** Until then a report with the user doesn't give back the mic that was left. */
  leftUntil: number;
}

export const ownMic = memory<RoomState, OwnMic>(() => ({
  request: {},
  grantedUntil: 0,
  leftUntil: 0,
}));

interface Reports {
  /** From the first report on, the mic is the reports' business and not that of member lists. */
  came: boolean;
  wasOn: boolean;
  soundAt: number;
}

const reports = memory<RoomSession, Reports>(() => ({ came: false, wasOn: false, soundAt: 0 }));

export function micIsReported(): boolean {
  const session = currentSession();
  return session !== null && reports(session).came;
}

function takeOver(data: Data): void {
  const { room } = model;
  if (Array.isArray(data.holders)) {
    room.RoomMicHolders = data.holders.filter(isMap);
    room.micHoldersToldAt = platform.clock.now();
  }
  if (Array.isArray(data.queue)) room.RoomMicQueue = data.queue.filter(isMap);
  const slots = integerOrNull(data.micSlots);
  if (slots !== null && slots >= 0) room.MicSlots = slots;
  for (const [flag, value] of [
    ['ApprovalRequired', data.approvalRequired],
    ['SharedMicEnabled', data.sharedMicEnabled],
    ['HandRaiseLocked', data.handRaiseLocked],
  ] as const) {
    if (value === undefined || value === null) continue;
    room[flag] = value === true || textOf(value) === '1';
  }
}

/** Draws the room's mic from the newest lists. Returns whether the user is among the speakers. */
function showMic(data: Data): boolean {
  const { room } = model;
  const speakers = micSpeakers();
  const own = speakers.find(({ isOwn }) => isOwn);
  const active = speakers.find(({ nickname }) => nickname !== '');
  const alone = Array.isArray(data.holders) ? {} : data;

  room.USERMICR = active?.nickname ?? pickText(alone, 'activeNickname');
  room.SecondMic =
    secondsLeft(own) || Math.max(0, integerOf(alone.activeRemainingSec)) || secondsLeft(active);
  room.USERMICT = room.SecondMic > 0 ? String(room.SecondMic) : '';
  const seats = micSeats();
  for (const [seat, column] of SEATS.entries()) room[column] = seats[seat]?.nickname ?? '';

  clearMicColumn();
  for (const [row, place] of micColumn()) row.USmic = place;
  return own !== undefined;
}

/** What the newest report puts into the mic column; everybody else has "0" there. */
function micColumn(): ReadonlyMap<MemberRow, string> {
  const column = new Map<MemberRow, string>();
  for (const { row, position } of micQueue()) {
    if (row) column.set(row, String(position + 1));
  }
  for (const [index, { row }] of micSpeakers().entries()) {
    if (row) column.set(row, index === 0 ? '1' : '-1');
  }
  return column;
}

/** Gives somebody new their place at the mic: the report of it may come before they do. */
export function showMicPlaceOf(row: MemberRow): void {
  row.USmic = micColumn().get(row) ?? '0';
}

function secondsLeft(speaker: MicSpeaker | undefined): number {
  if (!speaker?.endsAt) return 0;
  return Math.max(0, Math.ceil((speaker.endsAt - platform.clock.now()) / 1000));
}

function clearMicColumn(): void {
  for (const row of model.room.members.rows) row.USmic = '0';
}

/** Shows the user off the mic, whatever the last report said. */
export function clearOwnPlace(): void {
  const { room } = model;
  const isOwn = (nickname: string) => sameNick(nickname, model.MyNickname);
  for (const column of SEATS) {
    if (isOwn(room[column])) room[column] = '';
  }
  if (isOwn(room.USERMICR)) {
    room.USERMICR = '';
    room.USERMICT = '';
    room.SecondMic = 0;
  }
  const row = ownRow();
  if (row) row.USmic = '0';
}

export function isOwnMicListed(): boolean {
  return micSpeakers().some(({ isOwn }) => isOwn) || ['1', '-1'].includes(ownRow()?.USmic ?? '');
}

export function ownRow(): MemberRow | undefined {
  const { members } = model.room;
  const own = localMicNameId();
  return own > 0 ? members.find(own) : members.findByNickname(model.MyNickname);
}

/** Whether the user speaks, by the report and by what the user did since it was written. */
function judge(isListed: boolean, session: RoomSession): boolean {
  const own = ownMic(model.room);
  const now = platform.clock.now();
  if (isListed && now < own.leftUntil) {
    removeFromMicSnapshot(localMicNameId(), model.MyNickname);
    clearOwnPlace();
    schedulePresenceRefresh();
    return false;
  }
  if (!isListed && now < own.grantedUntil && roomVoice().capturing) {
    const row = ownRow();
    if (row) row.USmic = '1';
    model.room.USERMICR ||= model.MyNickname;
    schedulePresenceRefresh();
    // Without a report that confirms the grant the microphone doesn't stay open.
    session.scope.after(own.grantedUntil - now, () => applyMicReport({}, session));
    return true;
  }
  // The report agrees with the user: from here on reports count again.
  if (isListed) own.grantedUntil = 0;
  else own.leftUntil = 0;
  return isListed;
}

/** Applies what the server says about the mic, and opens or closes the user's microphone with it. */
export function applyMicReport(data: Data, session: RoomSession): void {
  const memory = reports(session);
  memory.came = true;
  takeOver(data);
  const isOn = judge(showMic(data), session);
  playChange(memory, isOn);
  sortUsersByMicRole();

  const voice = roomVoice();
  const { RoomNo } = model.room;
  void voice.bind(RoomNo);
  if (isOn && !voice.capturing) void voice.start(RoomNo);
  if (!isOn && voice.capturing) void voice.stop(RoomNo);
  updateUsers();
}

function playChange(memory: Reports, isOn: boolean): void {
  if (isOn === memory.wasOn) return;
  memory.wasOn = isOn;
  const now = platform.clock.now();
  if (now - memory.soundAt < SHORTEST_SOUND_GAP_MS) return;
  memory.soundAt = now;
  if (!GeneralSetCtrl.muteGeneralSoundsEnabled()) void mpStart(isOn ? 'start' : 'stop');
}

/** Forgets all reports: those of an ended connection say nothing about a new one. */
export function forgetMicReports(): void {
  model.room.RoomMicHolders = [];
  model.room.RoomMicQueue = [];
  showMic({});
}

/** Takes somebody out of the mic's lists ahead of the next report. */
export function removeFromMicSnapshot(nameId: number, nickname: string): void {
  const isOther = (entry: Data) => {
    const id = integerOf(firstOf(entry, 'nameId', 'id'));
    return nameId > 0 && id > 0
      ? id !== nameId
      : !sameNick(pickText(entry, 'nickname', 'name'), nickname);
  };
  const { room } = model;
  room.RoomMicHolders = room.RoomMicHolders.filter(isOther);
  room.RoomMicQueue = room.RoomMicQueue.filter(isOther);
}

/** Speakers first, then the queue, then everybody else in the order in which they came. */
export function sortUsersByMicRole(): void {
  const { members } = model.room;
  const places = new Map(
    members.rows
      .filter((row) => row.USmic !== '0')
      .map((row) => [row, row.USmic === '-1' ? 1.5 : integerOf(row.USmic)] as const),
  );
  if (places.size === 0) return;
  const placeOf = (row: MemberRow) => places.get(row) ?? Number.MAX_VALUE;
  members.sort((a, b) => placeOf(a) - placeOf(b));
}

export const micStateHandlers: MessageHandlers = { MIC_STATE: applyMicReport };
