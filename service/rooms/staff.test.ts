import { expect, test } from 'vitest';
import { roomAuthority } from './rights';
import { Staff } from './staff';

test('nobody can take over a staff account that has more rights than they do', () => {
  const staff = new Staff([]);
  const account = { name: 'Huda', roleCode: 4, perms: '100000000000010', locked: false };
  const owner = roomAuthority(10);
  const adminId = staff.change(owner, { ...account, action: 'add', password: 'secret' });
  const update = { ...account, action: 'update', adminId } as const;
  // May manage masters, but neither ban nor change the settings.
  const manager = { ...roomAuthority(4), rights: '0000000010001000' };
  expect(() => staff.change(manager, { ...update, password: 'taken' })).toThrow('FORBIDDEN');
  expect(staff.change(manager, { ...update, name: 'Huda S' })).toBe(adminId);
  expect(staff.change(owner, { ...update, password: 'other' })).toBe(adminId);
});

test('a guest does not get the staff account of a protected name by using the same nickname', () => {
  const staff = new Staff([{ nameId: 105, nickname: 'Dalia', rank: 4 }]);
  const origin = { address: '', device: 'phone' };
  // The owner of the protected name has changed their nickname, so a guest can use the old one.
  expect(staff.authorityOf(105, origin).rank).toBe(4);
  expect(staff.authorityOf(1_900_000_001, origin).rank).toBe(0);
});
