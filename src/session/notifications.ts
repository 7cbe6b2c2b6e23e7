import { model } from '../model/model';
import { asNickname, isSameNick, normNick } from '../model/nicknames';
import type { RoomState } from '../model/room_state';
import { parseJson, stringifyJson } from '../platform/bigint_json';
import type { NotificationRequest, PushedMessage } from '../platform/notifications';
import { platform } from '../platform/platform';
import { decodeNickname } from '../text/decode_nickname';
import { integerOf, type JsonObject, objectOf, pickText, textOf } from '../text/lenient_json';
import { navigation } from '../ui/navigation';
import { perOwner } from './per_owner';

/** The content of a notification, and the data for a tap on it. */
export interface NotificationContent {
  /**
   * A newer notification replaces the older one with the same tag, within the same room and for the
   * same nickname. The tags of private conversations are in `chat/conversation_notifications`; the
   * others are "ring" for an incoming call, "mention" for messages with the user's name, "mic" for
   * their turn at the mic, and "game" for a game that waits for them.
   */
  readonly tag: string;
  /**
   * Identifies one of several items that the notification stands for. The notification stays until the last
   * item is removed.
   */
  readonly about?: string | number;
  /** A function if the notification can stand for several items; `count` is their number. */
  readonly title: string | ((count: number) => string);
  readonly body: string;
  /**
   * Stored with the notification, together with the room. `type` decides where a tap leads, see
   * `app/notification_taps`.
   */
  readonly data: JsonObject;
}

/** How the device draws attention to the notification. */
type AlertStyle = Pick<NotificationRequest, 'sound' | 'vibration'>;

/** For notifications that appear without sound or vibration. */
export const SILENT: AlertStyle = { sound: false, vibration: false };

let onOpened: (data: JsonObject) => void = () => {};
let setup: Promise<void> | null = null;

/** Initializes notifications once. If this fails at startup, it is retried before the next notification. */
function ready(): Promise<void> {
  setup ??= prepare().catch((error) => {
    setup = null;
    console.debug(`notification init failed: ${error}`);
  });
  return setup;
}

async function prepare(): Promise<void> {
  const { notifications } = platform;
  await notifications.initialize(handlePayload, isForThisTab);
  handlePayload((await notifications.launchPayload().catch(() => null)) ?? '');
  // Not awaited, since the user may take a long time to answer.
  void notifications.requestPermission().catch(() => false);
}

/** Whether the user is in the notification's room in this tab, and under the nickname that it was sent to. */
function isForThisTab(payload: string): boolean {
  const data = decodePayload(payload);
  return model.room.isStaying && isCurrentRoom(roomOfNotification(data)) && isForOwnName(data);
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

/** The room number of a notification, "" if it has none. */
export function roomOfNotification(data: JsonObject): string {
  return pickText(data, 'roomNo', 'room_no', 'roomNumber', 'room_number', 'room');
}

/**
 * Whether a notification is for the user's current nickname. It may also come from an earlier stay or
 * another tab.
 */
export function isForOwnName({ toNickname }: JsonObject): boolean {
  const name = asNickname(textOf(toNickname));
  return name === '' || isSameNick(name, model.ownNickname);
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

/** The data of a pushed message. Names are decoded to plain text, as in the app's own notifications. */
function readPushed(data: JsonObject): JsonObject {
  const written = pickText(data, ...PEER_KEYS, 'sender', 'nickname');
  const peer = decodeNickname(written, integerOf(data.fromNameId));
  const toNickname = decodeNickname(data.toNickname, model.ownNameId);
  return { ...data, ...(peer && { peer }), ...(toNickname && { toNickname }) };
}

/** Shows a pushed message that arrived in the foreground. In the background, the device shows it. */
async function showPushed({ id, data, notification }: PushedMessage): Promise<void> {
  // The values can be private: only the keys may be logged.
  console.debug(`FCM foreground data: ${Object.keys(data).join(', ')}`);
  if (!notification || isOnScreen(roomOfNotification(data))) return;
  await ready();
  await platform.notifications.show({
    ...notification,
    tag: `push-${id}`,
    payload: stringifyJson(readPushed(data)),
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

/** Added to each notification's tag, since other browser tabs can be in other rooms or use other nicknames. */
const stayTag = () => `/${model.room.number.trim()}/${normNick(model.ownNickname)}`;

/** The items that the notification with each tag stands for, newest last. */
const shownByTag = perOwner<RoomState, Map<string, Map<string | number, NotificationContent>>>(
  () => new Map(),
);

function shownUnder(tag: string): Map<string | number, NotificationContent> {
  const all = shownByTag(model.room).get(tag) ?? new Map();
  shownByTag(model.room).set(tag, all);
  return all;
}

/** Shows the newest item of a notification. The title can include the number of items. */
function display(
  { tag, title, body, data }: NotificationContent,
  style: AlertStyle,
): Promise<boolean> {
  const request = {
    tag: tag + stayTag(),
    title: typeof title === 'string' ? title : title(shownUnder(tag).size),
    body,
    payload: stringifyJson({ roomNo: model.room.number, toNickname: model.ownNickname, ...data }),
    ...style,
  };
  return enqueue(async () => {
    await ready();
    await platform.notifications.show(request);
  });
}

let lastTask: Promise<unknown> = Promise.resolve();

/**
 * Runs the tasks in sequence. Otherwise, a notification that is canceled before it appears would stay.
 * Never rejects; resolves with false if the task has failed.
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

/** The app's system notifications, which the user sees outside the app. */
export const notifications = {
  /**
   * Prepares notifications and push messages; rejects if push messages aren't available. `opened` receives
   * the data of each notification that the user taps, including one that has started the app.
   */
  async init(opened: (data: JsonObject) => void): Promise<void> {
    onOpened = opened;
    await ready();
    await followPushes();
  },

  /**
   * Shows a notification, which replaces the previous one with the same tag. Resolves with false if the
   * user has blocked notifications or the device has failed. Everything in the notification must also be
   * visible in the app.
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

  /** The items that the notification with this tag stands for, as far as this page has shown them. */
  shownUnder: (tag: string): ReadonlyMap<string | number, unknown> => shownUnder(tag),

  /**
   * Removes some or all items from a notification. The notification disappears with its last item, and
   * otherwise shows the rest.
   */
  async cancel(tag: string, about?: readonly (string | number)[]): Promise<void> {
    const all = shownUnder(tag);
    const removed = (about ?? [...all.keys()]).filter((one) => all.delete(one));
    const newest = [...all.values()].at(-1);
    const fullTag = tag + stayTag();
    if (!newest) await enqueue(() => platform.notifications.cancel((shown) => shown === fullTag));
    else if (removed.length > 0) await display(newest, SILENT);
  },

  /** Called when the user leaves the room, since a tap on its notifications would then lead nowhere. */
  async cancelAll(): Promise<void> {
    const suffix = stayTag();
    shownByTag(model.room).clear();
    await enqueue(() => platform.notifications.cancel((shown) => shown.endsWith(suffix)));
  },
};
