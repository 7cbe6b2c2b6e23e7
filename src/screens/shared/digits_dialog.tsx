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
  readonly hint: string;
  /** What is said to anything but that many digits. */
  readonly wanted: string;
  /** On the button that sends them. */
  readonly action?: string;
  /** Resolves with what went wrong, in words for the user, or with nothing. */
  readonly send: (digits: string) => Promise<string | undefined>;
}

/** Asks for a new password or code of digits, and says whether the server has taken it. */
export async function showDigitsDialog(options: DigitsDialogOptions): Promise<boolean> {
  let pendingResult: Promise<string | undefined> | undefined;
  const send = (digits: string) => {
    pendingResult = options.send(digits);
    return pendingResult;
  };
  await showDialog({
    label: options.title,
    dismissible: false,
    content: (close) => <DigitsForm {...options} onClose={close} send={send} />,
  });
  // It may have been closed while the server was still at it.
  return pendingResult !== undefined && !(await pendingResult);
}

interface DigitsFormProps extends DigitsDialogOptions {
  readonly onClose: () => void;
}

function DigitsForm({ title, label, count, hint, wanted, ...props }: DigitsFormProps) {
  const { action = tr('save'), send, onClose } = props;
  const [digits, setDigits] = useState('');
  const save = async () => {
    if (digits.length !== count) return wanted;
    return send(digits);
  };
  return (
    <RequestForm
      actions={[{ label: action, send: save }]}
      icon={password}
      onClose={onClose}
      title={title}
    >
      <p>{hint}</p>
      <NewDigits count={count} digits={digits} isFirst label={label} onChange={setDigits} />
    </RequestForm>
  );
}
