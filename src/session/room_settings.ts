/*
 * Copies room settings from server messages into the room model and sends changes back. Tables
 * list the wire names for each setting, and `applyRoomSettings` searches the message and its
 * `legacy` parts for the first acceptable value, keeping the old one if there is none. Full states
 * and updates both end in `finish`, which applies the microphone report before sorting and
 * repainting. Requests use the same path as incoming messages, provided that their session is
 * still current.
 */
import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { type Data, firstOf, integerOrNull, isMap, isUsable, mapOf, textOf } from '../text/lenient';
import { type HexColor, lighter, parseHexColor } from '../ui/colors';
import { applyMicReport, sortUsersByMicRole } from './mic_state';
import { applyFirstPresenceList } from './presence_lists';
import { updateUsers } from './repaint';
import { ask, type Outcome } from './requests';
import { currentSession, type MessageHandlers, type RoomSession } from './room_session';
import { applySelfAuthorityOf } from './self';
import { appendRoomWelcomeFromSettings } from './system_lines';

/**
 * Limited to string fields whose names start with `Room_`, so that the loops over the tables can
 * assign any text they find.
 */
type TextSetting = {
  [Key in keyof RoomState]: RoomState[Key] extends string ? Key : never;
}[keyof RoomState] &
  `Room_${string}`;

/**
 * The names are separated by spaces, with the preferred one first.
 */
const TEXTS: readonly (readonly [setting: TextSetting, names: string])[] = [
  ['Room_name_ar', 'name_ar nameAr'],
  ['Room_name_en', 'name_en nameEn'],
  ['Room_size', 'size'],
  ['Room_number', 'number roomNo'],
  ['Room_talk_1', 'talk_1'],
  ['Room_talk_2', 'talk_2'],
  ['Room_talk_3', 'talk_3'],
  ['Room_talk_4', 'talk_4'],
  ['Room_talk_5', 'talk_5'],
  ['Room_sml_1', 'sml_1'],
  ['Room_sml_2', 'sml_2'],
  ['Room_sml_3', 'sml_3'],
  ['Room_sml_4', 'sml_4'],
  ['Room_sml_5', 'sml_5'],
  ['Room_sml_allow', 'sml_allow'],
  ['Room_alertset', 'alertset'],
  ['Room_master_add', 'master_add'],
  ['Room_master_set', 'master_set'],
  ['Room_look_msg', 'room_look_msg'],
  ['Room_url_setting', 'url_setting'],
  ['Room_disable_user1', 'disable_user1'],
];

/** Settings with one digit of a few; anything else in them is no choice. */
const CHOICES: readonly (readonly [setting: TextSetting, names: string, allowed: RegExp])[] = [
  ['Room_talk_setting', 'talk_setting tkchk', /^[0-4]$/],
  ['Room_cam_set1', 'cam_set1 camchk', /^[0-3]$/],
  ['Room_private_set', 'private_set prvset', /^[0-3]$/],
  ['Room_look_set', 'room_look_set', /^[0-2]$/],
];

/**
 * These fields can also hold a digit or a colour, so a candidate must pass `isWelcome` before it
 * is shown.
 */
const WELCOME = 'titel_2 title_2 legacy_style_text';
const STYLE = 'style_mob style_room color_1 legacy_style_code';
const COLOR = /^#?[0-9a-f]{6,8}$/i;
const FOUR_MICS = '4';
const NOBODY_TALKS = '3';
const OLD_GREY: HexColor = '#AFAFAF';

/** The texts that the room's map and its older parts hold under these names, the best one first. */
function* textsOf(names: string, maps: readonly Data[]): Generator<string> {
  // Names go before maps: `name_ar` in the legacy part wins over `nameAr` in the message itself.
  // Unusable texts, such as a blank one or "NULL", are skipped, so a later source can still supply
  // the value.
  for (const name of names.split(' ')) {
    for (const map of maps) {
      const text = textOf(map[name]);
      if (isUsable(text)) yield text;
    }
  }
}

function first(texts: Iterable<string>, accept: (text: string) => boolean): string | undefined {
  for (const text of texts) if (accept(text)) return text;
  return undefined;
}

/** Whether a flag is on, undefined when the value doesn't say. */
function readFlag(value: unknown): boolean | undefined {
  // A usable text other than "1" or "true" means off, so "yes" gives false. An empty one gives
  // undefined, and the caller keeps its old value.
  const text = textOf(value).toLowerCase();
  return isUsable(text) ? text === '1' || text === 'true' : undefined;
}

/** Takes over the settings that a room's map holds; what it leaves out stays as it is. */
export function applyRoomSettings(data: Data): void {
  const { room } = model;
  const legacy = mapOf(data.legacy);
  const current = [data, legacy];
  // Only the plain texts are also looked up in the override. Choices, welcome, style and
  // microphone settings use just the message and its legacy part.
  const all = [...current, mapOf(legacy.override)];

  for (const [setting, names] of TEXTS) {
    room[setting] = first(textsOf(names, all), () => true) ?? room[setting];
  }
  for (const [setting, names, allowed] of CHOICES) {
    const choice = first(textsOf(names, current), (text) => allowed.test(text));
    // A value out of range changes nothing: "7" leaves a stored "2" in place. If nothing is stored
    // yet, the setting becomes "0".
    room[setting] = choice ?? (room[setting] || '0');
  }
  const isWelcome = (text: string) => !COLOR.test(text) && !/^([0-4]|undefined)$/i.test(text);
  room.Room_welcome = first(textsOf(WELCOME, current), isWelcome) ?? room.Room_welcome;
  const style = first(textsOf(STYLE, current), (text) => text === '1' || COLOR.test(text));
  // "1" is a style of its own that stands for the old grey.
  if (style) applyStyle(style === '1' ? OLD_GREY : style);
  // Must follow the loop over the choices, because it reads the talk setting stored there.
  applyMicSettings(data, legacy);
}

/**
 * The style is stored even when it can't be parsed as a colour; the two model colours then stay as
 * they were.
 */
function applyStyle(style: string): void {
  model.room.Room_style = style;
  const color = parseHexColor(style);
  if (!color) return;
  model.RoomColor = color;
  model.RoomColor1 = lighter(color, 17);
}

function applyMicSettings(data: Data, legacy: Data): void {
  const { room } = model;
  const told = (name: string) => firstOf(data, name) ?? legacy[name];
  const slots = integerOrNull(told('micSlots'));
  // Zero is a valid number of slots; a negative one is ignored.
  if (slots !== null && slots >= 0) room.MicSlots = slots;
  room.VoiceMode =
    first(textsOf('voiceMode voice_mode', [data, legacy]), () => true) ?? room.VoiceMode;
  room.ApprovalRequired = readFlag(told('approvalRequired')) ?? room.ApprovalRequired;
  // The legacy duplex flag goes first: "1" there turns sharing on even if `sharedMicEnabled` is
  // false.
  room.SharedMicEnabled =
    readFlag(legacy.legacy_duplex_talk ?? data.legacy_duplex_talk) ??
    readFlag(told('sharedMicEnabled')) ??
    room.SharedMicEnabled;
  // Derived from the stored talk setting on each call, so it is also right when the message leaves
  // that setting out.
  room.HandRaiseLocked = room.Room_talk_setting === NOBODY_TALKS;
  // Comes last to overrule the message: with talk setting "4", a `micSlots` of 2 still ends as 4,
  // and no approval is needed.
  if (room.Room_talk_setting === FOUR_MICS) {
    room.MicSlots = 4;
    room.ApprovalRequired = false;
  }
}

/** The whole state of the settings, as the server sends it and answers with it. */
function applySettingsState(data: Data, session: RoomSession): void {
  model.room.lastRoomSettingsSnapshot = data;
  applySelfAuthorityOf(data);
  if (isMap(data.room)) {
    applyRoomSettings(data.room);
    appendRoomWelcomeFromSettings(data.room, 'ROOM_SETTINGS_STATE');
  }
  applyFirstPresenceList(data, session);
  finish(data, session);
}

/**
 * Unlike a full state, an update may carry its settings directly in the message, without a `room`
 * map. It adds no welcome line and applies no member list.
 */
function applySettingsUpdate(data: Data, session: RoomSession): void {
  model.room.lastRoomSettingsSnapshot = data;
  applySelfAuthorityOf(data);
  applyRoomSettings(isMap(data.room) ? data.room : data);
  finish(data, session);
}

function finish({ mic }: Data, session: RoomSession): void {
  if (isMap(mic)) applyMicReport(mic, session);
  sortUsersByMicRole();
  updateUsers();
}

/** Asks for the settings; they are in place when it is done. */
async function refreshRoomSettingsFromServer(roomNo = model.room.RoomNo): Promise<Outcome> {
  // Remembered before the wait. If the session has been replaced when the reply arrives, the reply
  // is not applied, though the caller still gets the outcome.
  const session = currentSession();
  const outcome = await ask((transport) => transport.roomSettingsGet(roomNo));
  if (outcome.status === 'done' && session?.isCurrent) applySettingsState(outcome.reply, session);
  return outcome;
}

interface SettingsChange {
  /** The section of the settings: "advanced", "private", "emoticons", "webcam", "voice"... */
  readonly kind: string;
  readonly patch: Data;
  readonly roomNo?: string;
}

/** Changes settings of the room for everybody. */
async function sendV2RoomSettings(change: SettingsChange): Promise<Outcome> {
  const { roomNo = model.room.RoomNo } = change;
  const session = currentSession();
  // `roomNo` comes after the spread, so the current room fills in when the change names none.
  const outcome = await ask((transport) => transport.roomSettingsUpdate({ ...change, roomNo }));
  // Not awaited: the caller gets the outcome of the update before the refreshed settings are in
  // the model.
  if (outcome.status === 'done' && session?.isCurrent) void refreshRoomSettingsFromServer(roomNo);
  return outcome;
}

export const roomSettingsHandlers: MessageHandlers = {
  ROOM_SETTINGS_STATE: applySettingsState,
  ROOM_SETTINGS_UPDATED: applySettingsUpdate,
};

export const roomSettingsOperations = { refreshRoomSettingsFromServer, sendV2RoomSettings };
