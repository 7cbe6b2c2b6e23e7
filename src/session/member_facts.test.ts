/*
 * Checks with tables how loosely shaped member data becomes text columns, and how account tiers
 * are normalized. Each row pairs an input with the complete result, so an unexpected extra column
 * fails too.
 */
import { expect, test } from 'vitest';
import { columnsOf, normalizeFileType } from './member_facts';

test.each([
  [{}, {}],
  [{ imageUrl: 'null', profile: { imageUrl: 'a.png' } }, { USimage_url: 'a.png' }],
  [{ image_url: 'old.png', imageUrl: 'new.png' }, { USimage_url: 'new.png' }],
  [{ imageUrl: '', avatarUrl: 'b.png' }, { USimage_url: 'b.png' }],
  [{ imageUrl: '' }, { USimage_url: '' }],
  [{ image: '' }, {}],
  [{ icon: '' }, { USicon: '0' }],
  [
    { cameraOn: '1', noText: 'off', muted: 'yes' },
    { UScam: '1', USno_text: '0', USmute_tx: '1' },
  ],
  [{ rank: 10 }, { UStype: '10', UsOnwer: '1' }],
  [
    { type: 3, authority: { rank: 2, colorTp: 4 } },
    { UStype: '2', UsOnwer: '0', UsColorTp: '4' },
  ],
  [{ colorTp: 5, authority: { colorTp: 4 } }, { UsColorTp: '5' }],
  [{ fileType: '', profile: { fileType: 'VIP' } }, { USclr_type: '0' }],
  [{ stories: -5 }, { storyCount: '0' }],
  [{ profile: { S22: 12_000 } }, { storyCount: '9999' }],
  [{ constructor: 'x', toString: 1 }, {}],
])('%j tells %j', (member, columns) => {
  expect(columnsOf(member)).toEqual(columns);
});

// Case, spaces and hyphens don't matter: "VIP-SELVER" is looked up as VIP_SELVER and gives "4". A
// digit above 7 or an unknown name falls back to "0".
test.each([
  ['vip gold', '5'],
  ['VIP-SELVER', '4'],
  [' 3 ', '3'],
  ['9', '0'],
  ['king', '0'],
])('the account tier %j is %s', (name, tier) => {
  expect(normalizeFileType(name)).toBe(tier);
});
