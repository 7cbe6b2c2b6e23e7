import { model } from '../model/model';
import { normNick, sameNick } from '../model/nicknames';
import type { NotificationChannel, PushedMessage } from '../platform/notifications';
import { platform } from '../platform/platform';
import { type Data, mapOf, pickText, textOf } from '../text/lenient';
import { navigation } from '../ui/navigation';

const ROOM_SESSION_TAG = 'room-session';

const CHANNELS: readonly NotificationChannel[] = [
  {
    id: 'high_importance_channel',
    name: 'High Importance Notifications',
    description: 'This channel is used for important notifications.',
    importance: 'max',
    sound: true,
    vibration: true,
  },
  ...variants('private_messages', 'Private Messages', {
    sv: 'Private Kestro messages with sound and vibration.',
    s: 'Private Kestro messages with sound only.',
    v: 'Private Kestro messages with vibration only.',
    silent: 'Silent private Kestro messages.',
  }),
  ...variants('kestro_alerts', 'Kestro Alerts', {
    sv: 'Mentions, warnings and room announcements with sound and vibration.',
    s: 'Mentions, warnings and room announcements with sound only.',
    v: 'Mentions, warnings and room announcements with vibration only.',
    silent: 'Silent Kestro mentions, warnings and room announcements.',
  }),
  {
    id: 'room_session_channel',
    name: 'Room Session',
    description: 'Keeps the active Kestro room session visible while connected.',
    importance: 'low',
    sound: false,
    vibration: true,
  },
];

/** What a notification tells, and what a tap on it needs to know. */
export interface NotificationContent {
  /**
   * A newer notification of the same tag, in the same room and to the same name, replaces the older
   * one. Private messages take "dm-" and what
   * the peer is known by, calls "call-" and the caller's, and all that is said of the user "mention".
   */
  readonly tag: string;
  readonly title: string;
  readonly body: string;
  /** Beside the room. */
  readonly data: Data;
}

/** One channel for each way to alert, since a channel's way cannot be changed later. */
function variants(
  id: string,
  name: string,
  descriptions: Readonly<Record<'sv' | 's' | 'v' | 'silent', string>>,
): NotificationChannel[] {
  const { sv, s, v, silent } = descriptions;
  return [
    channel(`${id}_sv`, name, sv, true, true),
    channel(`${id}_s`, `${name} — Sound`, s, true, false),
    channel(`${id}_v`, `${name} — Vibrate`, v, false, true),
    channel(`${id}_silent`, `${name} — Silent`, silent, false, false),
  ];
}

function channel(
  id: string,
  name: string,
  description: string,
  sound: boolean,
  vibration: boolean,
): NotificationChannel {
  return { id, name, description, importance: sound ? 'max' : 'high', sound, vibration };
}

/** The channel whose notifications call the user in this way. */
export function channelOf(
  family: 'private_messages' | 'kestro_alerts',
  sound: boolean,
  vibration: boolean,
): NotificationChannel {
  return CHANNELS.find(
    (one) => one.id.startsWith(family) && one.sound === sound && one.vibration === vibration,
  )!;
}

let onOpened: (data: Data) => void = () => {};
let setUp: Promise<void> | null = null;

/** Prepares the device once. What failed at start-up is tried again before the next notification. */
function ready(): Promise<void> {
  setUp ??= prepare().catch((error) => {
    setUp = null;
    console.debug(`notification init failed: ${error}`);
  });
  return setUp;
}

async function prepare(): Promise<void> {
  const { notifications } = platform;
  await notifications.initialize(openPayload, isForThisCopy);
  openPayload((await notifications.launchPayload().catch(() => null)) ?? '');
  for (const each of CHANNELS) await notifications.createChannel(each);
  // Not awaited: the user may take any time to answer.
  void notifications.requestPermission().catch(() => false);
}

/** Whether the user is here in the room, and under the name, that the notification is about. */
function isForThisCopy(payload: string): boolean {
  const data = decodePayload(payload);
  const isHere = ['joined', 'waiting'].includes(model.room.entry);
  return isHere && isCurrentRoom(notifiedRoom(data)) && isForOwnName(data);
}

function openPayload(payload: string): void {
  open(decodePayload(payload));
}

function open(data: Data): void {
  if (Object.keys(data).length > 0) onOpened(data);
}

/** The data as the text that a notification carries, "" when it cannot be one. */
function payloadOf(data: Data): string {
  try {
    return JSON.stringify(data);
  } catch {
    return '';
  }
}

function decodePayload(payload: string): Data {
  try {
    return mapOf(JSON.parse(payload));
  } catch {
    return {};
  }
}

/** The number of the room that a notification is about, "" when it names none. */
export function notifiedRoom(data: Data): string {
  return pickText(data, 'roomNo', 'room_no', 'roomNumber', 'room_number', 'room');
}

/** Whether a notification isn't for another name, under which the user was here or in another tab. */
export function isForOwnName({ toNickname }: Data): boolean {
  const name = textOf(toNickname);
  return name === '' || sameNick(name, model.ownNickname);
}

export function isCurrentRoom(roomNumber: string): boolean {
  return roomNumber !== '' && roomNumber === model.room.number.trim();
}

async function followPushes(): Promise<void> {
  const { messaging } = platform;
  await messaging.initialize();
  await messaging.requestPermission().catch(() => false);
  messaging.onMessageOpened(({ data }) => open(data));
  messaging.onForegroundMessage((message) => void showPushed(message).catch(() => {}));
  messaging.onTokenRefresh((token) => {
    model.pushToken = token.trim();
  });
  open((await messaging.initialMessage())?.data ?? {});
  model.pushToken = (await messaging.token())?.trim() ?? '';
}

/** The device shows pushed messages itself only while the app is in the background. */
async function showPushed({ id, data, notification }: PushedMessage): Promise<void> {
  // Values can be private: only the names of the keys may be logged.
  console.debug(`FCM foreground data: ${Object.keys(data).join(', ')}`);
  if (!notification || isOnScreen(notifiedRoom(data))) return;
  const channelId = textOf(data.channelId) || CHANNELS[0]!.id;
  await ready();
  await platform.notifications.show({
    ...notification,
    tag: `push-${id}`,
    payload: payloadOf(data),
    channelId,
    channelName: channelName(channelId),
    sound: textOf(data.playSound) !== '0',
    vibration: textOf(data.vibrate) !== '0',
  });
}

function channelName(id: string): string {
  if (id.startsWith('private_messages_')) return 'Private Messages';
  if (id.startsWith('kestro_alerts_')) return 'Kestro Alerts';
  return CHANNELS[0]!.name;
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

let lastTask: Promise<unknown> = Promise.resolve();

/**
 * One after the other, so that what is over before it was shown doesn't stay. Never fails: tells
 * whether it was done.
 */
function inTurn(task: () => Promise<void>): Promise<boolean> {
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
  async init(opened: (data: Data) => void): Promise<void> {
    onOpened = opened;
    await ready();
    await followPushes();
  },

  /**
   * Shows a notification in place of the older one of the same tag; false when the user allows none,
   * or the device has failed. What it tells is in the app, too.
   */
  async show(content: NotificationContent, channel = CHANNELS[0]!): Promise<boolean> {
    const { title, body, data } = content;
    const tag = content.tag + stayTag();
    const { id: channelId, name: channelName, sound, vibration } = channel;
    const payload = payloadOf({
      roomNo: model.room.number,
      toNickname: model.ownNickname,
      ...data,
    });
    const look = { channelId, channelName, sound, vibration };
    return inTurn(async () => {
      await ready();
      await platform.notifications.show({ tag, title, body, payload, ...look });
    });
  },

  /** Takes the notification of that tag away, if there is one: what it tells is over. */
  async cancel(tag: string): Promise<void> {
    const over = tag + stayTag();
    await inTurn(() => platform.notifications.cancel((shown) => shown === over));
  },

  /** The user leaves the room: a tap would find nothing of what its notifications tell. */
  async cancelAll(): Promise<void> {
    const over = stayTag();
    await inTurn(() => platform.notifications.cancel((shown) => shown.endsWith(over)));
  },

  async cancelRoomSession(): Promise<void> {
    await platform.notifications.cancel((tag) => tag === ROOM_SESSION_TAG).catch(() => {});
  },
};
