/*
 * Checks which language the app starts with, and how a new choice is applied, saved and retried.
 * Each test gets a fresh fake device, but `translations` and `personalSettings` are shared by the
 * whole module and carry over from one test to the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { translations } from '../i18n/translations';
import type { StoredValue } from '../platform/device_storage';
import { DEFAULT_AREA } from '../platform/device_storage';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { showFailure } from '../ui/snack_bars';
import {
  cachedLanguage,
  initialLanguage,
  SETTINGS_AREA,
  shouldPromptForLanguage,
} from './initial_language';
import { languageChoice } from './language_choice';
import { personalSettings } from './personal_settings';

vi.mock('../ui/snack_bars');

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

// The first value comes from the default area and wins over the second. Codes are compared
// exactly, so 'AR' counts as a choice but not as a known language, and gives English.
test.each<[StoredValue | undefined, StoredValue | undefined, string]>([
  ['en', 'ar', 'en'],
  [undefined, 'fr', 'fr'],
  [undefined, undefined, 'en'],
  ['AR', undefined, 'en'],
])(
  'if the chosen language is %o and the saved setting is %o, the initial language is %o',
  async (locale, lang, expected) => {
    if (locale !== undefined) device.storage.area(DEFAULT_AREA).content.set('locale', locale);
    if (lang !== undefined) device.storage.area(SETTINGS_AREA).content.set('lang', lang);
    expect(await initialLanguage()).toBe(expected);
  },
);

test('applies and saves the chosen language, and does not ask for a language again', async () => {
  // Only the settings area fails. The choice must still survive, because `initialLanguage` finds
  // 'locale' in the default area first.
  device.storage.area(SETTINGS_AREA).failure = new Error('The device is full');
  expect(await shouldPromptForLanguage()).toBe(true);

  await languageChoice.changeLanguage('fr');

  expect(translations.language).toBe('fr');
  expect(personalSettings.lang).toBe('fr');
  expect([cachedLanguage(), await initialLanguage()]).toEqual(['fr', 'fr']);
  expect(await shouldPromptForLanguage()).toBe(false);
});

test('retries loading a language, unless another one has been chosen in the meantime', async () => {
  // The test before leaves French in use, so without this the check for French would pass even if
  // the retry did nothing.
  await translations.use('en');
  const fetching = vi.spyOn(translations, 'use').mockRejectedValueOnce(new Error('No network'));
  // Not awaited yet: it settles only after the retry, which needs the fake clock to move on.
  const french = languageChoice.changeLanguage('fr');
  await device.clock.advance(0);
  expect(showFailure).toHaveBeenCalledExactlyOnceWith('Error', expect.stringMatching(/language/));
  // The choice has already been saved, in case the page is closed now.
  expect([await initialLanguage(), personalSettings.lang]).toEqual(['fr', 'fr']);
  await device.clock.advance(2000);
  await french;
  expect([translations.language, await initialLanguage()]).toEqual(['fr', 'fr']);

  // The first load of Arabic fails, and English is chosen before the retry. The retry then finds a
  // newer choice and loads nothing, yet the promise for Arabic still resolves.
  fetching.mockRejectedValueOnce(new Error('No network'));
  const arabic = languageChoice.changeLanguage('ar');
  await languageChoice.changeLanguage('en');
  await device.clock.advance(2000);
  await arabic;
  expect([translations.language, await initialLanguage()]).toEqual(['en', 'en']);
});
