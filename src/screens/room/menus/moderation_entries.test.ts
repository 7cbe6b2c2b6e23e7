/*
 * Runs entries of the moderation menu against a test room and checks the text of the last notice.
 * The server's answer removes the member first, so the name must come from the object that the
 * menu was built with.
 */
import { expect, test, vi } from 'vitest';
import { OWNER_RANK } from '../../../model/members';
import { model } from '../../../model/model';
import { addMember, TestRoom } from '../../../session/testing';
import { stripIsolateMarks } from '../../../text/bidi';
import { showNotice } from '../../../ui/snack_bars';
import { moderationEntries } from './moderation_entries';

vi.mock('../../../ui/snack_bars');

test.each([
  ['Kick out', 'Kick request sent • Sara'],
  ['Lower mic all but selected', 'Only selected mic kept active • Sara'],
  ['Lower mic all but me', 'All other mics were lowered'],
])('the notice after "%s" is "%s", even if the member has left', async (label, notice) => {
  const room = new TestRoom();
  await room.connect();
  model.room.ownRank = OWNER_RANK;
  room.server.answers.ROOM_MOD = () => {
    model.room.members.remove(8);
    return ['ROOM_MOD_OK', {}];
  };
  // Place 2 matters: the entries that lower several mics are left out for places 0 and 1.
  const { urgent, others } = moderationEntries(addMember(8, 'Sara', { micPlace: 2 }));
  const entry = [...urgent, ...others].find((one) => one.label === label);
  if (!entry || !('run' in entry)) throw new Error('The menu lacks this entry');
  entry.run();
  // `run` gives the test no promise to await, so this lets the request finish.
  await room.device.clock.advance(0);
  const [, text = ''] = vi.mocked(showNotice).mock.lastCall ?? [];
  expect(stripIsolateMarks(text)).toBe(notice);
});
