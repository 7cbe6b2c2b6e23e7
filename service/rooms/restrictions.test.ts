import { expect, test } from 'vitest';
import type { Member } from './member';
import { Restrictions } from './restrictions';

const GUEST = { rank: 0, origin: { device: 'phone', address: '' } };
const [troll, ghost] = [1, 2].map((nameId) => ({ ...GUEST, nameId }) as Member);

test('a short stop of one name leaves the long one of another name on the device', () => {
  const restrictions = new Restrictions();
  restrictions.set(troll!, { mutedUntil: 600 });
  restrictions.set(ghost!, { mutedUntil: 10 });
  expect(restrictions.of(ghost!).mutedUntil).toBe(600);
  restrictions.set(troll!, { mutedUntil: 20 });
  expect(restrictions.of(ghost!).mutedUntil).toBe(20);
});
