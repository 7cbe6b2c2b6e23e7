/*
 * Checks how loosely formatted server replies turn into profile and post values. Small literal
 * replies go straight into the readers, and the results are compared with the expected fields. A
 * new fake platform is set before each test, so tests don't share one.
 */
import { beforeEach, expect, test } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { countKnownFields, decodeText, readPost, readProfile } from './profile_records';

beforeEach(() => setPlatform(fakePlatform()));

test('decodes profile text that older clients have URL-encoded, but keeps a literal percent sign', () => {
  expect(decodeText('a%20b↕↕↕c')).toBe('a b\nc');
  expect(decodeText('100% me')).toBe('100% me');
});

// The empty `P01` is dropped, which leaves an empty photo list rather than undefined. The `S20` of
// 140 is capped at 100, so the share is 1.
test('converts picture paths to URLs, but keeps the number of a preset background unchanged', () => {
  const item = { S01: 'a b.jpg', S15: '7', S16: 'VIP_Gold', S25: '//cdn.test/c.png', S20: '140' };
  const profile = readProfile({ profitems: [item], profimages: [{ P01: '' }] }, '9');
  expect(profile).toMatchObject({
    id: '9',
    avatar: 'https://api.test/users/a%20b.jpg',
    cover: 'https://cdn.test/c.png',
    background: '7',
    tier: 5,
    presence: { share: 1 },
    photos: [],
  });
  expect(readPost('moment', { moment_id: 3, image_url: 'javascript:alert(1).png' }).picture).toBe(
    '',
  );
});

// Talk skips "abc" and reads 40 from the next key, but presence stops at "abc" and never reaches
// `S20`. The string "null" doesn't count as text, so there `S20` gives 0.4.
test.each([
  [{ talkPercent: '150' }, 1, undefined],
  [{ talkPercent: 'abc', micPercent: '40', presencePercent: 'abc', S20: '40' }, 0.4, undefined],
  [{ talkPercent: '-5', presencePercent: 'null', S20: 40 }, 0, 0.4],
])(
  'reads how much of the time a user talks and is present from %j, ignoring invalid percentages',
  (item, talk, presence) => {
    const profile = readProfile({ profitems: [item] }, '9');
    expect([profile?.talk.share, profile?.presence.share]).toEqual([talk, presence]);
  },
);

test('if a post has both a text and a caption, a moment shows the text, and a story the caption', () => {
  const post = { caption: 'Caption', text: 'Text' };
  expect([readPost('moment', post).text, readPost('story', post).text]).toEqual([
    'Text',
    'Caption',
  ]);
});

test('the string "null" in a profile means that a field is missing, an empty string that the user has cleared it', () => {
  const profile = readProfile({ profitems: [{ S13: 'null', S14: 'null', state: 'Here' }] }, '9');
  expect([profile?.about, profile?.status]).toEqual(['', 'Here']);
  // The empty `entry_fx` and `S14` must win over the later keys, or cleared values would reappear.
  const cleared = readProfile(
    { profitems: [{ entry_fx: '', S26: 'car', S14: '', state: 'Here' }] },
    '9',
  );
  expect([cleared?.entranceEffect, cleared?.status]).toEqual(['', '']);
  // Only `S06` counts here, because `nick` and `user_name` aren't counted keys: 1 against 2.
  const poor = { S06: 'Sara', nick: 'Sara', user_name: 'Sara', S14: 'null' };
  expect(countKnownFields({ profitems: [poor] })).toBeLessThan(
    countKnownFields({ profile: { S06: 'Sara', S07: 'f' } }),
  );
});
