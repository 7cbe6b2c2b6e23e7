import { useState } from 'react';
import { TextField } from '../../../ui/fields';

const MOST_SECONDS = 3600;

interface SecondsFieldProps {
  readonly label: string;
  readonly seconds: number;
  readonly onChange: (seconds: number) => void;
}

/** A time up to an hour. While the field is empty, the time stays as it was. */
export function SecondsField({ label, seconds, onChange }: SecondsFieldProps) {
  const [isEmpty, setIsEmpty] = useState(false);
  return (
    <TextField
      hint={String(seconds)}
      isNumber
      label={label}
      onChange={(text) => {
        const digits = text.replace(/\D/g, '');
        setIsEmpty(digits === '');
        if (digits) onChange(Math.min(Number(digits), MOST_SECONDS));
      }}
      text={isEmpty ? '' : String(seconds)}
    />
  );
}
