/*
 * Opens a dialog for the emailed code and passes the typed digits to `pendingEmailCode`, which
 * also supplies the address shown. A failure goes back to `RequestForm` as text, while success is
 * told in a notice.
 */
import mailRead from '@material-symbols/svg-400/rounded/mark_email_read.svg';
import { useState } from 'react';
import { SixDigitsField } from '../../../account/lock/six_digits_field';
import { pendingEmailCode } from '../../../account/sign_in/pending_email_code';
import { tr } from '../../../i18n/translations';
import { isSixDigits } from '../../../text/digits';
import { showDialog } from '../../../ui/dialogs';
import { RequestForm } from '../../../ui/request_form';
import { showNotice } from '../../../ui/snack_bars';

/** Asks for the code that was sent by email, and signs in with it. */
export async function showCodeDialog(): Promise<void> {
  // Read once on opening, so the dialog goes on naming this address even if the pending one
  // changes meanwhile.
  const { email } = pendingEmailCode;
  await showDialog({
    label: tr('otp_title'),
    dismissible: false,
    content: (close) => <CodeForm email={email} onClose={close} />,
  });
}

interface CodeFormProps {
  readonly email: string;
  readonly onClose: () => void;
}

function CodeForm({ email, onClose }: CodeFormProps) {
  const [code, setCode] = useState('');

  async function verify(): Promise<string | undefined> {
    // Stops an incomplete code such as "123" here, so that no sign-in attempt is made with it.
    if (!isSixDigits(code)) return tr('otp_invalid_format');
    const failure = await pendingEmailCode.signInWith(code);
    if (!failure) showNotice(tr('done'), tr('signed_in_success'));
    // Nothing to report means success for the form, so the notice above and this value must agree.
    return failure;
  }

  return (
    <RequestForm
      actions={[{ label: tr('otp_verify'), send: verify }]}
      icon={mailRead}
      onClose={onClose}
      title={tr('otp_title')}
    >
      <p>{tr('otp_sent_to', { email: email })}</p>
      <SixDigitsField
        autoComplete="one-time-code"
        autoFocus
        label={tr('otp_invalid_format')}
        onChange={setCode}
        value={code}
      />
      <p>{tr('otp_expiry_hint')}</p>
    </RequestForm>
  );
}
