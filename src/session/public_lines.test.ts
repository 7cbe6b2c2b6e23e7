/*
 * Checks that the public chat stays within its limits by number of lines and by size. The lines go
 * through appendPublicLine, which drops the oldest ones as it adds. It reads the clock for each
 * line, so the fake platform must be set first, and the room is reset so that no earlier lines
 * count.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { publicMessage } from '../text/testing';
import { appendPublicLine } from './public_lines';

beforeEach(() => {
  setPlatform(fakePlatform());
  model.resetRoom();
});

test.each([
  ['many', 30_000, 'Hi', 10_000],
  ['long', 500, 'x'.repeat(100_000), 40],
])(
  "after %s lines, the chat keeps only as many of the newest lines as fit in a phone's memory",
  (_, count, body, least) => {
    for (let i = 1; i <= count; i++) appendPublicLine(publicMessage({ body, messageId: `${i}` }));
    const { rows } = model.room.publicLines;
    expect(rows.length).toBeGreaterThanOrEqual(least);
    // The length may exceed the minimum by a tenth and one line: up to 11,001 short lines, or 45
    // long ones.
    expect(rows.length).toBeLessThanOrEqual(least * 1.1 + 1);
    expect(rows.at(-1)).toMatchObject({ messageId: `${count}` });
  },
);

test('picture URLs in announcements count towards the size limit, too', () => {
  const { sender: actor } = publicMessage({});
  const media = {
    kind: 'photo',
    url: 'x'.repeat(100_000),
    thumbnailUrl: '',
    id: '',
    title: '',
    durationMs: 0,
  } as const;
  const announcement = { body: '', messageId: '', actor, actorRank: 0, forAdmins: false, media };
  for (let i = 1; i <= 100; i++) appendPublicLine({ kind: 'announcement', ...announcement });
  expect(model.room.publicLines.rows.length).toBeLessThan(50);
});
