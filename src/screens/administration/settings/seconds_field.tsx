import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import { TextField } from '../../../ui/fields';
import { turnDurationText } from '../duration_text';
import styles from './seconds_field.module.css';

const MAX_SECONDS = 3600;

interface SecondsFieldProps {
  readonly label: string;
  /** Undefined if unknown. */
  readonly seconds: number | undefined;
  readonly onChange: (seconds: number) => void;
}

/**
 * An input for a duration of up to an hour, in seconds. Also shows the duration in minutes. While the input is
 * empty, the last value is kept.
 */
export function SecondsField({ label, seconds, onChange }: SecondsFieldProps) {
  const [isEmpty, setIsEmpty] = useState(false);
  return (
    <div className={styles.field}>
      <TextField
        hint={String(seconds ?? '')}
        isNumber
        label={`${label} (${tr('seconds_unit')})`}
        onChange={(digits) => {
          setIsEmpty(digits === '');
          if (digits) onChange(Math.min(Number(digits), MAX_SECONDS));
        }}
        text={isEmpty ? '' : String(seconds ?? '')}
      />
      {seconds !== undefined && <small>{turnDurationText(seconds)}</small>}
    </div>
  );
}
