import { runInAction } from 'mobx';
import { model } from '../../model/model';
import type { Outcome } from '../../remote/outcome';
import { rememberWrite, SHORT_MS, withWrites } from '../../remote/told';
import {
  type Data,
  firstOf,
  integerOrNull,
  isMap,
  isUsable,
  mapOf,
  textOf,
} from '../../text/lenient';
import { lighter, parseHexColor } from '../../ui/colors';
import { applyFirstPresenceList } from '../members/presence_lists';
import { applyMicReport, sortByMicPlace } from '../mic/mic_state';
import { applyOwnAuthorityOf } from '../own_member';
import { ask } from '../requests';
import { currentSession, type MessageHandlers, type RoomSession } from '../room_session';
import { appendWelcome } from '../system_lines';
import { asEdited, readRoomSettings } from './settings_reader';

/** Takes over the settings that a room's map holds. */
export function applyRoomSettings(data: Data): void {
  const { room } = model;
  const told = readRoomSettings(data, room.settings);
  const toEdit = readRoomSettings(asEdited(data), room.settings);
  room.settings = { ...room.settings, ...told };
  room.toldSettings = { ...room.toldSettings, ...told, ...toEdit };
  const color = parseHexColor(room.settings.color);
  if (color) {
    model.roomColor = color;
    model.lighterRoomColor = lighter(color, 17);
  }
  applyMicSettings(data);
}

function applyMicSettings(data: Data): void {
  const { room } = model;
  const legacy = mapOf(data.legacy);
  const told = (name: string) => firstOf(data, name) ?? legacy[name];
  const seats = integerOrNull(told('micSlots'));
  if (seats !== null && seats >= 0) room.seatCount = seats;
  room.micApprovalRequired = readFlag(told('approvalRequired')) ?? room.micApprovalRequired;
  if (room.settings.talkPolicy === 'fourSeats') {
    room.seatCount = 4;
    room.micApprovalRequired = false;
  }
}

/** Whether a flag is on, undefined when the value doesn't say. */
function readFlag(value: unknown): boolean | undefined {
  const text = textOf(value).toLowerCase();
  return isUsable(text) ? text === '1' || text === 'true' : undefined;
}

/** An answer arrives twice: with its request, and as a message like those for everybody. */
const answers = new WeakSet<Data>();

/** The whole state of the settings, as the server sends it and answers with it. */
function applySettingsState(data: Data, session: RoomSession): void {
  if (answers.has(data)) return;
  applyOwnAuthorityOf(data);
  if (isMap(data.room)) {
    applyRoomSettings({ legacy: data.legacy, ...data.room });
    applyRoomSettings(withWrites<Data>(model.room, {}));
    model.room.areSettingsRead ||= Object.keys(data.room).length > 0;
    appendWelcome(data.room);
  }
  applyFirstPresenceList(data, session);
  finish(data, session);
}

function applySettingsUpdate(data: Data, session: RoomSession): void {
  applyOwnAuthorityOf(data);
  const changed = { legacy: data.legacy, ...(isMap(data.room) ? data.room : data) };
  applyRoomSettings(changed);
  // Asked from now on, the server may still tell for a while what was before.
  rememberWrite<Data>(model.room, (told) => ({ ...told, ...changed }));
  finish(data, session);
}

function finish({ mic }: Data, session: RoomSession): void {
  if (isMap(mic)) applyMicReport(mic, session);
  sortByMicPlace();
}

/** What the settings say, with what they say of the mic. */
function knownSettings() {
  const { settings, toldSettings, seatCount, micApprovalRequired } = model.room;
  return { settings, toldSettings, mic: { seatCount, micApprovalRequired } };
}

/** Asks for the settings; they are in place when it is done. */
export async function refreshRoomSettings(): Promise<Outcome> {
  const session = currentSession();
  const asked = knownSettings();
  const outcome = await ask((transport) => transport.roomSettingsGet(model.room.number));
  if (outcome.status === 'done' && session?.isCurrent) {
    const known = knownSettings();
    runInAction(() => {
      applySettingsState(outcome.reply, session);
      // What any message has told since the question may be newer, however late the answer comes. That
      // servers answer for a while with what was before a change is another matter: see `withWrites`.
      const { room } = model;
      room.settings = { ...room.settings, ...changed(asked.settings, known.settings) };
      room.toldSettings = {
        ...room.toldSettings,
        ...changed(asked.toldSettings, known.toldSettings),
      };
      Object.assign(room, changed(asked.mic, known.mic));
      applyRoomSettings({});
    });
    answers.add(outcome.reply);
  }
  return outcome;
}

function changed<Fields extends object>(before: Fields, after: Fields): Partial<Fields> {
  const isNew = ([name, value]: [string, unknown]) => value !== before[name as keyof Fields];
  return Object.fromEntries(Object.entries(after).filter(isNew)) as Partial<Fields>;
}

interface SettingsChange {
  /** The section of the settings: "advanced", "private", "emoticons", "webcam", "voice"... */
  readonly kind: string;
  readonly patch: Data;
}

/** Changes settings of the room for everybody; they are in place when it is done. */
export async function changeRoomSettings({ kind, patch }: SettingsChange): Promise<Outcome> {
  const session = currentSession();
  const outcome = await ask((transport) =>
    transport.roomSettingsUpdate({ kind, patch, roomNo: model.room.number }),
  );
  if (outcome.status === 'done' && session?.isCurrent) {
    // What was accepted holds, also where the server doesn't repeat it and can't be asked again.
    const { reply } = outcome;
    const room = { ...patch, ...(isMap(reply.room) ? reply.room : reply) };
    applySettingsUpdate({ ...reply, room }, session);
    session.scope.after(SHORT_MS, () => void refreshRoomSettings());
    await refreshRoomSettings();
  }
  return outcome;
}

export const roomSettingsHandlers: MessageHandlers = {
  ROOM_SETTINGS_STATE: applySettingsState,
  ROOM_SETTINGS_UPDATED: applySettingsUpdate,
};
