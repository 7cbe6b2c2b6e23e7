import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { dirAndLang } from '../../../i18n/direction';
import { bidiIsolate } from '../../../text/bidi';
import type { HexColor } from '../../../ui/colors';
import { pendingTasks } from '../../../ui/pending_tasks';
import styles from './entry_card.module.css';

const NO_BREAK_HYPHEN = '\u2011';

interface EntryCardProps {
  /** What tells the entry from all others. */
  readonly about: string;
  /** A picture at its beginning. */
  readonly mark: ReactNode;
  readonly title: string;
  readonly titleColor?: HexColor;
  /** What kind of entry it is, or how it stands. */
  readonly badge?: string;
  readonly tone?: 'good' | 'bad' | 'plain';
  /** What else is known, in short; "" is left out. */
  readonly facts: readonly string[];
  readonly children?: ReactNode;
  /** Shows all of it, and what can be done. */
  readonly onOpen: () => void;
}

/** One entry of a list in the room's panel. */
export const EntryCard = observer(({ about, tone = 'plain', ...card }: EntryCardProps) => {
  const isWaiting = pendingTasks.has(about);
  return (
    <button
      aria-busy={isWaiting}
      // Really disabled, it would lose the focus.
      aria-disabled={isWaiting}
      className={styles.card}
      onClick={() => isWaiting || card.onOpen()}
      type="button"
    >
      <span className={styles.mark} data-tone={tone}>
        {card.mark}
      </span>
      <span className={styles.content}>
        <span className={styles.head}>
          <strong {...dirAndLang(card.title)} style={{ color: card.titleColor }}>
            {card.title}
          </strong>
          {card.badge && (
            <span className={styles.badge} data-tone={tone}>
              {card.badge}
            </span>
          )}
        </span>
        <span className={styles.facts}>{oneText(card.facts)}</span>
        {card.children}
      </span>
    </button>
  );
});

/** Each part runs in the direction of its own words, and no line ends within a date. */
export function oneText(parts: readonly string[]): string {
  const text = parts.filter(Boolean).map(bidiIsolate).join(' • ');
  return text.replace(/(?<=\d)-(?=\d)/g, NO_BREAK_HYPHEN);
}
