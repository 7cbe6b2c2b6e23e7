/*
 * Checks the filter against lines that a connected test room has really received, changing ignored
 * members and settings between calls.
 */
import { beforeEach, expect, test } from 'vitest';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import { model } from '../../../../model/model';
import { toggleIgnored } from '../../../../session/members/ignoring';
import { appendHighlightedLine, appendRoomEvent } from '../../../../session/non_message_lines';
import { TestRoom } from '../../../../session/testing';
import { personalSettings } from '../../../../settings/personal_settings';
import { LineFilter } from './line_filter';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

test('hides messages from ignored members, and shows them again when the members are no longer ignored', async () => {
  // The same filter serves all the calls, so its memory of lines already read is tested too.
  const lines = new LineFilter(PUBLIC_ROOM);
  const count = () => lines.apply(model.room.publicLines.rows).length;
  const say = (id: string, nickname: string) =>
    room.receive('CHAT_MSG', { id, text: 'hi', from: { nickname, nameId: 8 } });
  await say('1', 'Sara');
  await say('2', 'Omar');
  // The space and capitals show that nicknames match regardless of both.
  toggleIgnored(' SARA');
  expect(count()).toBe(1);
  await say('3', 'Sara');
  expect(count()).toBe(1);
  toggleIgnored('sara');
  // Sara's second message, received while she was ignored, appears as well, since the new filter
  // reads all lines again.
  expect(count()).toBe(3);
});

test('shows warnings even if the user has hidden room events', () => {
  const lines = new LineFilter(PUBLIC_ROOM);
  appendRoomEvent('The room is red now');
  appendHighlightedLine({ kind: 'warning', text: 'Be kind' });
  expect(lines.apply(model.room.publicLines.rows)).toHaveLength(2);
  // No line is added here, so the changed setting alone must make the filter start over.
  personalSettings.showSystemMessages = false;
  expect(lines.apply(model.room.publicLines.rows)).toMatchObject([{ kind: 'warning' }]);
});
