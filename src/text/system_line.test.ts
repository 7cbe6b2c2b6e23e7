/*
 * Builds room lines and checks what `systemLineOf` reads from them: who acted, who came or left,
 * and whom the line addresses. The text comes from `Pup_Msg` if that is filled, otherwise from
 * `Pup_Name`. What a notice tag states takes precedence over the columns and the bold names.
 */
import { expect, test } from 'vitest';
import { splitAtNames, systemLineOf } from './system_line';
import { writeNoticeTag } from './tags';
import { publicLine } from './testing';

const system = (columns: Parameters<typeof publicLine>[0]) =>
  systemLineOf(publicLine({ Pup_Type: 'RoomAction', Pup_CLTP: '', ...columns }));

// The words count only after a space, so without a name before them there is no presence.
test.each([
  ['Ali انضم للغرفة', { name: 'Ali', joined: true }],
  ['<B>Ali</B>  غادر الغرفة ', { name: 'Ali', joined: false }],
  ['انضم للغرفة', null],
  ['Ali left', null],
])('who came or left by %j', (html, presence) => {
  expect(system({ Pup_Name: html })).toMatchObject({ presence, actor: presence?.name ?? '' });
});

test('nobody can announce that another has left', () => {
  // The type rules out a presence, although the text ends with the leaving words.
  const line = system({ Pup_Type: 'MsgPublic', Pup_Name: 'x', Pup_Msg: 'Ali غادر الغرفة' });
  expect(line).toMatchObject({ presence: null, actor: 'x', plain: 'Ali غادر الغرفة' });
});

test('the people of a line are those in bold, or those whom its tag names', () => {
  const html = '<b>A &lt;1&gt;</b> warned <b>Bo</b>';
  expect(system({ Pup_Name: html })).toMatchObject({ actor: 'A <1>', names: ['A <1>', 'Bo'] });
  const tag = writeNoticeTag({ sender: 'Cy', target: 'Bo' });
  expect(system({ Pup_Name: html, Pup_Tag: tag })).toMatchObject({ actor: 'Cy', target: 'Bo' });
});

// In the second row, the tag's alert=0 overrides the column's "1".
test.each([
  [{ Pup_CLTP: '1' }, [true, false, false]],
  [{ Pup_CLTP: '1', Pup_Tag: 'notice:alert=0;kind=server' }, [false, false, true]],
  // Here the column is the colour of the writer's nickname.
  [{ Pup_Type: 'MsgPublic', Pup_CLTP: '1', Pup_Msg: 'hi' }, [false, false, false]],
  [{ Pup_Type: 'MsgPublic', Pup_Tag: 'notice:kind=admins' }, [false, true, false]],
  [{ Pup_Type: 'MsgPrivate' }, [false, true, false]],
  [{ Pup_Type: 'MsgServer' }, [false, false, true]],
] as const)('to whom %j is addressed', (columns, flags) => {
  const { alertUsers, adminsOnly, serverNotice } = system(columns);
  expect([alertUsers, adminsOnly, serverNotice]).toEqual(flags);
});

test('a text is cut at the longest of the names that fit', () => {
  // The empty pieces at both ends keep the names at odd positions. If "Ali" were tried first, "
  // B." would be left over as text.
  expect(splitAtNames('Ali B. and Ali', ['Ali', 'Ali B.'])).toEqual([
    '',
    'Ali B.',
    ' and ',
    'Ali',
    '',
  ]);
  expect(splitAtNames('text', [])).toEqual(['text']);
});
