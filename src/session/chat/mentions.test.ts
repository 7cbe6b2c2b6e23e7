/*
 * Sends public messages into a simulated room and compares the titles left in the notification
 * tray, so that finding, counting and removing mentions are checked together. The user is called
 * Nour unless a test changes the nickname. What the user can see has to be set before a message
 * arrives, because notifyIfMentioned decides at that moment whether to show a notification.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { PublicLine } from '../../model/lines';
import { model } from '../../model/model';
import { asNickname } from '../../model/nicknames';
import { personalSettings } from '../../settings/personal_settings';
import { stripIsolateMarks } from '../../text/bidi';
import { toggleIgnored } from '../members/ignoring';
import { addMember, TestRoom } from '../testing';
import { markMentionSeen } from './mentions';

const SARA = { nameId: 8, nickname: 'Sara' };
const OMAR = { nameId: 10, nickname: 'Omar' };

let room: TestRoom;

beforeEach(async () => {
  personalSettings.reset();
  room = new TestRoom();
  await room.beginStay();
  await room.connect();
});

afterEach(() => room.disconnect());

/**
 * The id consists of the sender's id and the text, so Sara's "Good evening" becomes "8 Good
 * evening", which a deletion event can name.
 */
const say = (text: string, from = SARA) =>
  room.receive('CHAT_MSG', { id: `${from.nameId} ${text}`, from, text });
const tray = () => room.device.notifications.tray.map(stripIsolateMarks);

/** Makes the line visible to the user. */
async function look(text: string): Promise<void> {
  const isSought = (line: PublicLine) => 'body' in line && line.body === text;
  // If no line has this text, the call throws, since markMentionSeen reads the key of its
  // argument.
  markMentionSeen(model.room.publicLines.rows.find(isSought)!);
  // markMentionSeen doesn't wait for the removal, so pending work has to run before the tray is
  // checked.
  await room.device.clock.advance(0);
}

test('one notification counts all mentions that the user has not seen yet', async () => {
  model.isAppInForeground = false;
  await say('Nour, are you there?');
  await say('Nour?', OMAR);
  expect(tray()).toEqual(['Mentioned 2 times, last by Omar']);
  const loud = () => room.device.notifications.shown.filter(({ sound }) => sound).length;
  expect(loud()).toBe(2);
  // More lines have arrived than fit on the screen.
  model.isAppInForeground = true;
  await room.device.clock.advance(0);
  expect(tray()).toHaveLength(1);
  await look('Nour?');
  // Only one unseen mention is left, so the title is the sender's name without a count.
  expect(tray()).toEqual(['Sara']);
  // The count is still 2, so shrinking the notification made no sound.
  expect(loud()).toBe(2);
  await look('Nour, are you there?');
  expect(tray()).toEqual([]);
});

// "ALİHAN" merely starts with "Ali", so it is a different word and no mention.
test.each([
  ['İrem, are you there?', 'İrem', ['Sara']],
  ['Hi İREM', 'İrem', ['Sara']],
  ['ALİHAN geldi', 'Ali', []],
])(
  'finds mentions of names with Turkish letters: the message %j to %s causes the notifications %j',
  async (text, nickname, left) => {
    model.ownNickname = asNickname(nickname);
    model.isAppInForeground = false;
    await say(text);
    expect(tray()).toEqual(left);
  },
);

// In the second text, "nour ali" is cut out, and the name is still found in the rest. "Nour."
// without "Nour" leaves only a full stop, so it doesn't count as a longer name.
test.each([
  ['Nour Ali, are you there?', []],
  ['Is nour ali there, Nour?', ['Sara']],
  ['Ask Nour.', ['Sara']],
])(
  'a mention of the member "Nour Ali" does not notify "Nour": %j causes the notifications %j',
  async (text, left) => {
    addMember(20, 'Nour Ali');
    addMember(21, 'Nour.');
    model.isAppInForeground = false;
    await say(text);
    expect(tray()).toEqual(left);
  },
);

test('a mention below the visible lines keeps its notification, even after a page reload', async () => {
  const { clock } = room.device;
  model.room.isReadingOlder = true;
  await say('Nour, are you there?');
  model.isAppInForeground = false;
  expect(tray()).toEqual(['Sara']);
  await room.startPage();
  model.isAppInForeground = true;
  await clock.advance(0);
  expect(tray()).toEqual(['Sara']);
});

// Omar's message and Sara's last one are mentions, "Good evening" isn't. Deleting it therefore
// leaves the count at 2, while deleting Sara's mention leaves Omar's alone.
test.each([
  [{ action: 'delete_public', messageId: '8 Good evening' }, ['Mentioned 2 times, last by Sara']],
  [{ action: 'delete_public', messageId: '8 Nour, you fool' }, ['Omar']],
  [{ action: 'clear_public' }, []],
])(
  'deleting a message removes it from the notification: after the event %j the notifications are %j',
  async (deletion, left) => {
    model.isAppInForeground = false;
    await say('Good evening');
    await say('Nour, come', OMAR);
    await say('Nour, you fool');
    await room.receive('CHAT_CONTROL_EVENT', deletion);
    expect(tray()).toEqual(left);
  },
);

test('the notification of a mention is removed when the user starts to ignore the sender', async () => {
  model.isAppInForeground = false;
  await say('Nour, you fool');
  toggleIgnored('Sara');
  await room.device.clock.advance(0);
  expect(tray()).toEqual([]);
});

test('a page that another page has replaced does not remove notifications', async () => {
  model.isAppInForeground = false;
  await say('Nour, come', OMAR);
  await say('Nour, you fool');
  room.device.instanceLocks.loseAll();
  toggleIgnored('Sara');
  await room.device.clock.advance(0);
  // If this page still removed notifications, ignoring Sara would have left only "Omar".
  expect(tray()).toEqual(['Mentioned 2 times, last by Sara']);
  toggleIgnored('Sara');
});
