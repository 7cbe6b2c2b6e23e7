import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { dirAndLang } from '../../../i18n/direction';
import { bidiIsolate } from '../../../text/bidi';
import type { HexColor } from '../../../ui/colors';
import { pendingTasks } from '../../../ui/pending_tasks';
import styles from './entry_card.module.css';

const NO_BREAK_HYPHEN = '\u2011';

interface EntryCardProps {
  /** The entry's key in `pendingTasks`. The card is disabled while a request about the entry is pending. */
  readonly task: string;
  /** The icon or picture at the start of the card. */
  readonly leading: ReactNode;
  readonly title: string;
  readonly titleColor?: HexColor;
  /** The entry's kind or state. */
  readonly badge?: string;
  readonly tone?: 'good' | 'bad' | 'plain';
  /** More details in a few words. Empty strings are left out. */
  readonly facts: readonly string[];
  readonly children?: ReactNode;
  /** Called to show all details and the possible actions. */
  readonly onOpen: () => void;
}

/** An entry in one of the lists on the administration screens. */
export const EntryCard = observer(({ task, tone = 'plain', ...card }: EntryCardProps) => {
  const isWaiting = pendingTasks.has(task);
  return (
    <button
      aria-busy={isWaiting}
      // With `disabled` instead of `aria-disabled`, the card would lose the focus.
      aria-disabled={isWaiting}
      className={styles.card}
      onClick={() => isWaiting || card.onOpen()}
      type="button"
    >
      <span className={styles.mark} data-tone={tone}>
        {card.leading}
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
        <span className={styles.facts}>{joinTexts(card.facts)}</span>
        {card.children}
      </span>
    </button>
  );
});

/**
 * Joins several strings into one line. Each string keeps its own text direction, and dates aren't broken across
 * lines.
 */
export function joinTexts(parts: readonly string[]): string {
  const text = parts.filter(Boolean).map(bidiIsolate).join(' • ');
  return text.replace(/(?<=\d)-(?=\d)/g, NO_BREAK_HYPHEN);
}
