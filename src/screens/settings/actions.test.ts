/*
 * Checks that save() trusts the storage's answer: without persistent storage it reports a failure,
 * and with it a success.
 */
import { expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { SETTINGS_AREA } from '../../settings/initial_language';
import { personalSettings } from '../../settings/personal_settings';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { save } from './actions';

// Vitest moves this call above the imports, so actions.ts also receives the mocked functions.
vi.mock('../../ui/snack_bars');

test('"Save" reports success only if the browser stores the settings permanently', async () => {
  const device = fakePlatform();
  setPlatform(device);
  personalSettings.lang = 'en';
  const area = device.storage.area(SETTINGS_AREA);
  area.isPersistent = false;
  await save();
  expect(showNotice).not.toHaveBeenCalled();
  expect(showFailure).toHaveBeenCalledExactlyOnceWith(en.not_saved, en.settings_not_kept);
  // The mocks aren't cleared between the two saves, so the single notice counted below must come
  // from the second one.
  area.isPersistent = true;
  await save();
  expect(showNotice).toHaveBeenCalledOnce();
});
