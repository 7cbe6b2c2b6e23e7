/*
 * Checks the wording of a setting's label and value, including values that the app can't
 * interpret.
 */
import { expect, test } from 'vitest';
import { stripIsolateMarks } from '../../text/bidi';
import { SETTINGS, settingDescription } from './owner_settings';

// Objects inherit a property called "constructor", so a careless lookup of that value would find
// something instead of showing it as sent. An empty value leaves only the label.
test.each([
  ['talk_setting', '0', 'Who can speak: Everyone'],
  ['talk_setting', '9', 'Who can speak: 9'],
  ['talk_setting', 'constructor', 'Who can speak: constructor'],
  ['talk_1', 'constructor', 'Visitors: constructor'],
  ['room_look_set', 'x', 'Room entry: x'],
  ['titel_2', 'Hi &lt;3↕↕↕all', 'Welcome: Hi <3\nall'],
  ['sml_allow', 'false', 'Allow smiles: Off'],
  ['master_set', 'true', 'Enable master settings: On'],
  ['alertset', '', 'Allow admins to send warnings'],
])('the setting %s with the value %j is described as %j', (key, value, text) => {
  const setting = SETTINGS.find((one) => one.key === key)!;
  // The description wraps the value in invisible direction marks.
  expect(stripIsolateMarks(settingDescription(setting, value))).toBe(text);
});
