import { beforeEach, expect, test } from 'vitest';
import { translations } from '../i18n/translations';
import type { BoxValue } from '../platform/boxes';
import { DEFAULT_BOX } from '../platform/boxes';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { usePlatform } from '../platform/platform';
import { initialLanguage, SETTINGS_BOX, shouldPromptForLanguage } from './initial_language';
import { languageChoice } from './language_choice';
import { personalSettings } from './personal_settings';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  usePlatform(device);
});

test.each<[BoxValue | undefined, BoxValue | undefined, string]>([
  ['en', 'ar', 'en'],
  [undefined, 'fr', 'fr'],
  [undefined, undefined, 'en'],
  ['AR', undefined, 'en'],
])('With the choice %o and the setting %o the app starts in %o', async (locale, lang, started) => {
  if (locale !== undefined) device.boxes.box(DEFAULT_BOX).content.set('locale', locale);
  if (lang !== undefined) device.boxes.box(SETTINGS_BOX).content.set('lang', lang);
  expect(await initialLanguage()).toBe(started);
});

test('A chosen language is applied, kept and not asked for again', async () => {
  device.boxes.box(SETTINGS_BOX).failure = new Error('The device is full');
  expect(await shouldPromptForLanguage()).toBe(true);

  await languageChoice.changeLanguage('fr');

  expect(translations.language).toBe('fr');
  expect(personalSettings.lang).toBe('fr');
  expect(await initialLanguage()).toBe('fr');
  expect(await shouldPromptForLanguage()).toBe(false);
});
