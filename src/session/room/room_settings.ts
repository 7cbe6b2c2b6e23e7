import { runInAction } from 'mobx';
import { model } from '../../model/model';
import { addRecentWrite, SERVER_LAG_MS, withRecentWrites } from '../../remote/lagging_value';
import type { Outcome } from '../../remote/outcome';
import {
  firstOf,
  integerOrNull,
  isJsonObject,
  isUsable,
  type JsonObject,
  objectOf,
  textOf,
} from '../../text/lenient_json';
import { lighter, parseHexColor } from '../../ui/colors';
import { applyFirstPresenceList } from '../members/presence_lists';
import { applyMicReport, sortByMicPlace } from '../mic/mic_state';
import { appendWelcome } from '../non_message_lines';
import { applyOwnAuthorityFrom } from '../own_member';
import { type Request, sendRequest } from '../requests';
import {
  currentSession,
  type MessageHandler,
  type MessageHandlers,
  type RoomSession,
} from '../room_session';
import { readEditedSettings, readRoomSettings } from './settings_reader';

/** Applies the room settings in a message from the server. */
export function applyRoomSettings(data: JsonObject): void {
  const { room } = model;
  const { talkPolicy } = room.settings;
  const settings = readRoomSettings(data, room.settings);
  const editable = readEditedSettings(data, room.editableSettings);
  room.settings = { ...room.settings, ...settings };
  room.editableSettings = { ...room.editableSettings, ...settings, ...editable };
  const color = parseHexColor(room.settings.color);
  if (color) {
    model.roomColor = color;
    model.lighterRoomColor = lighter(color, 17);
  }
  // A new talk policy unlocks hand raising until a mic report says otherwise.
  if (room.settings.talkPolicy !== talkPolicy) room.handRaiseLocked = false;
  applyMicSettings(data);
}

function applyMicSettings(data: JsonObject): void {
  const { room } = model;
  const legacy = objectOf(data.legacy);
  const read = (name: string) => firstOf(data, name) ?? legacy[name];
  const seats = integerOrNull(read('micSlots'));
  if (seats !== null && seats >= 0) room.seatCount = seats;
  room.micApprovalRequired = readFlag(read('approvalRequired')) ?? room.micApprovalRequired;
  if (room.settings.talkPolicy === 'fourSeats') {
    room.seatCount = 4;
    room.micApprovalRequired = false;
  }
}

/** Whether a flag is on; undefined if the value is unusable. */
function readFlag(value: unknown): boolean | undefined {
  const text = textOf(value).toLowerCase();
  return isUsable(text) ? text === '1' || text === 'true' : undefined;
}

/** Recent changes, which the server's replies may not contain yet. */
const recentChanges = () => withRecentWrites<readonly JsonObject[]>(model.room, []);

/** Applies the complete settings, which the server sends both in replies and unrequested. */
function applySettingsState(data: JsonObject, session: RoomSession, isReply = false): void {
  applyOwnAuthorityFrom(data);
  if (isJsonObject(data.room)) {
    const received = { legacy: data.legacy, ...data.room };
    if (isReply) for (const settings of [received, ...recentChanges()]) applyRoomSettings(settings);
    // Unrequested settings are newer than everything received before, and also newer than a reply that
    // arrives soon afterwards.
    else applyChange(received);
    model.room.areSettingsRead ||= Object.keys(data.room).length > 0;
    appendWelcome();
  }
  applyFirstPresenceList(data, session);
  applyMicAndSort(data, session);
}

function applySettingsUpdate(data: JsonObject, session: RoomSession): void {
  applyOwnAuthorityFrom(data);
  applyChange({ legacy: data.legacy, ...(isJsonObject(data.room) ? data.room : data) });
  applyMicAndSort(data, session);
}

function applyChange(change: JsonObject): void {
  applyRoomSettings(change);
  addRecentWrite<readonly JsonObject[]>(model.room, (changes) => [...changes, change]);
}

function applyMicAndSort({ mic }: JsonObject, session: RoomSession): void {
  if (isJsonObject(mic)) applyMicReport(mic, session);
  sortByMicPlace();
}

/**
 * The values that may be outdated in a reply. Every change replaces a value, so comparing the references
 * shows what has changed.
 */
function volatileState() {
  const { settings, editableSettings, ownAuthority, micHolders, micQueue } = model.room;
  const { seatCount, micApprovalRequired, handRaiseLocked } = model.room;
  const mic = { micHolders, micQueue, seatCount, micApprovalRequired, handRaiseLocked };
  return { settings, editableSettings, ownAuthority, ...mic };
}

/**
 * Sends a request and applies its reply, except for values that have changed since the request was sent:
 * those may be newer, however late the reply arrives. `recentChanges` solves another problem: for a while
 * after a change, servers still reply with the old values.
 */
async function requestAndApply(request: Request, apply: MessageHandler): Promise<Outcome> {
  const session = currentSession();
  const pending = sendRequest(request);
  // Waits until the message that triggered this request is completely applied, since the reply is newer
  // than that message.
  await null;
  const before = volatileState();
  const outcome = await pending;
  if (outcome.status !== 'done' || !session?.isCurrent) return outcome;
  const { reply } = outcome;
  const after = volatileState();
  const { micHolders, micQueue, ownAuthority, ...rules } = changed(before, after);
  const applicable = {
    ...reply,
    ...((micHolders || micQueue) && { mic: null }),
    ...(ownAuthority && { selfAuthority: null, authority: null }),
  };
  runInAction(() => {
    apply(applicable, session, true);
    const { room } = model;
    const settings = { ...room.settings, ...changed(before.settings, after.settings) };
    const editableSettings = {
      ...room.editableSettings,
      ...changed(before.editableSettings, after.editableSettings),
    };
    Object.assign(room, rules, { settings, editableSettings });
    applyRoomSettings({});
  });
  handledReplies.add(reply);
  return outcome;
}

function fetchSettings(): Promise<Outcome> {
  const { number } = model.room;
  return requestAndApply((transport) => transport.roomSettingsGet(number), applySettingsState);
}

/** Requests the settings. They are applied when this resolves. */
export async function refreshRoomSettings(): Promise<Outcome> {
  const session = currentSession();
  // However late the reply arrives, it may contain the state from the time of the request.
  const mayBeStale = recentChanges().length > 0;
  const outcome = await fetchSettings();
  // Requests the settings again once the server must know the recent changes. From then on, its values
  // always apply.
  if (session?.isCurrent && mayBeStale) {
    session.scope.after(SERVER_LAG_MS, () => void fetchSettings());
  }
  return outcome;
}

function changed<Fields extends object>(before: Fields, after: Fields): Partial<Fields> {
  const isNew = ([name, value]: [string, unknown]) => value !== before[name as keyof Fields];
  return Object.fromEntries(Object.entries(after).filter(isNew)) as Partial<Fields>;
}

interface SettingsChange {
  /** The section of the settings, such as "advanced", "private", "emoticons", "webcam" or "voice". */
  readonly kind: string;
  readonly patch: JsonObject;
}

/** Changes the room's settings for everybody. They are applied when this resolves. */
export async function changeRoomSettings({ kind, patch }: SettingsChange): Promise<Outcome> {
  const session = currentSession();
  const { number: roomNo } = model.room;
  const outcome = await requestAndApply(
    (transport) => transport.roomSettingsUpdate({ kind, patch, roomNo }),
    (reply, session) => {
      // The reply may omit the accepted values or contain null instead, so they are applied first. Other
      // values in the reply override them.
      applyChange(patch);
      applySettingsUpdate(reply, session);
    },
  );
  if (outcome.status === 'done' && session?.isCurrent) await refreshRoomSettings();
  return outcome;
}

/**
 * Replies that `requestAndApply` has already applied. They also reach the message handlers, like every
 * message.
 */
const handledReplies = new WeakSet<JsonObject>();

function unlessHandled(handle: MessageHandler): MessageHandler {
  return (data, ...rest) => {
    if (!handledReplies.has(data)) handle(data, ...rest);
  };
}

export const roomSettingsHandlers: MessageHandlers = {
  ROOM_SETTINGS_STATE: unlessHandled(applySettingsState),
  ROOM_SETTINGS_UPDATED: unlessHandled(applySettingsUpdate),
};
