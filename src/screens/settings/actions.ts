import { type TranslationKey, tr, translations } from '../../i18n/translations';
import { accessRefusal, mediaAccess } from '../../media/media_access';
import { platform } from '../../platform/platform';
import { keepAlive } from '../../session/keep_alive';
import { initialLanguage } from '../../settings/initial_language';
import { languageChoice } from '../../settings/language_choice';
import { personalSettings } from '../../settings/personal_settings';
import { showLanguageChooser } from '../../ui/language_chooser';
import { navigation } from '../../ui/navigation';
import { showSnackBar } from '../../ui/snack_bars';
import { RecentSmiles } from '../room/chat/input/recent_smiles';

function tellDone(message: TranslationKey, durationMs: number): void {
  showSnackBar({
    title: tr('profile_saved_title'),
    message: tr(message),
    position: 'bottom',
    durationMs,
  });
}

function tellError(message: TranslationKey, durationMs: number): void {
  showSnackBar({
    title: tr('error'),
    message: tr(message),
    position: 'bottom',
    durationMs,
    tone: 'error',
  });
}

/** Keeps the settings, applies their language and closes the screen; it stays open when that fails. */
export async function save(): Promise<void> {
  platform.phone.selectionClick();
  const settings = personalSettings;
  try {
    await settings.save();
    if (settings.lang === (await initialLanguage())) {
      await translations.use(settings.lang);
    } else {
      await languageChoice.changeLanguage(settings.lang);
    }
  } catch (error) {
    console.warn('[Settings]', error);
    tellError('action_failed', 1800);
    return;
  }
  tellDone('settings_saved_message', 900);
  // The user may have left while the device was still writing.
  if (navigation.currentRoute === '/GeneralSetSrc') navigation.back();
}

export async function changeLanguage(): Promise<void> {
  const language = await showLanguageChooser();
  if (!language) return;
  try {
    await languageChoice.changeLanguage(language);
  } catch (error) {
    console.warn('[Settings]', error);
    tellError('action_failed', 1800);
  }
}

export function forgetRecentSmiles(): void {
  platform.phone.selectionClick();
  new RecentSmiles().clear();
  tellDone('settings_other_reset_emojis', 900);
}

export async function protectFromBatterySaving(): Promise<void> {
  if (await keepAlive.isIgnoringBatteryOptimizations()) {
    tellDone('settings_battery_already_allowed', 1800);
  } else if (await keepAlive.requestIgnoreBatteryOptimizations()) {
    tellDone('settings_battery_request_opened', 1800);
  } else {
    tellError('settings_battery_request_failed', 1800);
  }
}

export async function openBatterySettings(): Promise<void> {
  const opened = await keepAlive.openBatteryOptimizationSettings();
  if (!opened) tellError('settings_battery_request_failed', 1800);
}

export async function checkMicrophone(): Promise<void> {
  const works = await mediaAccess.ensureMicrophone({ forceProbe: true });
  if (works) tellDone('settings_microphone_ready', 1400);
  else tellError(accessRefusal('mic_permission_required'), 1400);
}

export async function checkCamera(): Promise<void> {
  const works = await mediaAccess.ensureCamera({ forceProbe: true });
  if (works) tellDone('settings_camera_ready', 1400);
  else tellError(accessRefusal('camera_permission_required'), 1400);
}
