/*
 * Passes the service's default settings through the app's reader and writer and back into the
 * service, one section at a time.
 */
import { expect, test } from 'vitest';
import { RoomSettings } from '../service/rooms/settings';
import { DEFAULT_ROOM_SETTINGS } from '../src/model/room_settings';
import { SECTIONS, settingsOf } from '../src/screens/administration/settings/sections';
import { readRoomSettings } from '../src/session/room/settings_reader';
import { encodeSettings } from '../src/session/room/settings_writer';

test.each(SECTIONS)(
  'the service accepts the settings section "$section" as the app saves it',
  ({ section }) => {
    const settings = readRoomSettings({ ...new RoomSettings().toJSON() }, DEFAULT_ROOM_SETTINGS);
    const fields = settingsOf(section).map((field) => [field, settings[field]]);
    // Catches a field that the reader doesn't fill, before it is encoded.
    expect(fields.filter(([, value]) => value === undefined)).toEqual([]);
    // Has no expectation, since a rejected section throws and so fails the test.
    new RoomSettings().change(section, encodeSettings(Object.fromEntries(fields)));
  },
);
