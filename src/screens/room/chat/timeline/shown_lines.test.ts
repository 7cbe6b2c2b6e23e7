/*
 * Asks one ShownLines repeatedly while the settings and the list change under it, since it keeps
 * its position and result between calls. The last test gives another instance a plain array, to
 * check the choice by conversation.
 */
import { beforeEach, expect, test } from 'vitest';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import { model } from '../../../../model/model';
import { fakePlatform } from '../../../../platform/fake/fake_platform';
import { usePlatform } from '../../../../platform/platform';
import { privateLocalLine } from '../../../../session/chat/conversations';
import {
  appendPresenceLine,
  appendReconnectNotice,
  appendSystemLine,
} from '../../../../session/system_lines';
import { personalSettings } from '../../../../settings/personal_settings';
import { publicMessage } from '../../../../text/testing';
import { ShownLines } from './shown_lines';

let lines: ShownLines;

beforeEach(() => {
  usePlatform(fakePlatform());
  model.resetRoom();
  // The settings object is shared and the first test switches both off, so they are restored
  // before each test.
  Object.assign(personalSettings, { showSystemMessages: true, showJoinLeave: true });
  lines = new ShownLines(PUBLIC_ROOM);
});

const say = (body: string) => model.room.publicLines.append(publicMessage({ body }));
const shown = () =>
  lines.of(model.room.publicLines.rows).map((line) => ('body' in line ? line.body : line.kind));

test('the settings for system lines and for comings and leavings count at once', () => {
  appendPresenceLine('arrival', 'Sara');
  appendPresenceLine('departure', 'Sara');
  appendSystemLine('Muted');
  say('Hi');
  appendReconnectNotice();
  // The kind 'cleared' belongs to no news category, so this line stays when system messages are
  // hidden.
  appendSystemLine('Emptied', { kind: 'cleared' });
  const all = ['arrival', 'departure', 'Muted', 'Hi', 'Reconnected', 'Emptied'];
  expect(shown()).toEqual(all);
  personalSettings.showJoinLeave = false;
  expect(shown()).toEqual(all.slice(2));
  personalSettings.showSystemMessages = false;
  expect(shown()).toEqual(all.slice(3));
});

test('lines that came, changed, and were taken away', () => {
  say('one');
  say('two');
  expect(shown()).toEqual(['one', 'two']);
  say('three');
  expect(shown()).toEqual(['one', 'two', 'three']);
  const { publicLines } = model.room;
  const second = publicLines.rows[1]!;
  // Changes a line that has already been read. ShownLines notices this only if the list hands out
  // a different array, because it compares arrays by identity.
  publicLines.replace(second, { ...second, body: 'changed' } as typeof second);
  publicLines.removeWhere((line) => 'body' in line && line.body === 'one');
  expect(shown()).toEqual(['changed', 'three']);
  publicLines.clear();
  // The list is now shorter than the two lines read before, so 'new' would be skipped if reading
  // went on from the old position.
  say('new');
  expect(shown()).toEqual(['new']);
});

test('of the private lines, those of the conversation', () => {
  // The ids 1, 2 and 1 put a foreign line in the middle, so the first and third remain.
  const mine = [1, 2, 1].map((id) => privateLocalLine(id, 'Hi'));
  expect(new ShownLines(1).of(mine)).toEqual([mine[0], mine[2]]);
});
