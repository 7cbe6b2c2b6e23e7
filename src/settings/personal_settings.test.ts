/*
 * Runs the settings against a fake device: restoring, saving, following another tab, resetting and
 * limiting the font size. The helpers work on one storage area per test, so what one settings
 * object saves, a second one can restore. That is how the tests tell stored values from those only
 * in memory.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { StoredValue } from '../platform/device_storage';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { SETTINGS_AREA } from './initial_language';
import { PersonalSettings, type Setting } from './personal_settings';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

/**
 * Adds the content to the current device's area and returns it. Without an argument it changes
 * nothing and just gives access to what is there.
 */
function area(content: Record<string, StoredValue> = {}) {
  const opened = device.storage.area(SETTINGS_AREA);
  for (const [key, value] of Object.entries(content)) opened.content.set(key, value);
  return opened;
}

/**
 * Starts from a new object, so each value is either a default or comes from the area.
 */
function restored(content: Record<string, StoredValue>): PersonalSettings {
  const settings = new PersonalSettings();
  settings.restore(area(content));
  return settings;
}

// Only the settings named in a row are compared. The text '4294940980' is 0xFFFF9934, whose opaque
// alpha is left out of '#FF9934'. In the last row `hidePhotos` first hides both kinds, then the
// stored false shows chat media again.
describe('restoring stored settings', () => {
  test.each<[string, Record<string, StoredValue>, Partial<PersonalSettings>]>([
    ['no settings', {}, { fontSize: 18, textColor: '#000000', roomWakeLock: true }],
    ['a font size out of range', { fontSize: 90 }, { fontSize: 24 }],
    ['a color stored as text', { textColor: '4294940980' }, { textColor: '#FF9934' }],
    ['an invalid color', { textColor: 'red' }, { textColor: '#000000' }],
    [
      'unknown options',
      { pmPolicy: 'friends', audioProcessingMode: 'studio', lang: 'EN' },
      { pmPolicy: 'all', audioProcessingMode: 'voice', lang: 'ar' },
    ],
    ['hidden photos', { hidePhotos: true }, { hideChatMedia: true, hideProfileImages: true }],
    [
      'hidden photos with visible chat media',
      { hidePhotos: true, hideChatMedia: false },
      { hideChatMedia: false, hideProfileImages: true, hidePhotos: true },
    ],
  ])('restores usable settings if the storage contains %s', (_, content, expected) => {
    expect(restored(content)).toMatchObject(expected);
  });
});

describe('saving settings', () => {
  test('saves every setting so that it can be restored', async () => {
    // The type demands an entry for every setting, and the order must be that of `READERS`,
    // because the keys are compared with the writes below. The values differ from the defaults
    // except `hideProfileImages`: its false must win over the true that `hidePhotos` would give
    // it.
    const changed: Record<Setting, StoredValue> = {
      lang: 'fr',
      fontSize: 12,
      fontBold: true,
      fontItalic: true,
      nameColor: '#FF9934',
      useCustomNameColor: true,
      textColor: '#FF9935',
      pmPolicy: 'members',
      denyCalls: true,
      denyVideoCalls: true,
      autoAcceptCameraWatch: true,
      roomWakeLock: false,
      hidePhotos: true,
      hideChatMedia: true,
      hideProfileImages: false,
      showMessageTime: false,
      showUserStatus: false,
      showJoinLeave: false,
      showSystemMessages: false,
      autoScroll: false,
      vibration: true,
      privateNotifications: false,
      audioProcessingMode: 'music',
      hideMicControlsOnAcquire: true,
      muteVoiceNoti: true,
      muteVipEnterSound: true,
      hidePopup: true,
      muteNameMentions: true,
      forwardToPhone: true,
      dropCallOnMic: true,
      mutePmNotifications: true,
      mutePmBadges: true,
      autoWelcome: true,
      welcomeText: 'Bienvenue',
    };
    // `hidePhotos` has only a getter, so it can't be assigned; it becomes true through
    // `hideChatMedia`.
    const { hidePhotos, ...written } = changed;
    const settings = Object.assign(new PersonalSettings(), written);
    await settings.save();

    expect(restored({})).toMatchObject(changed);
    expect(area().writes.map(({ key }) => key)).toEqual(Object.keys(changed));
  });

  test('stops at the first setting that cannot be written', async () => {
    area().failure = new Error('The device is full');
    await expect(new PersonalSettings().save()).rejects.toThrow('The device is full');
    // The one entry is `lang`, the first setting written. A save that carried on after the error
    // would leave more.
    expect(area().content.size).toBe(1);
  });

  test('can save the microphone mode without the other settings', async () => {
    const settings = new PersonalSettings();
    // Changed in memory only, to show that this change isn't written along with the mode.
    settings.denyCalls = true;
    await settings.saveAudioProcessingMode('music');
    expect(area().writes).toEqual([{ key: 'audioProcessingMode', value: 'music' }]);
  });
});

test('adopts settings saved in another tab', async () => {
  const settings = restored({});
  // Without this, `denyCalls` would stay false here, and the save below would overwrite the other
  // tab's true.
  settings.follow(area());
  area().changeElsewhere('denyCalls', true);
  settings.setFontSize(20);
  await settings.save();
  expect(restored({})).toMatchObject({ denyCalls: true, fontSize: 20 });
});

test('resetting the settings restores the defaults without saving them', () => {
  const settings = restored({ denyCalls: true, fontSize: 12, pmPolicy: 'none' });
  // Empties the fake's own list in place, so that only writes made by `reset` could appear in it.
  area().writes.length = 0;
  settings.reset();
  expect(settings).toMatchObject({ denyCalls: false, fontSize: 18, pmPolicy: 'all', lang: 'ar' });
  expect(area().writes).toEqual([]);
});

// A size outside 11 to 24 is moved to the nearer limit rather than refused.
test('keeps the font size within its limits', () => {
  const settings = new PersonalSettings();
  settings.setFontSize(30);
  expect(settings.fontSize).toBe(24);
  settings.setFontSize(5);
  expect(settings.fontSize).toBe(11);
});
