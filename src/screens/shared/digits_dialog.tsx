import password from '@material-symbols/svg-400/rounded/password.svg';
import { useState } from 'react';
import { tr } from '../../i18n/translations';
import { showDialog } from '../../ui/dialogs';
import { DigitsField } from '../../ui/digits_field';
import { RequestForm } from '../../ui/request_form';

interface DigitsDialogOptions {
  readonly title: string;
  readonly label: string;
  readonly count: number;
  readonly hint: string;
  /** The error text if the number of digits isn't `count`. */
  readonly wrongCountError: string;
  /** The label of the button that sends the digits. */
  readonly action?: string;
  /** Resolves with an error text for the user, or with undefined on success. */
  readonly send: (digits: string) => Promise<string | undefined>;
}

/** Asks for a new numeric password or code. Resolves with whether the server accepted it. */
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
  // The dialog may have been closed before the server replied.
  return pendingResult !== undefined && !(await pendingResult);
}

interface DigitsFormProps extends DigitsDialogOptions {
  readonly onClose: () => void;
}

function DigitsForm({ title, label, count, hint, wrongCountError, ...props }: DigitsFormProps) {
  const { action = tr('save'), send, onClose } = props;
  const [digits, setDigits] = useState('');
  const save = async () => {
    if (digits.length !== count) return wrongCountError;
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
      <DigitsField
        count={count}
        digits={digits}
        hasInitialFocus
        label={label}
        onChange={setDigits}
      />
    </RequestForm>
  );
}
