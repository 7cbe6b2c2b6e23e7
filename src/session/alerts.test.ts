/*
 * Checks how a message reaches the user as a sound, a vibration or a notification, and which
 * notifications disappear once it is read. Each test feeds server messages into a simulated room
 * and compares what the fake phone and notification tray have recorded. The result depends on
 * personalSettings and model.isAppInForeground, which are shared, so the settings are reset before
 * each test. The clock has to move between two expected sounds, since sounds in quick succession
 * are merged.
 */
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { model } from '../model/model';
import { personalSettings } from '../settings/personal_settings';
import { openRoomScreen } from './room_screen';
import { TestRoom } from './testing';

const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 8, nickname: 'Sara' };

let room: TestRoom;

beforeEach(async () => {
  personalSettings.reset();
  room = new TestRoom();
  await room.beginStay();
  await room.connect();
  // Sounds in quick succession are played only once.
  await room.device.clock.advance(1000);
});

afterEach(() => room.disconnect());

const privateMessage = (id = 1) => room.receive('DM_MSG', { id, from: SARA, to: NOUR, text: 'Hi' });
/**
 * The id combines sender and text, so the same text from Nour and from Sara counts as two
 * messages.
 */
const publicMessage = (text: string, from = SARA) =>
  room.receive('CHAT_MSG', { id: `${from.nameId} ${text}`, from, text });
const called = () => ({
  sounds: room.device.phone.sounds.map(({ asset }) => asset),
  haptics: room.device.phone.haptics,
  notified: room.device.notifications.shown.map(({ sound, vibration }) => [sound, vibration]),
});

// The third row shows that muting private messages takes away the sound but still leaves a
// notification. In the background the sound and vibration belong to the notification, so the app's
// own lists stay empty; in the foreground it is the other way round.
test.each([
  [{}, true, { sounds: ['waves/im.wav'], haptics: [], notified: [[false, false]] }],
  [{ vibration: true }, false, { sounds: [], haptics: [], notified: [[true, true]] }],
  [{ mutePmNotifications: true }, false, { sounds: [], haptics: [], notified: [[false, false]] }],
  [
    { mutePmNotifications: true, vibration: true, privateNotifications: false },
    true,
    { sounds: [], haptics: ['alert'], notified: [] },
  ],
])(
  'with the settings %j, a private message (app in the foreground: %s) causes the alerts %j',
  async (wishes, seen, calls) => {
    Object.assign(personalSettings, wishes);
    model.isAppInForeground = seen;
    await privateMessage();
    expect(called()).toEqual(calls);
  },
);

// Covers both reasons for a missing notification: first the user's setting, then the denied
// permission. Each must lead to one sound from the app itself.
test('in the background, the app plays the sound itself if it cannot show a notification', async () => {
  const { clock, notifications } = room.device;
  model.isAppInForeground = false;
  personalSettings.privateNotifications = false;
  await clock.advance(1000);
  await privateMessage();
  personalSettings.privateNotifications = true;
  notifications.permission = false;
  await clock.advance(1000);
  await privateMessage(2);
  await clock.advance(0);
  const sounds = ['waves/im.wav', 'waves/im.wav'];
  expect(called()).toEqual({ sounds, haptics: [], notified: [] });
});

const inAnotherTab = (where: { number?: string; nickname?: string }) => async () => {
  await room.startPage(where);
  // Sara has also written to the user in that tab.
  await privateMessage(2);
};

// The last column lists the titles left in the tray. Both the mention and the private message are
// titled Sara, so two entries mean that nothing was removed.
test.each([
  // The notification about the mention remains, since its line was not on screen.
  ['that is in the room removes their notifications', async () => {}, ['Sara']],
  [
    'that has lost the room to another tab removes no notifications',
    async () => room.device.instanceLocks.loseAll(),
    ['Sara', 'Sara'],
  ],
  [
    'in another room removes only the notifications of that room',
    inAnotherTab({ number: '8' }),
    ['Sara', 'Sara'],
  ],
  [
    'under another name removes only the notifications for that name',
    inAnotherTab({ nickname: 'Omar' }),
    ['Sara', 'Sara'],
  ],
])('reading messages in a tab %s', async (_, go, left) => {
  const { clock, notifications } = room.device;
  onTestFinished(openRoomScreen());
  model.isAppInForeground = false;
  await publicMessage('Nour, are you there?');
  await privateMessage();
  await go();
  model.isAppInForeground = true;
  await clock.advance(0);
  // Opening the newest conversation is what counts as reading the private message. It happens
  // after go(), so the tab reads it in its changed state.
  model.room.openConversationId = model.room.conversations.rows.at(-1)!.id;
  await clock.advance(0);
  expect(notifications.tray).toEqual(left);
});

// The name is found regardless of case and next to punctuation, but only as a whole word: "nour!"
// matches, "Noura" doesn't.
test.each([
  ['Hello nour!', {}, ['waves/ding.mp3']],
  ['Hello Noura', {}, []],
  ['Hello Nour', { muteNameMentions: true }, []],
  ['Hello Nour', { muteVoiceNoti: true }, []],
])(
  'the public message "%s" with the settings %j plays the sounds %j',
  async (text, wishes, sounds) => {
    Object.assign(personalSettings, wishes);
    // Nour is the user, and their own message must not alert them even though it contains their
    // name.
    await publicMessage(text, NOUR);
    expect(called().sounds).toEqual([]);
    await publicMessage(text);
    expect(called()).toEqual({ sounds, haptics: [], notified: [] });
  },
);
