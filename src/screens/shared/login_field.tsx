import visible from '@material-symbols/svg-400/rounded/visibility.svg';
import invisible from '@material-symbols/svg-400/rounded/visibility_off.svg';
import { type ReactNode, type Ref, useId, useState } from 'react';
import { direction } from '../../i18n/direction';
import { tr } from '../../i18n/translations';
import { FieldBox } from '../../ui/field_box';
import { IconButton } from '../../ui/icon_button';
import styles from './login_field.module.css';

interface LoginFieldProps {
  readonly label: string;
  readonly value: string;
  readonly onChange: (value: string) => void;
  /** The error text below the field; null for none. */
  readonly error: string | null;
  /** Whether to hide the text until the user taps the button that reveals it. */
  readonly isPassword?: boolean;
  /** What the browser may fill in; 'email' also selects the keyboard for email addresses. */
  readonly autoComplete?: 'email' | 'current-password';
  /** Called when the user presses Enter, to move to the next field. Without it, Enter submits the form. */
  readonly onNext?: (() => void) | undefined;
  readonly autoFocus?: boolean;
  readonly leading?: ReactNode;
  readonly trailing?: ReactNode;
  readonly ref?: Ref<HTMLInputElement>;
}

/** A text field for a nickname, an email address or a password. */
export function LoginField(props: LoginFieldProps) {
  const { label, value, onChange, error, isPassword = false, onNext, autoFocus, ref } = props;
  const [isShown, setIsShown] = useState(!isPassword);
  const id = useId();
  const errorId = `${id}-error`;
  return (
    <div className={styles.field}>
      <FieldBox
        hasMovingLabel
        id={id}
        isWrong={error !== null}
        label={label}
        leading={props.leading}
        trailing={
          <>
            {isPassword && (
              <IconButton
                icon={isShown ? visible : invisible}
                label={tr('show_password')}
                size={22}
                aria-pressed={isShown}
                onClick={() => setIsShown(!isShown)}
              />
            )}
            {props.trailing}
          </>
        }
      >
        <input
          aria-describedby={error === null ? undefined : errorId}
          aria-invalid={error !== null}
          autoCapitalize="off"
          autoComplete={props.autoComplete ?? 'off'}
          // biome-ignore lint/a11y/noAutofocus: the user opened the dialog to type here.
          autoFocus={autoFocus}
          dir={direction.forField(value)}
          enterKeyHint={onNext ? 'next' : 'go'}
          id={id}
          inputMode={props.autoComplete === 'email' ? 'email' : undefined}
          onChange={(event) => onChange(event.target.value)}
          onKeyDown={(event) => {
            // Some keyboards use Enter to finish composing a word.
            if (event.key !== 'Enter' || event.nativeEvent.isComposing || !onNext) return;
            event.preventDefault();
            onNext();
          }}
          placeholder=" "
          ref={ref}
          spellCheck={false}
          type={isShown ? 'text' : 'password'}
          value={value}
        />
      </FieldBox>
      {error !== null && (
        <p className={styles.error} id={errorId} role="alert">
          {error}
        </p>
      )}
    </div>
  );
}
