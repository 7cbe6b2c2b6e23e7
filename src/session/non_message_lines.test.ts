/*
 * Checks when room events, reconnect notices and welcome messages become lines of the public chat,
 * and how their text is written. Each test starts with a newly connected TestRoom and reads the
 * result from the shared model. Repeats depend on the device's clock, which the tests advance by
 * hand to land just before or on a limit.
 */
import { beforeEach, expect, test } from 'vitest';
import { dirAndLang } from '../i18n/direction';
import { translations } from '../i18n/translations';
import { model } from '../model/model';
import { appendReconnectEvent, appendRoomEvent, appendWelcome } from './non_message_lines';
import { TestRoom } from './testing';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

// Case and runs of spaces don't make a text new, so the first pair is a repeat at 999 ms. At 1000
// ms the window is over. The kind is part of the comparison, so "cleared" is added even at 0 ms.
test.each<[string, string, 'roomEvent' | 'cleared', number, number]>([
  ['Sara left', 'sara  LEFT', 'roomEvent', 999, 1],
  ['Sara left', 'Sara left', 'roomEvent', 1000, 2],
  ['Sara left', 'Sara left', 'cleared', 0, 2],
])(
  'a room event that is repeated within a second is shown once: %j, followed by %j (%s) after %i ms, adds %i lines',
  async (first, second, kind, milliseconds, count) => {
    appendRoomEvent(first);
    await room.device.clock.advance(milliseconds);
    appendRoomEvent(second, { kind });
    expect(room.texts).toHaveLength(count);
  },
);

test('reports a restored connection at most once every 15 s, in every language', async () => {
  await translations.use('fr');
  appendReconnectEvent();
  await room.device.clock.advance(14_999);
  appendReconnectEvent();
  expect(room.texts).toHaveLength(1);
  // Completes 15,000 ms since the first notice. The suppressed one at 14,999 ms must not have
  // restarted the window, or this notice would be dropped too.
  await room.device.clock.advance(1);
  appendReconnectEvent();
  expect(room.texts).toHaveLength(2);
  await translations.use('en');
});

test('after a reconnect, the same room event can appear again immediately', async () => {
  appendReconnectEvent();
  // Repeats are remembered per connection, so the second notice needs no wait.
  await room.connect();
  appendReconnectEvent();
  expect(room.texts).toHaveLength(2);
});

test('shows messages literally, even if they look like HTML', () => {
  appendRoomEvent('  <img src=x> & "Ali"\nleft ');
  appendRoomEvent(' \n ');
  expect(room.texts).toEqual(['&lt;img src=x&gt; &amp; &quot;Ali&quot;<br>left']);
});

function welcomeWith(welcomeText: string) {
  model.room.settings = { ...model.room.settings, welcomeText };
  appendWelcome();
}

test("the welcome message contains the user's name and keeps its line breaks", () => {
  welcomeWith('Hi %NAME%↕ ↕↕welcome');
  expect(room.texts).toEqual(['Hi Nour<br>welcome']);
});

test('shows the welcome message once per entry, and again if it changes', async () => {
  welcomeWith('Hello');
  // Outlasts the 30 s memory for repeats, so the second "Hello" is held back only because the same
  // welcome line is still in the chat.
  await room.device.clock.advance(60_000);
  welcomeWith('Hello');
  welcomeWith('Welcome');
  expect(room.texts).toEqual(['Hello', 'Welcome']);
  model.resetRoom();
  // appendWelcome adds nothing while the room number is empty.
  model.room.number = '7';
  welcomeWith('Hello');
  expect(room.texts).toEqual(['Hello']);
});

test('the welcome message keeps its text direction, even with a long name in it', () => {
  // The name has more Latin letters than the message has Arabic ones; it must be isolated so that
  // it doesn't decide the direction.
  model.ownNickname = 'Alexander the Great of Macedonia';
  welcomeWith('مرحباً %NAME%، شاركنا');
  const [line] = model.room.publicLines.rows;
  expect(line && 'body' in line && dirAndLang(line.body).dir).toBe('rtl');
});
