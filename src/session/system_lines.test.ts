/*
 * Checks which system lines and welcomes reach the public chat, and how their text looks there.
 * Each test writes through the functions under test and reads the result from the simulated room's
 * lines. Time passes only when a test advances the simulated clock.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import { appendRoomWelcomeFromSettings, appendSystem } from './system_lines';
import { TestRoom } from './testing';

let room: TestRoom;

// A new room and session for each test, because texts are remembered per session and would
// otherwise suppress lines in the next test.
beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

// Case and the number of spaces don't make a text new, but another kind or another name does. An
// ordinary repeat is let through at exactly 1000 ms; the reconnect text is still held back at
// 14,999 ms.
test.each([
  ['Sara left', 'sara  LEFT', 'RoomAction', 999, 1],
  ['Sara left', 'Sara left', 'RoomAction', 1000, 2],
  ['Sara left', 'Sara left', 'Warn', 0, 2],
  ['Reconnected', 'Reconnected', 'RoomAction', 14_999, 1],
  ['سارة غادر الغرفة', 'سارة غادر الغرفة', 'RoomAction', 1399, 1],
  ['سارة غادر الغرفة', 'علي غادر الغرفة', 'RoomAction', 0, 2],
] as const)(
  '%j and then %j (%s) after %i ms are %i lines',
  async (first, second, kind, ms, count) => {
    appendSystem(first, 'RoomAction');
    await room.device.clock.advance(ms);
    appendSystem(second, kind);
    expect(room.texts).toHaveLength(count);
  },
);

test('a new connection may say again what the last one said', async () => {
  appendSystem('Reconnected', 'RoomAction');
  await room.connect();
  appendSystem('Reconnected', 'RoomAction');
  expect(room.texts).toHaveLength(2);
});

// The second call has only whitespace and adds no line.
test('a text is text, whatever it looks like', () => {
  appendSystem('  <img src=x> & "Ali"\nleft ', 'RoomAction');
  appendSystem(' \n ', 'RoomAction');
  expect(room.texts).toEqual(['&lt;img src=x&gt; &amp; &quot;Ali&quot;<br>left']);
});

// The colour and the number in the first row are not taken for a welcome. Three arrows become one
// line break, even with a space between them. The word 'null' counts as no welcome, so the model's
// text is used.
test.each([
  [{ titel_2: '#FF00AA', title_2: '3', welcome: 'Hi %NAME%↕ ↕↕welcome' }, 'Hi Nour<br>welcome'],
  [{ welcomeText: 'own', legacy: { override: { title_2: 'legacy' } } }, 'legacy'],
  [{ welcome: 'null' }, 'From the settings'],
])('of %j the welcome is %j', (settings, welcome) => {
  model.room.Room_welcome = 'From the settings';
  appendRoomWelcomeFromSettings(settings, 'ROOM_STATE');
  expect(room.texts).toEqual([welcome]);
});

// Even a minute later the same words add nothing. After the reset the old lines are gone, so
// 'Hello' shows again.
test('the room welcomes once, again when its words change, and anew at the next entry', async () => {
  appendRoomWelcomeFromSettings({ welcome: 'Hello' }, 'ROOM_STATE');
  await room.device.clock.advance(60_000);
  appendRoomWelcomeFromSettings({ welcome: 'Hello' }, 'ROOM_SETTINGS_STATE');
  appendRoomWelcomeFromSettings({ welcome: 'Welcome' }, 'ROOM_SETTINGS_STATE');
  expect(room.texts).toEqual(['Hello', 'Welcome']);
  model.resetRoom();
  model.room.RoomNo = '7';
  appendRoomWelcomeFromSettings({ welcome: 'Hello' }, 'ROOM_STATE');
  expect(room.texts).toEqual(['Hello']);
});
