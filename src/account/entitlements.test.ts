/*
 * Passes one response full of missing, mistyped and unknown values to readEntitlements, and checks
 * the lists and counts that result.
 */
import { expect, test } from 'vitest';
import { readEntitlements } from './entitlements';

test("reads an account's entitlements, and ignores unknown kinds and invalid values", () => {
  const { services, names, rooms, roots, counts } = readEntitlements({
    summary: { rooms: 5 },
    accountServices: [
      { id: '9', kind: 'chat_box', active: 'true', productId: 'box', boundNameId: '4' },
      { kind: 'entry_cover', active: true, lifetime: true, assetRef: { a: 1 }, boundNameId: 'x' },
      { id: 3, kind: 'spaceship' },
      { id: 4, kind: 'sound_emoji', assetRef: 'https://cdn.test/laugh.mp3', boundNameId: 0 },
      { id: 5, kind: 'chat_box', assetRef: 'null', productId: 'Frame', endsAt: 'null' },
      'nonsense',
    ],
    names: [
      { id: 4, nickname: 'Moon', type: '5' },
      { id: 5, active: false },
    ],
    rooms: [
      { id: 'r-7/a', number: '007', label: 'Café' },
      { id: 8, label: '' },
    ],
    roots: { not: 'a list' },
  });
  // The unknown kind and the bare string yield no entry. The text 'true' doesn't count as active,
  // the URL is dropped as a title, and the text 'null' is skipped in favour of the product id.
  expect(services).toMatchObject([
    { id: '9', title: 'box', isActive: false, boundNameId: 4 },
    { id: '', title: '', isActive: true, isLifetime: true, boundNameId: null },
    { id: '4', title: '', boundNameId: null },
    { id: '5', title: 'Frame', endsAt: '' },
  ]);
  // Unlike a service, a name without an active flag counts as active.
  expect(names).toMatchObject([
    { title: 'Moon', tier: 5, isActive: true, daysLeft: null },
    { title: '5', isActive: false },
  ]);
  expect(rooms).toMatchObject([
    { id: 'r-7/a', number: '007', title: 'Café' },
    { id: '8', number: '', title: '8' },
  ]);
  expect(roots).toEqual([]);
  // The summary's 5 rooms win over the 2 listed. No service counts as active, because the one with
  // a real true is a lifetime service.
  expect(counts).toMatchObject({ names: 2, rooms: 5, roots: 0, chat_box: 2, active: 0 });
});
