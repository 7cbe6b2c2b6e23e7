/*
 * Asks for digits in a dialog and turns its outcome into a boolean. The form holds the typed
 * digits, checks how many there are and passes them to the caller's send. An answer without text
 * closes the dialog with true, while a refusal goes back to RequestForm without a close.
 */
import password from '@material-symbols/svg-400/rounded/password.svg';
import { useState } from 'react';
import { tr } from '../../i18n/translations';
import { showDialog } from '../../ui/dialogs';
import { NewDigits } from '../../ui/new_digits';
import { RequestForm } from '../../ui/request_form';

interface DigitsDialogOptions {
  readonly title: string;
  readonly label: string;
  readonly count: number;
  /** Resolves with what went wrong, in words for the user, or with nothing. */
  readonly send: (digits: string) => Promise<string | undefined>;
}

/** Asks for a new password or code of digits, and says whether the server has taken it. */
export async function showDigitsDialog(options: DigitsDialogOptions): Promise<boolean> {
  const isDone = await showDialog<boolean>({
    label: options.title,
    dismissible: false,
    content: (close) => <DigitsForm {...options} onClose={close} />,
  });
  // A close without a value counts as not done.
  return isDone ?? false;
}

interface DigitsFormProps extends DigitsDialogOptions {
  readonly onClose: (isDone?: boolean) => void;
}

function DigitsForm({ title, label, count, send, onClose }: DigitsFormProps) {
  const [digits, setDigits] = useState('');
  const save = async () => {
    // With a count of 6, "12345" gets the message back and send isn't called.
    if (digits.length !== count) return tr('digits_wanted', { count });
    const refusal = await send(digits);
    if (!refusal) onClose(true);
    return refusal;
  };
  return (
    <RequestForm
      actions={[{ label: tr('save'), send: save }]}
      icon={password}
      onClose={onClose}
      title={title}
    >
      <p>{tr('digits_hint', { count })}</p>
      <NewDigits count={count} digits={digits} isFirst label={label} onChange={setDigits} />
    </RequestForm>
  );
}
