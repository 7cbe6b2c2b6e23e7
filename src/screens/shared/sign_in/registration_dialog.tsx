/*
 * Shows a registration form in a dialog, built from a table of fields whose names are also the
 * keys of the form's state. On sending, the values are checked locally first, and only valid ones
 * reach `register`. Either step can yield an error text for the form; if neither does, a notice
 * says that the user is signed in.
 */
import newPerson from '@material-symbols/svg-400/rounded/person_add.svg';
import { useState } from 'react';
import { isEmail, register } from '../../../account/sign_in/sign_in';
import { tr, withColon } from '../../../i18n/translations';
import { showDialog } from '../../../ui/dialogs';
import { TextField } from '../../../ui/fields';
import { RequestForm } from '../../../ui/request_form';
import { showNotice } from '../../../ui/snack_bars';

/** Creates an account with a password, and signs in to it. */
export async function showRegistrationDialog(): Promise<void> {
  await showDialog({
    label: tr('create_account_title'),
    dismissible: false,
    content: (close) => <RegistrationForm onClose={close} />,
  });
}

/**
 * The order here is the order on the screen. Everything besides `name` and `label` is handed to
 * `TextField` unchanged.
 */
const FIELDS = [
  { name: 'name', label: 'field_name', autoComplete: 'nickname' },
  { name: 'email', label: 'field_email', autoComplete: 'email' },
  { name: 'password', label: 'field_password', isSecret: true, autoComplete: 'new-password' },
  { name: 'repeated', label: 'confirm_password', isSecret: true, autoComplete: 'new-password' },
] as const;

/**
 * Derived from `FIELDS`, so a field added there must also get an initial value in the form, or the
 * code doesn't compile.
 */
type FormValues = Readonly<Record<(typeof FIELDS)[number]['name'], string>>;

function RegistrationForm({ onClose }: { onClose: () => void }) {
  const [values, setValues] = useState<FormValues>({
    name: '',
    email: '',
    password: '',
    repeated: '',
  });

  async function send(): Promise<string | undefined> {
    const error = validationError(values);
    if (error) return error;
    // The name and email lose the spaces around them, but the password is sent exactly as typed.
    const failure = await register(values.name.trim(), values.email.trim(), values.password);
    if (!failure) showNotice(tr('done'), tr('account_created_signed_in'));
    return failure;
  }

  return (
    <RequestForm
      actions={[{ label: tr('create_account_action'), send }]}
      icon={newPerson}
      onClose={onClose}
      title={tr('create_account_title')}
    >
      {FIELDS.map(({ name, label, ...field }) => (
        <TextField
          {...field}
          hasInitialFocus={name === 'name'}
          key={name}
          label={tr(label)}
          onChange={(text) => setValues({ ...values, [name]: text })}
          text={values[name]}
        />
      ))}
    </RequestForm>
  );
}

/**
 * Reports only the first problem, so a mismatch of the passwords is mentioned once everything else
 * is valid.
 */
function validationError({ name, email, password, repeated }: FormValues): string | undefined {
  // Trimmed as in `send`: " A " counts as one character and is refused, " Al " as two and passes.
  if (name.trim().length < 2) return `${withColon(tr('field_name'))} ${tr('too_short')}`;
  if (!isEmail(email)) return tr('invalid_email');
  if (password.length < 8) return `${withColon(tr('field_password'))} ${tr('too_short')}`;
  return password === repeated ? undefined : tr('password_mismatch');
}
