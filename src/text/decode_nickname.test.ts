/*
 * Checks when markup in a received name is decoded and when it is kept. The outcome depends on the
 * id, which is either passed in or looked up in the room of the shared model.
 */
import { expect, test } from 'vitest';
import { newMember } from '../model/members';
import { model } from '../model/model';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { decodeNamed, decodeNickname } from './decode_nickname';

const REGISTERED = 7;
const GUEST = 2_000_000_000;

test.each([
  ["<font color='#CA0404'>Root</font>", 'Root'],
  ["<font color='#CA0404'>R&amp;B</font>  <b>Ali</b>", 'R&B Ali'],
  ['<b>Abu&nbsp;<i>Ali</i></b>', 'Abu Ali'],
  ['L&#039;ange', "L'ange"],
  // Entities are decoded only once.
  ['R&amp;amp;B', 'R&amp;B'],
  ['&lt;b&gt;Root&lt;/b&gt;', '<b>Root</b>'],
  // Tags that don't enclose the whole name are part of it.
  ['<Sara>', '<Sara>'],
  ['Sara<b>', 'Sara<b>'],
  ['I <3 tea > 2', 'I <3 tea > 2'],
  // Without the tags and entities, the name would be invisible.
  ['<b>&#8203;</b>', '<b>&#8203;</b>'],
  ['&nbsp;', '&nbsp;'],
])(
  'decodes the name %j as %j for a registered user, but leaves it unchanged for a guest',
  (written, expected) => {
    expect(decodeNickname(written, REGISTERED)).toBe(expected);
    // Nobody has been added to the room yet, so the lookup gives id 0, which is decoded like a
    // registered one.
    expect(decodeNickname(written)).toBe(expected);
    expect(decodeNickname(written, GUEST)).toBe(written.replace(/\s+/g, ' '));
  },
);

test('a name without an id is left unchanged if it belongs to a guest who is or was in the room', () => {
  setPlatform(fakePlatform());
  const guest = { ...newMember(GUEST), ...decodeNamed('<b>Root</b>', GUEST) };
  // decodeNamed keeps the tags because the id is a guest's, so the later lookup finds the name as
  // written. Removing the member then leaves only the past entry to find.
  model.room.members.add(guest);
  model.room.members.remove(GUEST);
  expect(decodeNickname('<b>Root</b>')).toBe('<b>Root</b>');
});
