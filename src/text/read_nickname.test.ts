/*
 * Checks that a nickname written as HTML is reduced to its visible text for a registered member,
 * while a guest's name stays as typed. The member's number tells the two apart; without one, the
 * name is read as a registered one unless a guest is known under it.
 */
import { expect, test } from 'vitest';
import { newMember } from '../model/members';
import { model } from '../model/model';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { readNamed, readNickname } from './read_nickname';

const REGISTERED = 7;
const GUEST = 2_000_000_000;

test.each([
  ["<font color='#CA0404'>Root</font>", 'Root'],
  ["<font color='#CA0404'>R&amp;B</font>  <b>Ali</b>", 'R&B Ali'],
  ['<b>Abu&nbsp;<i>Ali</i></b>', 'Abu Ali'],
  ['L&#039;ange', "L'ange"],
  // Once, and no more.
  ['R&amp;amp;B', 'R&amp;B'],
  ['&lt;b&gt;Root&lt;/b&gt;', '<b>Root</b>'],
  // What stands beside a tag belongs to the name.
  ['<Sara>', '<Sara>'],
  ['Sara<b>', 'Sara<b>'],
  ['I <3 tea > 2', 'I <3 tea > 2'],
  // Else nobody could see whose it is.
  ['<b>&#8203;</b>', '<b>&#8203;</b>'],
  ['&nbsp;', '&nbsp;'],
])(
  'a registered name that its server writes as %j is read as %j, a guest has typed it',
  (written, expected) => {
    expect(readNickname(written, REGISTERED)).toBe(expected);
    expect(readNickname(written)).toBe(expected);
    // For a guest, only runs of whitespace change: the two spaces before "<b>Ali</b>" become one,
    // and tags and entities remain.
    expect(readNickname(written, GUEST)).toBe(written.replace(/\s+/g, ' '));
  },
);

test('where only a name is told, it is that of the guest who is or was here under it', () => {
  setPlatform(fakePlatform());
  const guest = { ...newMember(GUEST), ...readNamed('<b>Root</b>', GUEST) };
  model.room.members.add(guest);
  // The guest has left before the name is read, so the result depends on the room still knowing
  // former members. Without that, "<b>Root</b>" would be read as "Root".
  model.room.members.remove(GUEST);
  expect(readNickname('<b>Root</b>')).toBe('<b>Root</b>');
});
