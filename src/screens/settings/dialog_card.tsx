/*
 * Draws a question as a form, so that the confirm button and the Enter key in a field both take
 * the same path to onConfirm.
 */
import type { ReactNode } from 'react';
import { tr } from '../../i18n/translations';
import { roomAccent } from '../../ui/room_accent';
import styles from './dialog_card.module.css';

interface DialogCardProps {
  title: string;
  children: ReactNode;
  confirmLabel: string;
  /** Whether there is something to confirm yet. */
  confirmable?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** A question with its two answers. */
export function DialogCard(props: DialogCardProps) {
  // Confirmable by default, for questions that need no input first.
  const { title, children, confirmLabel, confirmable = true, onConfirm, onCancel } = props;
  return (
    <form
      className={styles.card}
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and load a page.
        event.preventDefault();
        // The button is disabled in the same case; this check also covers a submission that
        // doesn't come from the button.
        if (confirmable) onConfirm();
      }}
      style={roomAccent()}
    >
      <h2 className={styles.title}>{title}</h2>
      {children}
      <div className={styles.buttons}>
        <button className={styles.cancel} onClick={onCancel} type="button">
          {tr('cancel')}
        </button>
        <button className={styles.confirm} disabled={!confirmable} type="submit">
          {confirmLabel}
        </button>
      </div>
    </form>
  );
}
