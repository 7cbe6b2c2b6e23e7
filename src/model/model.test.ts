/*
 * Checks nickname colors, the room reset and the grouping of change notifications; the last two
 * tests share the global `model`, so the final one starts with the empty room that the reset
 * leaves.
 */
import { autorun } from 'mobx';
import { expect, test } from 'vitest';
import { rankColor } from './look';
import { model } from './model';

// Color type "6" has no entry, so rank 4 falls back to its default; rank 10 ignores its type.
test.each([
  [4, '', '#CA0404'],
  [4, '2', '#FF33EB'],
  [4, '6', '#CA0404'],
  [10, '3', '#FFFFFF'],
  [11, '', '#000000'],
  [4, 'constructor', '#CA0404'],
])(
  'members with rank %i and color type %j have the nickname color %s',
  (rank, colorType, color) => {
    expect(rankColor(rank, colorType)).toBe(color);
  },
);

test("resetting the room clears its state, but keeps the user's name", () => {
  model.ownNickname = 'Sara';
  model.room.number = '12';
  model.room.nextConversationId = 2003;
  const formerRoom = model.room;
  model.resetRoom();
  // Changes the discarded room: `ownRank` must stay 0 in the new one.
  formerRoom.ownRank = 10;

  expect(model.room).toMatchObject({ number: '', ownRank: 0, nextConversationId: 2000 });
  expect(model.room.conversations.rows.map((conversation) => conversation.peerNickname)).toEqual([
    'All',
  ]);
  expect(model.ownNickname).toBe('Sara');
});

test('observers of the public chat are notified only once if several lines arrive together', async () => {
  const lineCounts: number[] = [];
  const stop = autorun(() => {
    lineCounts.push(model.room.publicLines.rows.length);
  });
  for (const key of [1, 2]) {
    model.room.publicLines.append({ kind: 'local', key, time: 0, body: 'Hello' });
  }
  // Both appends have run, but the notification waits for a microtask, so the count jumps from 0
  // to 2.
  expect(lineCounts).toEqual([0]);
  await Promise.resolve();
  expect(lineCounts).toEqual([0, 2]);
  stop();
});
