/*
 * Asks for the current password and twice for the new one, checks the new one locally and passes
 * the change to `Sessions`. The form keeps all three texts in one state object, and its `send`
 * returns either the text of a problem or undefined.
 */
import passwordIcon from '@material-symbols/svg-400/rounded/password.svg';
import { useState } from 'react';
import type { Sessions } from '../../../account/sign_in/sessions';
import { tr } from '../../../i18n/translations';
import { showDialog } from '../../../ui/dialogs';
import { TextField } from '../../../ui/fields';
import { RequestForm } from '../../../ui/request_form';

export async function showPasswordDialog(sessions: Sessions): Promise<void> {
  await showDialog({
    label: tr('profile_center_password_title'),
    dismissible: false,
    content: (close) => <PasswordForm sessions={sessions} onClose={close} />,
  });
}

/**
 * The first word is both the key in `values` and the end of the label's translation key. The
 * second tells password managers what to fill in; the repeated field shares it with the new one,
 * as both take the same password.
 */
const FIELDS = [
  ['current', 'current-password'],
  ['new', 'new-password'],
  ['repeat', 'new-password'],
] as const;

function PasswordForm({ sessions, onClose }: { sessions: Sessions; onClose: () => void }) {
  const [values, setValues] = useState({ current: '', new: '', repeat: '' });

  async function send(): Promise<string | undefined> {
    // Seven characters or a wrong repetition give the same message, and no request is sent. The
    // current password isn't checked here, so an empty one is passed on.
    if (values.new.length < 8 || values.repeat !== values.new) {
      return tr('profile_center_password_check');
    }
    return sessions.changePassword(values.current, values.new);
  }

  return (
    <RequestForm
      actions={[{ label: tr('profile_center_password_change'), send }]}
      icon={passwordIcon}
      onClose={onClose}
      title={tr('profile_center_password_title')}
    >
      {FIELDS.map(([name, autoComplete]) => (
        <TextField
          autoComplete={autoComplete}
          hint={name === 'current' ? tr('profile_center_password_none') : undefined}
          hasInitialFocus={name === 'current'}
          isSecret
          key={name}
          label={tr(`profile_center_password_${name}`)}
          onChange={(text) => setValues({ ...values, [name]: text })}
          text={values[name]}
        />
      ))}
    </RequestForm>
  );
}
