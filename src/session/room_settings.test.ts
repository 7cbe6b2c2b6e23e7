/*
 * Runs room maps through `applyRoomSettings` and compares the model afterwards. The first table
 * covers texts, choices and microphone settings, the second one colours.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { applyRoomSettings } from './room_settings';

beforeEach(() => {
  model.resetRoom();
  // The 8-digit style below must leave this colour as it is.
  model.RoomColor = '#000000';
});

type Case = readonly [before: Partial<RoomState>, room: object, after: Partial<RoomState>];

// Each row gives the room before, the map received and the fields expected afterwards. In the
// welcome row, "2" and "#AABBCC" are passed over as a digit and a colour, so "Hi" is taken.
test.each<Case>([
  [{}, { tkchk: '4' }, { Room_talk_setting: '4', MicSlots: 4, ApprovalRequired: false }],
  [{}, { talk_setting: '7' }, { Room_talk_setting: '0' }],
  [{ Room_talk_setting: '2' }, { talk_setting: '7' }, { Room_talk_setting: '2' }],
  [{}, { talk_setting: 3 }, { HandRaiseLocked: true }],
  [{ Room_name_ar: 'أ' }, { name_ar: 'NULL' }, { Room_name_ar: 'أ' }],
  [{}, { name_ar: ' ', legacy: { override: { name_ar: 'ب' } } }, { Room_name_ar: 'ب' }],
  [{}, { titel_2: '2', title_2: '#AABBCC', legacy_style_text: 'Hi' }, { Room_welcome: 'Hi' }],
  [{ MicSlots: 2 }, { micSlots: '-1' }, { MicSlots: 2 }],
  [{}, { approvalRequired: 'yes' }, { ApprovalRequired: false }],
  [{}, { approvalRequired: '' }, { ApprovalRequired: true }],
  [
    {},
    { sharedMicEnabled: false, legacy: { legacy_duplex_talk: '1' } },
    { SharedMicEnabled: true },
  ],
])('from %j the settings %j lead to %j', (before, settings, after) => {
  Object.assign(model.room, before);
  applyRoomSettings({ ...settings });
  expect(model.room).toMatchObject(after);
});

// The lighter colour adds 17 to each channel: AF is 175 and becomes 192, or C0, while F0 would
// exceed 255 and stops at FF.
test.each([
  [{ style_room: '1' }, '#AFAFAF', '#C0C0C0'],
  [{ style_mob: 'x', color_1: 'f0f0f0' }, '#F0F0F0', '#FFFFFF'],
  [{ color_1: '#AABBCCDD' }, '#000000', undefined],
])('the style %j gives the colours %s and %s', (settings, color, lighter) => {
  applyRoomSettings(settings);
  expect(model.RoomColor).toBe(color);
  if (lighter) expect(model.RoomColor1).toBe(lighter);
});
