import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { dirAndLang } from '../../../i18n/direction';
import { bidiIsolate } from '../../../text/bidi';
import type { HexColor } from '../../../ui/colors';
import { pendingTasks } from '../../../ui/pending_tasks';
import styles from './entry_card.module.css';

const NO_BREAK_HYPHEN = '\u2011';

interface EntryCardProps {
  /** Identifies the entry in `pendingTasks`: the card is disabled while a request about it is pending. */
  readonly task: string;
  /** The icon or picture at the start of the card. */
  readonly leading: ReactNode;
  readonly title: string;
  readonly titleColor?: HexColor;
  /** The entry's kind or state. */
  readonly badge?: string;
  readonly tone?: 'good' | 'bad' | 'plain';
  /** Further details, in short; "" is left out. */
  readonly facts: readonly string[];
  readonly children?: ReactNode;
  /** Shows all details and the possible actions. */
  readonly onOpen: () => void;
}

/** One entry in a list of the administration screens. */
export const EntryCard = observer(({ task, tone = 'plain', ...card }: EntryCardProps) => {
  const isWaiting = pendingTasks.has(task);
  return (
    <button
      aria-busy={isWaiting}
      // With `disabled`, the card would lose the focus.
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

/** Joins the texts, each in its own direction, and prevents line breaks within dates. */
export function joinTexts(parts: readonly string[]): string {
  const text = parts.filter(Boolean).map(bidiIsolate).join(' • ');
  return text.replace(/(?<=\d)-(?=\d)/g, NO_BREAK_HYPHEN);
}
