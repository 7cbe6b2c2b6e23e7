import { beforeEach, expect, test } from 'vitest';
import type { PublicLine } from '../../../../model/lines';
import { model } from '../../../../model/model';
import { fakePlatform } from '../../../../platform/fake/fake_platform';
import { usePlatform } from '../../../../platform/platform';
import { appendPublicLine } from '../../../../session/public_lines';
import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import { JOINED_WORDS, LEFT_WORDS } from '../../../../text/system_line';
import { RECONNECTED_TAG } from '../../../../text/tags';
import { ShownLines } from './shown_lines';

const settings = GeneralSetCtrl.current;
let lines: ShownLines;

beforeEach(() => {
  usePlatform(fakePlatform());
  model.resetRoom();
  Object.assign(settings, { showSystemMessages: true, showJoinLeave: true });
  lines = new ShownLines();
});

function add(name: string, type: PublicLine['Pup_Type'], tag = '') {
  appendPublicLine({ Pup_Name: name, Pup_Type: type, Pup_Tag: tag });
}

const shown = () =>
  lines.of(model.room.publicLines.rows).map((line) => 'Pup_Name' in line && line.Pup_Name);

test('the settings for system lines and for comings and leavings count at once', () => {
  const [joined, left] = [`Sara ${JOINED_WORDS}`, `Sara ${LEFT_WORDS}`];
  add(joined, 'RoomAction');
  add(left, 'RoomAction');
  add('Login', 'Login');
  add('Muted', 'RoomAction');
  add(`I ${JOINED_WORDS}`, 'chat');
  add('Back', 'RoomAction', RECONNECTED_TAG);
  add('Cleared', 'TextClear');
  const all = [joined, left, 'Login', 'Muted', `I ${JOINED_WORDS}`, 'Back', 'Cleared'];
  expect(shown()).toEqual(all);
  settings.showJoinLeave = false;
  expect(shown()).toEqual(all.slice(3));
  settings.showSystemMessages = false;
  expect(shown()).toEqual(all.slice(4));
});

test('lines that came, and lines that were taken away', () => {
  add('one', 'chat');
  add('two', 'chat');
  expect(shown()).toEqual(['one', 'two']);
  add('three', 'chat');
  expect(shown()).toEqual(['one', 'two', 'three']);
  model.room.publicLines.removeWhere((line) => line.Pup_Name === 'one');
  expect(shown()).toEqual(['two', 'three']);
  model.room.publicLines.clear();
  add('new', 'chat');
  expect(shown()).toEqual(['new']);
});
