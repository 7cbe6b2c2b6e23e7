/*
 * Holds the actions behind the buttons of the settings tabs and reports each outcome in a snack
 * bar. Saving has two ways to fail: an exception, or a result of false when the settings were not
 * kept. The device checks turn a rejected request into a translated reason.
 */
import { tr } from '../../i18n/translations';
import { accessErrorKey, mediaAccess } from '../../media/media_access';
import { platform } from '../../platform/platform';
import { languageChoice } from '../../settings/language_choice';
import { personalSettings } from '../../settings/personal_settings';
import { navigation } from '../../ui/navigation';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { recentSmiles } from '../room/chat/input/recent_smiles';

/** Saves the settings, applies the language and closes the screen. If saving fails, the screen stays open. */
export async function save(): Promise<void> {
  platform.phone.selectionClick();
  const settings = personalSettings;
  let isSaved: boolean;
  try {
    // A result of false doesn't stop here: the language is changed before the result is examined,
    // so it applies for now even if the settings aren't kept. An exception from either call leads
    // to the general failure message.
    isSaved = await settings.save();
    await languageChoice.changeLanguage(settings.lang);
  } catch (error) {
    console.warn('[Settings]', error);
    showFailure(tr('error'), tr('action_failed'));
    return;
  }
  if (!isSaved) {
    showFailure(tr('not_saved'), tr('settings_not_kept'));
    return;
  }
  showNotice(tr('profile_saved_title'), tr('settings_saved_message'));
  // The user may have left the screen while the settings were being saved.
  if (navigation.currentRoute === '/GeneralSetSrc') navigation.back();
}

/**
 * Takes effect at once and doesn't depend on "Save".
 */
export function forgetRecentSmiles(): void {
  platform.phone.selectionClick();
  recentSmiles.clear();
  showNotice(tr('profile_saved_title'), tr('settings_other_reset_emojis'));
}

/**
 * Catches its own failures, so a button can call it without handling the promise. The notice
 * appears only after ensureMicrophone has resolved.
 */
export async function checkMicrophone(): Promise<void> {
  try {
    await mediaAccess.ensureMicrophone({ forceProbe: true });
    showNotice(tr('profile_saved_title'), tr('settings_microphone_ready'));
  } catch (failure) {
    showFailure(tr('error'), tr(accessErrorKey('microphone', failure)));
  }
}

/**
 * Works like checkMicrophone, with the camera's own request and error texts.
 */
export async function checkCamera(): Promise<void> {
  try {
    await mediaAccess.ensureCamera({ forceProbe: true });
    showNotice(tr('profile_saved_title'), tr('settings_camera_ready'));
  } catch (failure) {
    showFailure(tr('error'), tr(accessErrorKey('camera', failure)));
  }
}
