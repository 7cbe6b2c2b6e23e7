/*
 * Builds the settings menu from the state of the app lock and the biometric sensor, then leaves
 * the work to the actions that its entries run. Labels, icons and actions are chosen together, so
 * an entry describes the present state and its action changes it. With a PIN set, the first entry
 * opens a submenu instead of acting at once.
 */
import fingerprint from '@material-symbols/svg-400/rounded/fingerprint.svg';
import padlock from '@material-symbols/svg-400/rounded/lock.svg';
import openPadlock from '@material-symbols/svg-400/rounded/lock_open.svg';
import logout from '@material-symbols/svg-400/rounded/logout.svg';
import password from '@material-symbols/svg-400/rounded/password.svg';
import person from '@material-symbols/svg-400/rounded/person.svg';
import refresh from '@material-symbols/svg-400/rounded/refresh.svg';
import { appLock } from '../../../account/lock/app_lock';
import { tr } from '../../../i18n/translations';
import { platform } from '../../../platform/platform';
import { type MenuEntry, showMenu } from '../../../ui/menu/menu';
import { navigation } from '../../../ui/navigation';
import { refreshDashboard, signOut } from '../actions';
import { choosePin, removePin, turnOffBiometrics, turnOnBiometrics } from './lock_settings';

/** Shows a menu for the app lock, the profile and signing out. */
export async function showSettings(): Promise<void> {
  // Both answers are awaited before the menu is built, and its entries don't follow later changes.
  // The next opening reads the state again.
  const { hasPin, hasBiometrics } = await appLock.state();
  // Without a sensor the biometrics entry gets a hint, but it is disabled only if biometrics are
  // off. A user who has them on can still turn them off. With a sensor, `...false` adds nothing to
  // the entry.
  const hasSensor = await platform.biometrics.isAvailable();
  await showMenu({
    label: tr('panel_settings'),
    header: tr('panel_settings'),
    entries: [
      hasPin
        ? changePin()
        : { label: tr('panel_settings_pin_off'), icon: openPadlock, run: choosePin },
      {
        label: tr(hasBiometrics ? 'panel_settings_biometrics_on' : 'panel_settings_biometrics_off'),
        icon: fingerprint,
        run: hasBiometrics ? turnOffBiometrics : turnOnBiometrics,
        ...(!hasSensor && { hint: tr('app_biometric_not_available'), isDisabled: !hasBiometrics }),
      },
      {
        label: tr('panel_settings_profile'),
        icon: person,
        run: () => navigation.open('/ProfileCenterScr'),
      },
      { label: tr('panel_refresh'), icon: refresh, run: refreshDashboard },
      { label: tr('panel_sign_out'), icon: logout, tone: 'danger', run: signOut },
    ],
  });
}

/**
 * Used when a PIN exists. Changing it runs the same `choosePin` as setting it up, which finds the
 * PIN and picks the matching title itself.
 */
function changePin(): MenuEntry {
  return {
    label: tr('panel_settings_pin_on'),
    icon: padlock,
    more: [
      { label: tr('app_pin_change'), icon: password, run: choosePin },
      { label: tr('app_pin_disable'), icon: openPadlock, tone: 'danger', run: removePin },
    ],
  };
}
