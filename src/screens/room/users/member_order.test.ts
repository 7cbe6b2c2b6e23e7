/*
 * Pins down how displayOrder sorts and merges member rows and which columns matching searches,
 * using rows that people() completes from the few columns that a case needs.
 */
import { expect, test } from 'vitest';
import type { MemberRow } from '../../../model/members';
import { displayOrder, matching } from './member_order';

function people(...members: readonly Partial<MemberRow>[]): readonly MemberRow[] {
  return members.map((member, index) => {
    const plain = { USnameId: String(index + 1), USmic: '0', UStype: '0', UStx_state: '' };
    // The given columns come last and so override the defaults. Any other column is undefined
    // despite the cast.
    return { ...plain, USnickname: `Member ${index}`, ...member } as MemberRow;
  });
}

const names = (rows: readonly MemberRow[]) => rows.map((row) => row.USnickname);

test('who holds the mic comes first, then the queue in its order, then all others as they came', () => {
  // Each name is its index: 2, 5 and 7 hold the mic with '-1' or '1', 4 and 1 queue with '2' and
  // '3', and 6 with '-2' counts among the others.
  const mic = ['0', '3', '-1', '0', '2', '-1', '-2', '1'];
  const order = displayOrder(people(...mic.map((USmic, i) => ({ USmic, USnickname: `${i}` }))));
  expect(names(order).join('')).toBe('25741036');
});

test('of rows with the same name the newest is the member', () => {
  const rows = people(
    { USnickname: 'Abu  Ali' },
    { USnickname: 'Sara' },
    { USnickname: ' abu ali' },
    { USnickname: '' },
    { USnickname: '' },
  );
  // Case and spacing don't tell names apart, and rows with an empty name are not merged.
  expect(names(displayOrder(rows))).toEqual(['Sara', ' abu ali', '', '']);
});

test.each([
  [' ADMIN ', 'Karim Adminov Hadi'],
  ['2000', 'Layla'],
  ['guest', 'Layla Hadi'],
  ['  ', 'Karim Layla Adminov Hadi'],
  ['nobody', ''],
])('"%s" finds %s', (query, found) => {
  // 'admin' finds Karim by UStype '2', Adminov by name and Hadi by status; 'guest' finds the two
  // whose UStype is '0'.
  const rows = people(
    { USnickname: 'Karim', UStype: '2' },
    { USnickname: 'Layla', USnameId: '2000' },
    { USnickname: 'Adminov', UStype: '1' },
    { USnickname: 'Hadi', UStx_state: 'Ask an admin' },
  );
  expect(names(matching(rows, query)).join(' ')).toBe(found);
});
