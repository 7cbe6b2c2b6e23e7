import { type ComponentProps, useId } from 'react';
import { tr } from '../../i18n/translations';
import { digitsOnly } from '../../text/digits';
import { FieldBox } from '../../ui/field_box';
import styles from './six_digits_field.module.css';

interface SixDigitsFieldProps extends Pick<ComponentProps<'input'>, 'autoComplete' | 'autoFocus'> {
  readonly label: string;
  readonly value: string;
  readonly onChange: (digits: string) => void;
  /** Whether to hide the digits from people looking over the user's shoulder. */
  readonly hidden?: boolean;
}

/** An input field for exactly six digits: a PIN, or a code from an email. */
export function SixDigitsField({
  label,
  value,
  onChange,
  hidden = false,
  ...input
}: SixDigitsFieldProps) {
  const id = useId();
  return (
    <FieldBox id={id} label={label}>
      <input
        {...input}
        className={styles.digits}
        // An empty PIN field shows a text placeholder, which follows the page's text direction.
        dir={value || !hidden ? 'ltr' : undefined}
        id={id}
        inputMode="numeric"
        onChange={(event) => onChange(digitsOnly(event.target.value).slice(0, 6))}
        placeholder={hidden ? tr('app_pin_hint') : '000000'}
        type={hidden ? 'password' : 'text'}
        value={value}
      />
    </FieldBox>
  );
}
