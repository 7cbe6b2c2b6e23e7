import arrowDown from '@material-symbols/svg-400/rounded/keyboard_arrow_down.svg';
import { type ChangeEvent, type ReactNode, useId } from 'react';
import { direction } from '../i18n/direction';
import { digitsOnly } from '../text/digits';
import { FieldBox } from './field_box';
import styles from './fields.module.css';
import { Icon } from './icon';

interface TextFieldProps {
  readonly label: string;
  readonly text: string;
  readonly onChange: (text: string) => void;
  /** The number of visible lines. With more than one, the user can enter line breaks. */
  readonly rows?: number;
  /** The maximum length. If set, a character counter is displayed. */
  readonly maxLength?: number;
  readonly hint?: string;
  /** Shows the label to screen readers only, if it would repeat the title above the field. */
  readonly isLabelHidden?: boolean;
  readonly isSecret?: boolean;
  /** Opens the phone's numeric keypad, and removes everything but digits from the input. */
  readonly isNumber?: boolean;
  /** What browsers may fill in automatically, such as "email". */
  readonly autoComplete?: string;
  /** Focuses the field when its dialog opens. */
  readonly hasInitialFocus?: boolean;
}

export function TextField({ label, text, onChange, rows = 1, maxLength, ...rest }: TextFieldProps) {
  const id = useId();
  // Prevents browsers from filling in the user's own password.
  const autoComplete = rest.autoComplete ?? (rest.isSecret ? 'new-password' : 'off');
  const email = rest.autoComplete === 'email' ? ('email' as const) : undefined;
  const field = {
    id,
    dir: direction.forField(text),
    autoFocus: rest.hasInitialFocus,
    value: text,
    inputMode: rest.isNumber ? ('numeric' as const) : email,
    maxLength: maxLength,
    // FieldBox recognizes an empty field by its placeholder.
    placeholder: rest.hint || ' ',
    onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      onChange(rest.isNumber ? digitsOnly(event.target.value) : event.target.value),
  };
  const isOneLine = rows === 1;
  return (
    <div className={styles.field}>
      <FieldBox
        hasMovingLabel={isOneLine && !rest.hint}
        id={id}
        isLabelHidden={rest.isLabelHidden}
        label={label}
      >
        {isOneLine ? (
          <input
            {...field}
            autoComplete={autoComplete}
            type={rest.isSecret ? 'password' : 'text'}
          />
        ) : (
          <textarea {...field} rows={rows} />
        )}
      </FieldBox>
      {maxLength && (
        <small className={styles.count}>
          {text.length}/{maxLength}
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
  const id = useId();
  const chosen = choices.findIndex((choice) => choice.value === value);
  return (
    <FieldBox id={id} label={label}>
      <select
        id={id}
        onChange={(event) => onChange(choices[Number(event.target.value)]!.value)}
        value={chosen}
      >
        {/* Without this option, the browser would show the first one as selected. */}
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
      <span className={styles.chevron}>
        <Icon src={arrowDown} />
      </span>
    </FieldBox>
  );
}

interface TilesProps {
  readonly label: string;
  readonly children: ReactNode;
  /** Puts each tile on a line of its own, for long labels. */
  readonly isStacked?: boolean;
}

/** A labeled group of tiles. By default, they are side by side if there is enough space. */
export function ChoiceTiles({ label, children, isStacked }: TilesProps) {
  return (
    <fieldset className={styles.tiles} data-stacked={isStacked}>
      <legend>{label}</legend>
      {children}
    </fieldset>
  );
}

interface TileProps {
  readonly label: string;
  readonly hint?: string;
  /** null if the state is unknown. */
  readonly isOn: boolean | null;
  /** The name of a radio group, in which only one tile can be on. */
  readonly group?: string;
  readonly isDisabled?: boolean;
  /** An image next to the label. */
  readonly image?: ReactNode;
  readonly onChange: (isOn: boolean) => void;
}

/** A checkbox or radio button that can be tapped anywhere on its tile. */
export function ChoiceTile({ label, hint, isOn, group, isDisabled, image, onChange }: TileProps) {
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
      {image}
      <span>
        {label}
        {hint && <small>{hint}</small>}
      </span>
    </label>
  );
}
