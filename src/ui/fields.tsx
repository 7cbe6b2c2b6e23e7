import { type ChangeEvent, type ReactNode, useId } from 'react';
import { direction } from '../i18n/direction';
import { latinDigits } from '../text/digits';
import styles from './fields.module.css';

interface TextFieldProps {
  readonly label: string;
  readonly text: string;
  readonly onChange: (text: string) => void;
  /** More than one for a longer text. */
  readonly lines?: number;
  /** The user sees how much of it is left. */
  readonly longest?: number;
  readonly hint?: string;
  readonly isSecret?: boolean;
  /** Phones then show their digits to type with, and nothing else comes through. */
  readonly isNumber?: boolean;
  /** What the phone may fill in by itself, such as "email". */
  readonly autoComplete?: string;
  /** The dialog was opened to write here. */
  readonly isFirst?: boolean;
}

export function TextField({ label, text, onChange, lines = 1, longest, ...rest }: TextFieldProps) {
  const id = useId();
  // Into any other password the phone would fill the user's own.
  const autoComplete = rest.autoComplete ?? (rest.isSecret ? 'new-password' : 'off');
  const email = rest.autoComplete === 'email' ? ('email' as const) : undefined;
  const field = {
    id,
    dir: direction.forField(text),
    autoFocus: rest.isFirst,
    value: text,
    inputMode: rest.isNumber ? ('numeric' as const) : email,
    maxLength: longest,
    placeholder: rest.hint,
    onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      onChange(rest.isNumber ? latinDigits(event.target.value) : event.target.value),
  };
  return (
    <div className={styles.field}>
      <label htmlFor={id}>{label}</label>
      {lines > 1 ? (
        <textarea {...field} rows={lines} />
      ) : (
        <input {...field} autoComplete={autoComplete} type={rest.isSecret ? 'password' : 'text'} />
      )}
      {longest && (
        <small className={styles.count}>
          {text.length}/{longest}
        </small>
      )}
    </div>
  );
}

interface SelectFieldProps<Value extends string | number> {
  readonly label: string;
  readonly value: Value;
  readonly onChange: (value: Value) => void;
  readonly choices: readonly { readonly value: Value; readonly label: string }[];
}

export function SelectField<Value extends string | number>(props: SelectFieldProps<Value>) {
  const { label, value, onChange, choices } = props;
  const chosen = choices.findIndex((choice) => choice.value === value);
  return (
    <label className={styles.field}>
      {label}
      <select
        onChange={(event) => onChange(choices[Number(event.target.value)]!.value)}
        value={chosen}
      >
        {/* Else the first one would seem to be chosen. */}
        {chosen < 0 && (
          <option disabled value={-1}>
            {value || '—'}
          </option>
        )}
        {choices.map((choice, index) => (
          <option key={choice.value} value={index}>
            {choice.label}
          </option>
        ))}
      </select>
    </label>
  );
}

/** Tiles under what they are about, side by side where there is room. */
export function Tiles({ label, children }: { label: string; children: ReactNode }) {
  return (
    <fieldset className={styles.tiles}>
      <legend>{label}</legend>
      {children}
    </fieldset>
  );
}

interface TileProps {
  readonly label: string;
  readonly hint?: string;
  /** null while nobody has said whether it is. */
  readonly isOn: boolean | null;
  /** Its group's name makes it one of several of which only one is on. */
  readonly group?: string;
  readonly isDisabled?: boolean;
  /** A picture of what it is about. */
  readonly mark?: ReactNode;
  readonly onChange: (isOn: boolean) => void;
}

/** Something to switch on by a tap anywhere on it. */
export function Tile({ label, hint, isOn, group, isDisabled, mark, onChange }: TileProps) {
  return (
    <label className={styles.tile}>
      <input
        checked={isOn ?? false}
        disabled={isDisabled}
        name={group}
        onChange={(event) => onChange(event.target.checked)}
        ref={(input) => {
          if (input) input.indeterminate = isOn === null;
        }}
        type={group ? 'radio' : 'checkbox'}
      />
      {mark}
      <span>
        {label}
        {hint && <small>{hint}</small>}
      </span>
    </label>
  );
}
