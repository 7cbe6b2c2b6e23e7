import { model } from '../model/model';
import { asNickname, normNick, sameNick } from '../model/nicknames';
import type { RoomState } from '../model/room_state';
import { jsonOf, parseJson } from '../platform/bigint_json';
import type { NotificationRequest, PushedMessage } from '../platform/notifications';
import { platform } from '../platform/platform';
import { integerOf, type JsonObject, objectOf, pickText, textOf } from '../text/lenient_json';
import { readNickname } from '../text/read_nickname';
import { navigation } from '../ui/navigation';
import { perOwner } from './per_owner';

/** What a notification tells, and what a tap on it needs to know. */
export interface NotificationContent {
  /**
   * A newer notification of the same tag, in the same room and to the same name, replaces the older
   * one. Those of private conversations are in `chat/conversation_notifications`; a call that rings takes "ring", all that
   * is said of the user "mention", their turn at the mic "mic", and a game that waits for them "game".
   */
  readonly tag: string;
  /** Whom or what it tells of, where that can be several: it stays until the last of them is over. */
  readonly about?: string | number;
  /** Where there can be several, for so many. */
  readonly title: string | ((count: number) => string);
  readonly body: string;
  /** Beside the room; `type` says where a tap leads, in `app/notification_taps`. */
  readonly data: JsonObject;
}

/** In which ways the device calls the user to it. */
type AlertStyle = Pick<NotificationRequest, 'sound' | 'vibration'>;

/** It is only there to be found. */
export const SILENTLY: AlertStyle = { sound: false, vibration: false };

let onOpened: (data: JsonObject) => void = () => {};
let setup: Promise<void> | null = null;

/** Prepares the device once. What failed at start-up is tried again before the next notification. */
function ready(): Promise<void> {
  setup ??= prepare().catch((error) => {
    setup = null;
    console.debug(`Preparing notifications failed: ${error}`);
  });
  return setup;
}

async function prepare(): Promise<void> {
  const { notifications } = platform;
  await notifications.initialize(handlePayload, isForThisTab);
  handlePayload((await notifications.launchPayload().catch(() => null)) ?? '');
  // Not awaited: the user may take any time to answer.
  void notifications.requestPermission().catch(() => false);
}

/** Whether the user is here in the room, and under the name, that the notification is about. */
function isForThisTab(payload: string): boolean {
  const data = decodePayload(payload);
  return model.room.isStaying && isCurrentRoom(notifiedRoom(data)) && isForOwnName(data);
}

function handlePayload(payload: string): void {
  handleTap(decodePayload(payload));
}

function handleTap(data: JsonObject): void {
  if (Object.keys(data).length > 0) onOpened(data);
}

function decodePayload(payload: string): JsonObject {
  try {
    return objectOf(parseJson(payload));
  } catch {
    return {};
  }
}

/** The number of the room that a notification is about, "" when it names none. */
export function notifiedRoom(data: JsonObject): string {
  return pickText(data, 'roomNo', 'room_no', 'roomNumber', 'room_number', 'room');
}

/** Whether a notification isn't for another name, under which the user was here or in another tab. */
export function isForOwnName({ toNickname }: JsonObject): boolean {
  const name = asNickname(textOf(toNickname));
  return name === '' || sameNick(name, model.ownNickname);
}

export function isCurrentRoom(roomNumber: string): boolean {
  return roomNumber !== '' && roomNumber === model.room.number.trim();
}

async function followPushes(): Promise<void> {
  const { messaging } = platform;
  await messaging.initialize();
  await messaging.requestPermission().catch(() => false);
  messaging.onMessageOpened(({ data }) => handleTap(readPushed(data)));
  messaging.onForegroundMessage((message) => void showPushed(message).catch(() => {}));
  handleTap(readPushed((await messaging.initialMessage())?.data ?? {}));
}

const PEER_KEYS = ['peer', 'peerName', 'peer_name', 'fromNickname', 'from_nickname'];

/** What the service has pushed, with its names read: those in the app's own notifications are. */
function readPushed(data: JsonObject): JsonObject {
  const written = pickText(data, ...PEER_KEYS, 'sender', 'nickname');
  const peer = readNickname(written, integerOf(data.fromNameId));
  const toNickname = readNickname(data.toNickname, model.ownNameId);
  return { ...data, ...(peer && { peer }), ...(toNickname && { toNickname }) };
}

/** The device shows pushed messages itself only while the app is in the background. */
async function showPushed({ id, data, notification }: PushedMessage): Promise<void> {
  // Values can be private: only the names of the keys may be logged.
  console.debug(`Pushed message in the foreground with: ${Object.keys(data).join(', ')}`);
  if (!notification || isOnScreen(notifiedRoom(data))) return;
  await ready();
  await platform.notifications.show({
    ...notification,
    tag: `push-${id}`,
    payload: jsonOf(readPushed(data)),
    sound: textOf(data.playSound) !== '0',
    vibration: textOf(data.vibrate) !== '0',
  });
}

function isOnScreen(roomNumber: string): boolean {
  return (
    model.isAppInForeground &&
    navigation.currentRoute === '/RoomChatScr' &&
    isCurrentRoom(roomNumber)
  );
}

/** Other tabs may be in other rooms, or there under other names: each has its own notifications. */
const stayTag = () => `/${model.room.number.trim()}/${normNick(model.ownNickname)}`;

/** What the notification of each tag tells now, the newest last. */
const shownByTag = perOwner<RoomState, Map<string, Map<string | number, NotificationContent>>>(
  () => new Map(),
);

function shownUnder(tag: string): Map<string | number, NotificationContent> {
  const all = shownByTag(model.room).get(tag) ?? new Map();
  shownByTag(model.room).set(tag, all);
  return all;
}

/** Shows the newest of what the notification tells, which counts the others. */
function display(
  { tag, title, body, data }: NotificationContent,
  style: AlertStyle,
): Promise<boolean> {
  const request = {
    tag: tag + stayTag(),
    title: typeof title === 'string' ? title : title(shownUnder(tag).size),
    body,
    payload: jsonOf({ roomNo: model.room.number, toNickname: model.ownNickname, ...data }),
    ...style,
  };
  return enqueue(async () => {
    await ready();
    await platform.notifications.show(request);
  });
}

let lastTask: Promise<unknown> = Promise.resolve();

/**
 * One after the other, so that what is over before it was shown doesn't stay. Never fails: tells
 * whether it was done.
 */
function enqueue(task: () => Promise<void>): Promise<boolean> {
  const done = lastTask.then(task).then(
    () => true,
    (error) => {
      console.debug('[Notification]', error);
      return false;
    },
  );
  lastTask = done;
  return done;
}

/** What the app tells its user outside its own screens. */
export const notifications = {
  /**
   * Prepares notifications and follows the pushed ones; rejects where there are no pushed ones.
   * `opened` gets the data of each notification that the user taps, also of one that opened the app.
   */
  async init(opened: (data: JsonObject) => void): Promise<void> {
    onOpened = opened;
    await ready();
    await followPushes();
  },

  /**
   * Shows a notification in place of the older one of the same tag; false when the user allows none,
   * or the device has failed. What it tells is in the app, too.
   */
  async show(
    content: NotificationContent,
    style: AlertStyle = { sound: true, vibration: true },
  ): Promise<boolean> {
    const { tag, about = '' } = content;
    shownUnder(tag).delete(about);
    shownUnder(tag).set(about, content);
    return display(content, style);
  },

  /** What the notification of that tag tells of, as far as this page has shown it. */
  shownUnder: (tag: string): ReadonlyMap<string | number, unknown> => shownUnder(tag),

  /** What it tells of these, or all that it tells, is over: it goes with the last, and else tells of the others. */
  async cancel(tag: string, about?: readonly (string | number)[]): Promise<void> {
    const all = shownUnder(tag);
    const removed = (about ?? [...all.keys()]).filter((one) => all.delete(one));
    const newest = [...all.values()].at(-1);
    const fullTag = tag + stayTag();
    if (!newest) await enqueue(() => platform.notifications.cancel((shown) => shown === fullTag));
    else if (removed.length > 0) await display(newest, SILENTLY);
  },

  /** The user leaves the room: a tap would find nothing of what its notifications tell. */
  async cancelAll(): Promise<void> {
    const suffix = stayTag();
    shownByTag(model.room).clear();
    await enqueue(() => platform.notifications.cancel((shown) => shown.endsWith(suffix)));
  },
};
