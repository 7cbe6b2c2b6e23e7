import back from '@material-symbols/svg-400/rounded/chevron_left.svg';
import forward from '@material-symbols/svg-400/rounded/chevron_right.svg';
import { type ReactNode, useEffect, useState } from 'react';
import { tr, withColon } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { onBack } from '../back';
import { showDialog } from '../dialogs';
import { Icon } from '../icon';
import styles from './menu.module.css';
import type { MenuAnchor } from './menu_position';

interface EntryLook {
  readonly label: string;
  /** The outline of the icon, as in `Icon`. */
  readonly icon: string;
  readonly tone?: 'danger';
  readonly isDisabled?: boolean;
  /** A second line of smaller text. */
  readonly hint?: string;
  /** The label for screen readers, if the visible one names the result instead of the action. */
  readonly ariaLabel?: string;
}

/** A menu entry either runs an action after the menu has closed, or opens a submenu in place of the menu. */
export type MenuEntry = EntryLook &
  ({ readonly run: () => void } | { readonly more: readonly MenuEntry[] });

interface MenuOptions {
  /** The name of the menu for screen readers. */
  readonly label: string;
  /** Content above the entries, such as the name of the member they apply to. */
  readonly header?: ReactNode;
  readonly entries: readonly MenuEntry[];
  /** Entries that users must find quickly. They are displayed as a row of buttons above the other entries. */
  readonly quickActions?: readonly MenuEntry[];
  /**
   * The button that opens the menu or, if the user tapped a chat line or list row,
   * `tapPosition(event)`. If omitted, the menu is displayed as a sheet.
   */
  readonly anchor?: MenuAnchor;
}

/** Shows a menu. The chosen action runs after the menu has closed. */
export async function showMenu({ label, anchor, ...content }: MenuOptions): Promise<void> {
  const run = await showDialog<() => void>({
    label,
    kind: 'menu',
    anchor,
    content: (close) => <Menu {...content} onChoose={close} />,
  });
  // The closing menu restores the focus first, so that the chosen action can then move it elsewhere.
  await Promise.resolve();
  run?.();
}

interface MenuProps extends Omit<MenuOptions, 'label' | 'anchor'> {
  readonly onChoose: (run: () => void) => void;
}

function Menu({ header, entries, quickActions = [], onChoose }: MenuProps) {
  const [page, setPage] = useState<MenuEntry | null>(null);
  const shown = page && 'more' in page ? page.more : entries;
  useEffect(() => (page ? onBack(() => setPage(null)) : undefined), [page]);
  const choose = (entry: MenuEntry) => {
    platform.phone.selectionClick();
    if ('more' in entry) setPage(entry);
    else onChoose(entry.run);
  };
  return (
    <div className={styles.menu}>
      {header && <div className={styles.header}>{header}</div>}
      {page && (
        <button
          aria-label={`${withColon(tr('menu_back'))} ${page.label}`}
          // biome-ignore lint/a11y/noAutofocus: The focused entry has been removed.
          autoFocus
          className={styles.back}
          onClick={() => setPage(null)}
          type="button"
        >
          <span className={styles.chevron}>
            <Icon size={22} src={back} />
          </span>
          {page.label}
        </button>
      )}
      {!page && quickActions.length > 0 && (
        <div className={styles.quickActions}>
          {quickActions.map((entry) => (
            <Entry entry={entry} key={entry.label} onChoose={() => choose(entry)} />
          ))}
        </div>
      )}
      <ul className={styles.entries} key={page?.label}>
        {shown.map((entry) => (
          <li key={entry.label}>
            <Entry entry={entry} onChoose={() => choose(entry)} />
          </li>
        ))}
      </ul>
    </div>
  );
}

interface EntryProps {
  readonly entry: MenuEntry;
  readonly onChoose: () => void;
}

function Entry({ entry, onChoose }: EntryProps) {
  const { label, icon, tone, isDisabled, hint, ariaLabel } = entry;
  return (
    <button
      aria-label={ariaLabel}
      className={styles.entry}
      data-tone={tone}
      disabled={isDisabled}
      onClick={(event) => {
        // Ignores the second tap of a double tap, which was meant for what was there before the menu.
        if (event.detail <= 1) onChoose();
      }}
      type="button"
    >
      <span className={styles.icon}>
        <Icon size={22} src={icon} />
      </span>
      <span className={styles.text}>
        <span>{label}</span>
        {hint && <small>{hint}</small>}
      </span>
      {'more' in entry && (
        <span className={styles.chevron}>
          <Icon size={20} src={forward} />
        </span>
      )}
    </button>
  );
}
