/*
 * Draws one owned item as a tile with two separate buttons: a large one for tapping or long
 * pressing, and a small one for the menu. What they do is passed in by the screen, as are the
 * badge and the details, so the tile knows nothing about rooms or roots. The tile keeps no data of
 * its own about the item. `TileDetail` is the usual child, a small icon with a text.
 */
import selected from '@material-symbols/svg-400/rounded/check_circle-fill.svg';
import pin from '@material-symbols/svg-400/rounded/keep-fill.svg';
import more from '@material-symbols/svg-400/rounded/more_vert.svg';
import type { ReactNode } from 'react';
import { dirAndLang } from '../../i18n/direction';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { type MenuAnchor, tapPosition } from '../../ui/menu/menu_position';
import { useLongPress } from '../../ui/use_long_press';
import styles from './tile.module.css';

/**
 * The optional flags default to false and the labels to none, so a screen without selection or a
 * grid can leave them out.
 */
interface TileProps {
  readonly badge: ReactNode;
  readonly title: string;
  readonly isPinned: boolean;
  readonly isSelected?: boolean;
  /** Whether a request about the item is pending. */
  readonly isWaiting?: boolean;
  /** Whether the text uses the full width, for the layout with two columns. */
  readonly isNarrow?: boolean;
  /**
   * Each label is also its React key, so the labels of one tile must differ from each other.
   */
  readonly labels?: readonly string[];
  /** Details shown in small text below the title. */
  readonly children: ReactNode;
  /**
   * Gets the position of the tap, whereas `onMore` gets the button's element. Both are anchors for
   * a menu, so a screen can pass the same function for the two.
   */
  readonly onTap: (at: MenuAnchor) => void;
  /**
   * May be left out by screens that have no action for a long press.
   */
  readonly onLongPress?: () => void;
  readonly onMore: (at: MenuAnchor) => void;
}

/** An item that the user owns. Tapping it runs its main action; tapping the three dots opens a menu. */
export function Tile(props: TileProps) {
  const {
    badge,
    title,
    isPinned,
    isSelected = false,
    isNarrow = false,
    isWaiting = false,
    labels = [],
    children,
  } = props;
  const { onTap, onLongPress, onMore } = props;
  // One hook supplies the handlers for both gestures, which are spread onto the main button in
  // place of an `onClick`.
  const pressHandlers = useLongPress((event) => onTap(tapPosition(event)), onLongPress);
  // While a request is pending, both buttons are disabled, so no second action can start from this
  // tile. `aria-pressed` is left off entirely when the item isn't selected, so that an ordinary
  // tile isn't announced as a toggle button.
  return (
    <article
      aria-busy={isWaiting}
      className={styles.tile}
      data-narrow={isNarrow}
      data-selected={isSelected}
    >
      <button
        aria-pressed={isSelected || undefined}
        className={styles.main}
        disabled={isWaiting}
        type="button"
        {...pressHandlers}
      >
        <span className={styles.badge}>{badge}</span>
        <span className={styles.text}>
          <span className={styles.title}>
            <strong {...dirAndLang(title)}>{title}</strong>
            {labels.map((label) => (
              <small key={label}>{label}</small>
            ))}
            {isPinned && (
              <span aria-label={tr('owned_pinned')} role="img">
                <Icon size={16} src={pin} />
              </span>
            )}
          </span>
          {children}
        </span>
        {isSelected && (
          <span className={styles.check}>
            <Icon src={selected} />
          </span>
        )}
      </button>
      <IconButton
        className={styles.more}
        disabled={isWaiting}
        icon={more}
        label={tr('owned_more', { name: title })}
        onClick={(event) => onMore(event.currentTarget)}
      />
    </article>
  );
}

interface TileDetailProps {
  readonly icon: string;
  readonly text: string;
  /**
   * Picks the style through `data-tone`. Without a tone the attribute is absent and the detail
   * keeps its plain look.
   */
  readonly tone?: 'good' | 'soon' | 'bad';
}

/**
 * The text must already be translated and formatted; numbers are turned into text by the caller.
 */
export function TileDetail({ icon, text, tone }: TileDetailProps) {
  return (
    <small className={styles.fact} data-tone={tone}>
      <Icon size={15} src={icon} />
      {text}
    </small>
  );
}
