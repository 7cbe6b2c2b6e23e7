/*
 * Checks that mutes set under two names on one device coexist, the longest counting.
 */
import { expect, test } from 'vitest';
import type { Member } from './member';
import { Restrictions } from './restrictions';

/**
 * Below `ADMIN_RANK`, so restrictions on other names also apply.
 */
const GUEST = { rank: 0, origin: { device: 'phone', address: '' } };
const [troll, otherName] = [1, 2].map((nameId) => ({ ...GUEST, nameId }) as Member);

test('a short mute does not shorten the longer mute of another name on the same device', () => {
  const restrictions = new Restrictions();
  restrictions.set(troll!, { mutedUntil: 600 });
  restrictions.set(otherName!, { mutedUntil: 10 });
  expect(restrictions.of(otherName!).mutedUntil).toBe(600);
  // Replaces only this name's 600; the other name's 10 stays, and the maximum is 20.
  restrictions.set(troll!, { mutedUntil: 20 });
  expect(restrictions.of(otherName!).mutedUntil).toBe(20);
});
