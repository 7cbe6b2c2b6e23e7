/*
 * Runs the dialogs that turn the app's PIN and biometrics on or off and reports the outcome in a
 * snack bar. `appLock` holds the state and nothing is cached here, so `choosePin` and
 * `turnOnBiometrics` ask for it afresh. Turning on biometrics can lead through the PIN dialog
 * first and goes on only if a PIN exists afterwards. Both removals wait for a confirmation before
 * they touch the lock.
 */
import padlock from '@material-symbols/svg-400/rounded/lock.svg';
import { useState } from 'react';
import { appLock } from '../../../account/lock/app_lock';
import { SixDigitsField } from '../../../account/lock/six_digits_field';
import { tr } from '../../../i18n/translations';
import { platform } from '../../../platform/platform';
import { isSixDigits } from '../../../text/digits';
import { confirm } from '../../../ui/confirm';
import { showDialog } from '../../../ui/dialogs';
import { RequestForm } from '../../../ui/request_form';
import { showFailure, showNotice } from '../../../ui/snack_bars';

/** Lets the user set a PIN or change it. */
export async function choosePin(): Promise<void> {
  // No dialog opens on a page that isn't secure. When `turnOnBiometrics` made the call, it then
  // finds no PIN and stops too.
  if (!platform.device.isPageSecure) return showNotice(tr('info'), tr('needs_https'));
  // The state decides the title alone. The form and its saving are the same for a first PIN and a
  // changed one.
  const { hasPin } = await appLock.state();
  const title = tr(hasPin ? 'app_pin_change' : 'app_pin_setup');
  await showDialog({
    label: title,
    dismissible: false,
    content: (close) => <PinForm onClose={close} title={title} />,
  });
}

function PinForm({ title, onClose }: { title: string; onClose: () => void }) {
  const [pin, setPin] = useState('');
  const [repeated, setRepeated] = useState('');

  // Resolves with the text of a problem, or with undefined once the PIN is set. The format is
  // checked first: 123 typed twice gives the six-digit message, while 123456 and 123465 give the
  // mismatch.
  async function save(): Promise<string | undefined> {
    if (!isSixDigits(pin)) return tr('app_pin_six_digits');
    if (repeated !== pin) return tr('app_pin_mismatch');
    await appLock.setPin(pin);
    showNotice(tr('done'), tr('app_pin_enabled_done'));
    return undefined;
  }

  return (
    <RequestForm
      actions={[{ label: tr('save'), send: save }]}
      icon={padlock}
      onClose={onClose}
      title={title}
    >
      <p>{tr('app_pin_setup_desc')}</p>
      <SixDigitsField
        autoComplete="off"
        autoFocus
        hidden
        label={tr('app_pin_new')}
        onChange={setPin}
        value={pin}
      />
      <SixDigitsField
        autoComplete="off"
        hidden
        label={tr('app_pin_confirm')}
        onChange={setRepeated}
        value={repeated}
      />
    </RequestForm>
  );
}

export async function removePin(): Promise<void> {
  const action = tr('app_pin_disable');
  if (!(await confirm({ title: action, text: tr('app_pin_disable_confirm'), action }))) return;
  await appLock.remove();
  showNotice(tr('done'), tr('app_pin_disabled_done'));
}

/** Biometrics require a PIN, so the user is asked to set one first. */
export async function turnOnBiometrics(): Promise<void> {
  if (!(await platform.biometrics.isAvailable())) {
    return showNotice(tr('info'), tr('app_biometric_not_available'));
  }
  // `choosePin` doesn't tell whether a PIN was saved, so the state is read again on the next line.
  // A dialog closed without saving ends the process there, with no further message.
  if (!(await appLock.state()).hasPin) await choosePin();
  if (!(await appLock.state()).hasPin) return;
  if (await appLock.turnOnBiometrics()) showNotice(tr('done'), tr('app_biometric_enabled_done'));
  else showFailure(tr('error'), tr('app_biometric_auth_failed'));
}

export async function turnOffBiometrics(): Promise<void> {
  const action = tr('app_biometric_disable');
  const text = tr('app_biometric_disable_confirm');
  if (!(await confirm({ title: action, text, action }))) return;
  await appLock.turnOffBiometrics();
  showNotice(tr('done'), tr('app_biometric_disabled_done'));
}
