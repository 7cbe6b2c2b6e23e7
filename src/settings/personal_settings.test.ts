import { beforeEach, describe, expect, test } from 'vitest';
import type { BoxValue } from '../platform/device_storage';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { SETTINGS_BOX } from './initial_language';
import { PersonalSettings, type Setting } from './personal_settings';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

function box(content: Record<string, BoxValue> = {}) {
  const opened = device.storage.box(SETTINGS_BOX);
  for (const [key, value] of Object.entries(content)) opened.content.set(key, value);
  return opened;
}

function restored(content: Record<string, BoxValue>): PersonalSettings {
  const settings = new PersonalSettings();
  settings.restore(box(content));
  return settings;
}

describe('Restoring', () => {
  test.each<[string, Record<string, BoxValue>, Partial<PersonalSettings>]>([
    ['an empty box', {}, { fontSize: 18, textColor: '#000000', roomWakeLock: true }],
    ['a size out of range', { fontSize: 90 }, { fontSize: 24 }],
    ['a colour as text', { textColor: '4294940980' }, { textColor: '#FF9934' }],
    ['an unreadable colour', { textColor: 'red' }, { textColor: '#000000' }],
    [
      'unknown choices',
      { pmPolicy: 'friends', audioProcessingMode: 'studio', lang: 'EN' },
      { pmPolicy: 'all', audioProcessingMode: 'voice', lang: 'ar' },
    ],
    ['photos hidden', { hidePhotos: true }, { hideChatMedia: true, hideProfileImages: true }],
    [
      'photos hidden, chat media shown',
      { hidePhotos: true, hideChatMedia: false },
      { hideChatMedia: false, hideProfileImages: true, hidePhotos: true },
    ],
  ])('%s', (_, content, expected) => {
    expect(restored(content)).toMatchObject(expected);
  });
});

describe('Saving', () => {
  test('every setting that was changed comes back', async () => {
    const changed: Record<Setting, BoxValue> = {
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
    const { hidePhotos, ...written } = changed;
    const settings = Object.assign(new PersonalSettings(), written);
    await settings.save();

    expect(restored({})).toMatchObject(changed);
    expect(box().writes.map(({ key }) => key)).toEqual(Object.keys(changed));
  });

  test('ends with the first write that fails', async () => {
    box().failure = new Error('The device is full');
    await expect(new PersonalSettings().save()).rejects.toThrow('The device is full');
    expect(box().content.size).toBe(1);
  });

  test('the quiet way touches nothing but the microphone mode', async () => {
    const settings = new PersonalSettings();
    settings.denyCalls = true;
    await settings.saveAudioProcessingModeQuietly('music');
    expect(box().writes).toEqual([{ key: 'audioProcessingMode', value: 'music' }]);
  });
});

test('What another page saves holds here, too', async () => {
  const settings = restored({});
  settings.follow(box());
  box().changeElsewhere('denyCalls', true);
  settings.setFontSize(20);
  await settings.save();
  expect(restored({})).toMatchObject({ denyCalls: true, fontSize: 20 });
});

test('A reset puts the defaults back without storing them', () => {
  const settings = restored({ denyCalls: true, fontSize: 12, pmPolicy: 'none' });
  box().writes.length = 0;
  settings.reset();
  expect(settings).toMatchObject({ denyCalls: false, fontSize: 18, pmPolicy: 'all', lang: 'ar' });
  expect(box().writes).toEqual([]);
});

test('A font size stays within its limits', () => {
  const settings = new PersonalSettings();
  settings.setFontSize(30);
  expect(settings.fontSize).toBe(24);
  settings.setFontSize(5);
  expect(settings.fontSize).toBe(11);
});
