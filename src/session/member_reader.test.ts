/*
 * Checks with tables how member data from differing servers becomes typed fields, and how tier
 * names become numbers. The rows mostly pit rival sources against each other: preferred and older
 * names, the member and its profile, usable and empty values.
 */
import { expect, test } from 'vitest';
import { readMember, tierOf } from './member_reader';

// A preferred name in the profile beats a lesser one outside it: the profile's imageUrl "a.png"
// wins over the member's image "old.png", but an empty imageUrl there doesn't. Null counts as
// unusable, so muted: 1 still decides beside muteText: null, and a null storyCount leaves its
// field out.
test.each([
  [{}, {}],
  [{ imageUrl: 'null', profile: { imageUrl: 'a.png' } }, { avatarUrl: 'a.png' }],
  [{ image: 'old.png', profile: { imageUrl: 'a.png' } }, { avatarUrl: 'a.png' }],
  [{ image: 'a.png', profile: { image: 'old.png', imageUrl: '' } }, { avatarUrl: 'a.png' }],
  [{ image_url: 'old.png', imageUrl: 'new.png' }, { avatarUrl: 'new.png' }],
  [{ imageUrl: '', avatarUrl: 'b.png' }, { avatarUrl: 'b.png' }],
  [{ imageUrl: '' }, { avatarUrl: '' }],
  [{ imageUrl: 'https%3A%2F%2Fa.test%2Fb.png' }, { avatarUrl: 'https://a.test/b.png' }],
  [{ imageUrl: 'https://a.test/b%3Fc.png' }, { avatarUrl: 'https://a.test/b%3Fc.png' }],
  [{ image: '' }, {}],
  [{ icon: '' }, { avatarIcon: '0' }],
  [
    { cameraOn: '1', noText: 'off', muted: 'yes' },
    { isCameraOn: true, writingBlocked: false, textMuted: true },
  ],
  [{ rank: 10 }, { rank: 10, isOwner: true }],
  [
    { rank: null, sla7yat: null },
    { rank: 0, isOwner: false, rights: '' },
  ],
  [
    { type: 3, authority: { rank: 2, colorTp: 4 } },
    { rank: 2, isOwner: false, nameColorType: '4' },
  ],
  [{ colorTp: 5, authority: { colorTp: 4 } }, { nameColorType: '5' }],
  [{ fileType: '', profile: { fileType: 'VIP' } }, { tier: 0 }],
  [{ stories: -5 }, { storyCount: 0 }],
  [
    { muteText: null, muted: 1, noText: null, storyCount: null },
    { textMuted: true, writingBlocked: false },
  ],
  [{ profile: { S22: 12_000 } }, { storyCount: 9999 }],
  [{ constructor: 'x', toString: 1 }, {}],
])('reads the member data %j as %j', (member, told) => {
  expect(readMember(member)).toEqual(told);
});

test.each([
  ['vip gold', 5],
  ['VIP-SELVER', 4],
  [' 3 ', 3],
  ['9', 0],
  ['king', 0],
])('reads the tier %j as %i', (name, tier) => {
  expect(tierOf(name)).toBe(tier);
});
