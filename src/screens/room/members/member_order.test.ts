/*
 * Tests the order, the removal of duplicates and the search on small lists, comparing only the
 * nicknames of the result.
 */
import { expect, test } from 'vitest';
import { type Member, newMember } from '../../../model/members';
import { searchMembers, sortForDisplay } from './member_order';

/**
 * Ids count up from 1. The given fields are spread last, so an explicit `nameId` or `writtenName`
 * replaces the default.
 */
function people(...members: readonly Partial<Member>[]): readonly Member[] {
  return members.map((member, index) => {
    const { nickname = `Member ${index}` } = member;
    return { ...newMember(index + 1), nickname, writtenName: nickname, ...member };
  });
}

const names = (members: readonly Member[]) => members.map((member) => member.nickname);

test('lists the mic holders first, then the queue in order, then everybody else by arrival', () => {
  // Each nickname is its index here. Places -1, -1, 1, 2, 3 belong to 2, 5, 7, 4, 1; then 0, 3 and
  // 6 follow in their original order, as 0 and -2 don't count as being at the mic.
  const mic = [0, 3, -1, 0, 2, -1, -2, 1];
  const order = sortForDisplay(
    people(...mic.map((micPlace, i) => ({ micPlace, nickname: `${i}` }))),
  );
  expect(names(order).join('')).toBe('25741036');
});

test('shows only the newest of several members with the same name', () => {
  const members = people(
    { nickname: 'Abu  Ali' },
    { nickname: 'Sara' },
    { nickname: ' abu ali' },
    { nickname: '' },
    { nickname: '' },
  );
  expect(names(sortForDisplay(members))).toEqual(['Sara', ' abu ali', '', '']);
});

test('lists both a staff member and a guest with the same name', () => {
  const staff = { nickname: 'Root', writtenName: '<b>Root</b>' };
  expect(names(sortForDisplay(people(staff, { nickname: 'Root' })))).toEqual(['Root', 'Root']);
});

// Karim matches "admin" only through the label of his rank, and Hadi through the status text. A
// blank query finds everybody.
test.each([
  [' ADMIN ', 'Karim Adminov Hadi'],
  ['2000', 'Layla'],
  ['láyla', 'Layla'],
  ['guest', 'Layla Hadi'],
  ['  ', 'Karim Layla Adminov Hadi'],
  ['nobody', ''],
])('searching the members for "%s" finds "%s"', (query, found) => {
  const members = people(
    { nickname: 'Karim', rank: 2 },
    { nickname: 'Layla', nameId: 2000 },
    { nickname: 'Adminov', rank: 1 },
    { nickname: 'Hadi', statusText: 'Ask an admin' },
  );
  expect(names(searchMembers(members, query)).join(' ')).toBe(found);
});
