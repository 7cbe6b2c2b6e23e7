/*
 * Renders a controlled search input: the parent owns the text, and each edit goes out through
 * `onChange` and comes back as `text`. Enter gives up the focus, while Escape and the clear button
 * both report an empty string. The clear button exists only while there is text.
 */
import close from '@material-symbols/svg-400/rounded/close.svg';
import search from '@material-symbols/svg-400/rounded/search.svg';
import { useRef } from 'react';
import { direction } from '../i18n/direction';
import { tr } from '../i18n/translations';
import { Icon } from './icon';
import { IconButton } from './icon_button';
import styles from './search_field.module.css';

interface SearchFieldProps {
  readonly label: string;
  readonly text: string;
  readonly onChange: (text: string) => void;
}

/** A search field whose results update with each letter. The keyboard's search key only closes the keyboard. */
export function SearchField({ label, text, onChange }: SearchFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  return (
    <search className={styles.field}>
      <Icon size={21} src={search} />
      <input
        aria-label={label}
        autoComplete="off"
        dir={direction.forField(text)}
        enterKeyHint="search"
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={({ key, nativeEvent }) => {
          // Results already follow each letter, so there is nothing left to submit.
          if (key === 'Enter') field.current?.blur();
          // Firefox, unlike other browsers, doesn't do this itself.
          if (key === 'Escape' && !nativeEvent.isComposing) onChange('');
        }}
        placeholder={label}
        ref={field}
        type="search"
        value={text}
      />
      {text && (
        <IconButton
          icon={close}
          label={tr('clear')}
          size={20}
          onClick={() => {
            onChange('');
            // Once the parent stores the empty text, the clear button is no longer rendered and
            // would take the focus with it. Moving the focus to the input lets the user type on.
            field.current?.focus();
          }}
        />
      )}
    </search>
  );
}
