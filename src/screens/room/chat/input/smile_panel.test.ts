/*
 * Checks the logic behind the smile panel without rendering it: editing text around smile codes,
 * the numbering and permissions of the groups, and the stored list of recent smiles. The tests run
 * on a fake platform and a reset room, both set up before each test.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { model } from '../../../../model/model';
import type { RoomSettings } from '../../../../model/room_settings';
import { DEFAULT_AREA } from '../../../../platform/device_storage';
import { fakePlatform } from '../../../../platform/fake/fake_platform';
import { platform, setPlatform } from '../../../../platform/platform';
import { canUseSmileGroup } from '../../../../session/members/rights';
import { lastCharacterLength, smileCodeToInsert } from './field_editing';
import { RecentSmiles } from './recent_smiles';
import { groupOf, SMILE_GROUPS, smilesOf } from './smile_groups';

beforeEach(() => {
  setPlatform(fakePlatform());
  model.resetRoom();
});

// `:12.` is one smile of 4 code units. `:1234.` is beyond the last smile, 288, and `:30.` follows
// a digit, so just the dot goes in both. The thumb with its skin tone is two surrogate pairs, 4
// units, and the family is three pairs plus two joiners, 8 units.
it.each([
  ['', 0],
  ['word :12.', 4],
  [':1234.', 1],
  ['at 10:30.', 1],
  ['سلام', 1],
  ['ok 👍🏽', 4],
  ['👨‍👩‍👧', 8],
])('deleting the last smile or character of "%s" removes %i code units', (text, length) => {
  expect(lastCharacterLength(text)).toBe(length);
});

// The Arabic digit in the last text counts as a number too.
it('separates a picked smile from a number before it, so that it is recognized as a smile', () => {
  expect(['', 'hello', 'at 5', 'at ٥'].map((text) => smileCodeToInsert(text, 12))).toEqual([
    ':12.',
    ':12.',
    ' :12.',
    ' :12.',
  ]);
});

describe('smile groups', () => {
  it('contain every smile once', () => {
    // Comparing with the ordered list from 1 to 288 catches gaps, duplicates and overlaps. Smiles
    // 48 and 49 lie on either side of a group border.
    const smiles = SMILE_GROUPS.flatMap(smilesOf);
    expect(smiles).toEqual(Array.from({ length: 288 }, (_, index) => index + 1));
    expect([1, 48, 49, 288].map(groupOf)).toEqual([1, 1, 2, 6]);
  });

  // Five switches control six groups: the last one covers both 5 and 6.
  it.each<[Partial<RoomSettings>, readonly number[]]>([
    [{}, [1, 2, 3, 4, 5, 6]],
    [{ smileGroupsAllowed: [true, false, true, true, true] }, [1, 3, 4, 5, 6]],
    [{ smileGroupsAllowed: [true, true, true, true, false] }, [1, 2, 3, 4]],
    [{ smilesAllowed: false }, []],
  ])('with the room settings %o, the groups %o can be used', (settings, allowed) => {
    model.room.settings = { ...model.room.settings, ...settings };
    expect(SMILE_GROUPS.filter(canUseSmileGroup)).toEqual(allowed);
  });
});

describe('recent smiles', () => {
  it('keep the 48 newest without duplicates, even after a restart', async () => {
    const recent = new RecentSmiles();
    // The 49th pick pushes out smile 1. Picking 20 again moves it to the front and leaves the
    // count at 48.
    for (let smile = 1; smile <= 49; smile++) recent.remember(smile);
    recent.remember(20);
    // `remember` doesn't return the promise of its write, so the test yields once before it loads.
    await Promise.resolve();
    const next = new RecentSmiles();
    await next.load();
    expect(next.smiles).toHaveLength(48);
    expect(next.smiles.slice(0, 3)).toEqual([20, 49, 48]);
    expect(next.smiles).not.toContain(1);
  });

  it('load from older formats and skip invalid entries', async () => {
    const box = await platform.storage.open(DEFAULT_AREA);
    // The first entry has no id, so 7 comes from the file name. 289 is out of range, and the last
    // two entries contain no smile.
    await box.write('kestro_room_recent_emojis_v2', [
      { hex: 'x', assetPath: 'assets/images/smiles/smil07.png' },
      { legacyId: 200 },
      { legacyId: 289 },
      'smile',
      null,
    ]);
    const recent = new RecentSmiles();
    await recent.load();
    expect(recent.smiles).toEqual([7, 200]);
  });
});
