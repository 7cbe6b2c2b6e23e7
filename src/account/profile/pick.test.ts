/*
 * Checks how the pick functions try alternative keys in order, and what they return if none has a
 * usable value.
 */
import { expect, test } from 'vitest';
import { pickBoolean, pickCount, pickObjects } from './pick';

test.each([
  [{ likes: ' 12 ' }, 12],
  [{ like_count: 'many', likes: 4 }, 4],
  [{ like_count: 7.9 }, 7],
  [{}, -1],
])('the number of likes in %j is %i (-1: missing)', (map, count) => {
  expect(pickCount(map, 'like_count likes', -1)).toBe(count);
});

// The first recognised value decides, so "no" wins over a later "1". "on" isn't recognised and
// leaves the default, false.
test.each([
  [{ liked: 'no', liked_by_me: '1' }, false],
  [{ liked: 'maybe', liked_by_me: 'OK' }, true],
  [{ liked: 2 }, true],
  [{ liked: 'on' }, false],
])('the fields %j mean that the user likes the post: %s', (map, truth) => {
  expect(pickBoolean(map, 'liked liked_by_me')).toBe(truth);
});

// An empty list gives 0, but a missing one undefined. The bare 1 is dropped because it isn't an
// object.
test.each([
  [{ data: { items: [1, { id: 1 }] } }, 1],
  [{ data: [] }, 0],
  [{ stories: 'none' }, undefined],
  [[{ id: 1 }, { id: 2 }], 2],
  [null, undefined],
])('the list in the reply %j has this many valid entries: %s', (answer, count) => {
  expect(pickObjects(answer, 'stories data items')?.length).toBe(count);
});
