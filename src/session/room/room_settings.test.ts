import { beforeEach, expect, test } from 'vitest';
import { model } from '../../model/model';
import type { RoomSettings } from '../../model/room_settings';
import type { RoomState } from '../../model/room_state';
import { Envelope } from '../../remote/envelope';
import { TestRoom } from '../testing';
import { applyRoomSettings, refreshRoomSettings } from './room_settings';
import { readRoomSettings } from './settings_reader';
import { writeSettings } from './settings_writer';

beforeEach(() => {
  model.resetRoom();
  model.roomColor = '#000000';
});

type Told = Omit<Partial<RoomState>, 'settings'> & { settings?: Partial<RoomSettings> };

test.each<[before: Told, settings: object, after: Told]>([
  [
    {},
    { tkchk: '4' },
    { settings: { talkPolicy: 'fourSeats' }, seatCount: 4, micApprovalRequired: false },
  ],
  [{}, { talk_setting: '7' }, { settings: { talkPolicy: 'everybody' } }],
  [
    { settings: { talkPolicy: 'admins' } },
    { talk_setting: '7' },
    { settings: { talkPolicy: 'admins' } },
  ],
  [{}, { talk_setting: 3 }, { settings: { talkPolicy: 'nobody' } }],
  [{ settings: { nameAr: 'أ' } }, { name_ar: 'NULL' }, { settings: { nameAr: 'أ' } }],
  [{}, { name_ar: ' ', legacy: { override: { name_ar: 'ب' } } }, { settings: { nameAr: 'ب' } }],
  [
    {},
    { titel_2: '2', title_2: '#AABBCC', legacy_style_text: 'Hi' },
    { settings: { welcomeText: 'Hi' } },
  ],
  [
    { settings: { smilesAllowed: false, warningsBlocked: true } },
    { sml_2: '0', sml_5: '', private_set: 1, room_look_set: '2', talk_1: '30' },
    {
      settings: {
        smilesAllowed: false,
        warningsBlocked: true,
        smileGroupsAllowed: [true, false, true, true, true],
        privatePolicy: 'members',
        lock: 'door',
        guestTalkSeconds: 30,
      },
    },
  ],
  [{ seatCount: 2 }, { micSlots: '-1' }, { seatCount: 2 }],
  [{}, { approvalRequired: 'yes' }, { micApprovalRequired: false }],
  [{}, { approvalRequired: '' }, { micApprovalRequired: true }],
])('from %j the settings %j lead to %j', (before, settings, after) => {
  const { room } = model;
  Object.assign(room, before, { settings: { ...room.settings, ...before.settings } });
  applyRoomSettings({ ...settings });
  expect(room).toMatchObject(after);
});

test.each([
  ['talk_setting', '4'],
  ['talk_3', '90'],
  ['cam_set1', '3'],
  ['cam_set2', '1'],
  ['sml_allow', '0'],
  ['private_set', '2'],
  ['alertset', '1'],
  ['master_add', '1'],
  ['master_set', '1'],
  ['room_look_set', '2'],
  ['style_mob', '#0f766e'],
  ['style_room', '#0f766e'],
])('%s alone is written as %s, as it was read', (key, value) => {
  const { settings } = model.room;
  const read = readRoomSettings({ [key]: value }, settings);
  expect(writeSettings(read)).toHaveProperty(key, value);
});

test.each([
  [{ style_room: '1' }, '#AFAFAF', '#C0C0C0'],
  [{ style_mob: 'x', color_1: 'f0f0f0' }, '#F0F0F0', '#FFFFFF'],
  [{ color_1: '#AABBCCDD' }, '#000000', undefined],
])('the style %j gives the colours %s and %s', (settings, color, lighter) => {
  applyRoomSettings(settings);
  expect(model.roomColor).toBe(color);
  if (lighter) expect(model.lighterRoomColor).toBe(lighter);
});

test('an answer takes nothing back that was told after its question', async () => {
  const room = new TestRoom();
  await room.connect();
  room.server.answers.ROOM_SETTINGS_GET = () => null;
  const refreshed = refreshRoomSettings();
  await room.receive('ROOM_STATE', {
    room: { room_look_set: '2', micSlots: 6, style_mob: '#3949AB' },
  });
  const { rid } = room.server.requests.find(({ op }) => op === 'ROOM_SETTINGS_GET')!;
  const data = { room: { room_look_set: '0', talk_1: '30', micSlots: 2, style_mob: '#E53935' } };
  room.server.send(new Envelope('ROOM_SETTINGS_STATE', { rid, data }));
  expect(await refreshed).toMatchObject({ status: 'done' });
  await room.device.clock.advance(0);
  expect(model.room).toMatchObject({
    settings: { lock: 'door', guestTalkSeconds: 30 },
    toldSettings: { lock: 'door' },
    seatCount: 6,
  });
  expect(model.roomColor).toBe('#3949AB');
});
