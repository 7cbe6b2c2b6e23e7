/*
 * Checks which notifications reach the device, what a tap on them hands to the app, and how they
 * are withdrawn. One fake device serves all tests, while the room and the list of opened data
 * start afresh each time. Pushed messages enter through the device's messaging, the app's own
 * through show(), and both kinds of tap end in the callback given to init().
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { model } from '../model/model';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import type { JsonObject } from '../text/lenient_json';
import { navigation } from '../ui/navigation';
import { notifications } from './notifications';

const notification = { title: 'Nour', body: 'Are you there?' };

const device = fakePlatform();
let opened: JsonObject[];

beforeEach(async () => {
  // Must come before init(), which sets up the current platform and may already pass on the data
  // of a notification that started the app.
  setPlatform(device);
  model.resetRoom();
  opened = [];
  await notifications.init((data) => opened.push(data));
});

async function arrive(data: JsonObject, shown = true): Promise<void> {
  device.messaging.arrive({ id: 'a', data, ...(shown && { notification }) });
  // Nobody awaits the display of a pushed message, so pending work gets a chance to finish here.
  await device.clock.advance(0);
}

test('shows push messages, except those about the room on screen', async () => {
  model.room.number = '7';
  navigation.replaceAll('/RoomChatScr');
  await arrive({ room_no: ' 7 ' });
  await arrive({ room_no: '8' }, false);
  expect(device.notifications.shown).toEqual([]);

  // Shown because it concerns another room; the next one concerns the user's room, but another
  // screen is open by then.
  await arrive({ room_no: '8' });
  navigation.replaceAll('/GeneralSetSrc');
  await arrive({ room_no: '7', vibrate: 0 });
  expect(device.notifications.shown).toMatchObject([
    { ...notification, sound: true, vibration: true },
    { sound: true, vibration: false },
  ]);
});

test('does not log the content of push messages', async () => {
  const log = vi.spyOn(console, 'debug').mockImplementation(() => {});
  await arrive({ type: 'dm', peer: 'Nour', text: 'My secret' });
  const logged = log.mock.calls.join();
  // Restored before the expectations, so that a failing one doesn't leave the console silenced.
  log.mockRestore();
  expect(logged).toContain('type, peer, text');
  expect(logged).not.toMatch(/Nour|secret/);
});

test('tapping a notification passes its data to the app, if it has any', async () => {
  // The callId is beyond 2^53, so an ordinary number would lose its last digits on the way through
  // the payload. The roomNo and the empty toNickname given here replace the values that show()
  // would fill in.
  const data = { type: 'call', roomNo: '7', toNickname: '', callId: 1760000000000000123n };
  await notifications.show({ tag: 'call-6', title: 'Nour', body: 'Incoming call', data });
  device.notifications.tap(device.notifications.shown.at(-1)!.payload);
  // None of these payloads holds a JSON object with data, so the taps must not reach the callback.
  for (const payload of ['', '1', 'room_session', '[1]', '{']) device.notifications.tap(payload);
  const pushed = { roomNo: '8', fromNickname: '<b>Root</b>' };
  device.messaging.open({ id: 'b', data: pushed });
  expect(opened).toEqual([data, { ...pushed, peer: 'Root' }]);
});

test("show() resolves with false if the phone doesn't show notifications", async () => {
  const refusal = vi
    .spyOn(device.notifications, 'show')
    .mockRejectedValue(new Error('Not allowed'));
  const call = { tag: 'call-6', title: 'Nour', body: 'Incoming call', data: {} };
  expect(await notifications.show(call)).toBe(false);
  expect(refusal).toHaveBeenCalledOnce();
  refusal.mockRestore();
});

test('notifications that were removed when the user left the room do not reappear', async () => {
  for (const about of [1, 2]) {
    await notifications.show({ tag: 'mention', about, title: 'Omar', body: 'Hi Nour', data: {} });
  }
  await notifications.cancelAll();
  // The chat is still on screen, so its mentions may be marked as read now.
  await notifications.cancel('mention', [2]);
  expect(device.notifications.tray).not.toContain('Omar');
});
