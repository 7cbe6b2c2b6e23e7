import dice from '@material-symbols/svg-400/rounded/casino.svg';
import { useId } from 'react';
import { tr } from '../i18n/translations';
import { digitsOnly, randomDigits } from '../text/digits';
import styles from './digits_field.module.css';
import { FieldBox } from './field_box';
import { IconButton } from './icon_button';

interface DigitsFieldProps {
  readonly label: string;
  readonly count: number;
  readonly digits: string;
  readonly onChange: (digits: string) => void;
  readonly hasInitialFocus?: boolean;
}

/**
 * A field for a new numeric password or code, with a button that generates one. The digits are
 * visible, because the user has to write them down.
 */
export function DigitsField({ label, count, digits, onChange, hasInitialFocus }: DigitsFieldProps) {
  const id = useId();
  const generate = tr('generate_digits', { count });
  return (
    <FieldBox
      id={id}
      label={label}
      trailing={
        <IconButton
          className={styles.generate}
          icon={dice}
          label={generate}
          onClick={() => onChange(randomDigits(count))}
          title={generate}
        />
      }
    >
      <input
        className={styles.digits}
        autoComplete="off"
        // biome-ignore lint/a11y/noAutofocus: The dialog was opened to type here.
        autoFocus={hasInitialFocus}
        dir="ltr"
        id={id}
        inputMode="numeric"
        onChange={(event) => onChange(digitsOnly(event.target.value).slice(0, count))}
        placeholder={'0'.repeat(count)}
        value={digits}
      />
    </FieldBox>
  );
}
