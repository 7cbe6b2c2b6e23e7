import dice from '@material-symbols/svg-400/rounded/casino.svg';
import { useId } from 'react';
import { tr } from '../i18n/translations';
import { latinDigits, randomDigits } from '../text/digits';
import fields from './fields.module.css';
import { IconButton } from './icon_button';
import styles from './new_digits.module.css';

interface DigitsFieldProps {
  readonly label: string;
  readonly count: number;
  readonly digits: string;
  readonly onChange: (digits: string) => void;
  readonly isFirst?: boolean;
}

/**
 * A field for a new password or code of digits, with a button that generates one. The digits are
 * visible, because the user has to write them down.
 */
export function NewDigits({ label, count, digits, onChange, isFirst }: DigitsFieldProps) {
  const id = useId();
  const generate = tr('generate_digits', { count });
  return (
    <div className={fields.field}>
      <label htmlFor={id}>{label}</label>
      <span className={styles.row}>
        <input
          autoComplete="off"
          // biome-ignore lint/a11y/noAutofocus: The dialog was opened to type here.
          autoFocus={isFirst}
          dir="ltr"
          id={id}
          inputMode="numeric"
          onChange={(event) => onChange(latinDigits(event.target.value).slice(0, count))}
          placeholder={'0'.repeat(count)}
          value={digits}
        />
        <IconButton
          icon={dice}
          label={generate}
          onClick={() => onChange(randomDigits(count))}
          title={generate}
        />
      </span>
    </div>
  );
}
