import { Dialog } from '@base-ui/react/dialog';
import type { ReactNode } from 'react';
import { wasInside } from '../model/join_state';
import { model } from '../model/model';
import band from './header_band.module.css';
import { Icon } from './icon';
import styles from './notice_card.module.css';
import { roomAccent } from './room_accent';

interface Action {
  readonly label: string;
  /** If omitted, the button submits the surrounding form. */
  readonly run?: () => void;
  readonly disabled?: boolean;
  /** Whether the action is in progress. */
  readonly isWaiting?: boolean;
  /** For a primary action that bans or removes somebody, or deletes something. */
  readonly tone?: 'danger' | undefined;
}

interface NoticeCardProps {
  readonly title: string;
  /** In a room, dialogs with an icon have a header in the room's colors. */
  readonly icon?: string;
  readonly children: ReactNode;
  /** The buttons; the last one is the primary action. */
  readonly actions: readonly Action[];
  /**
   * Prevents screen readers from reading the content aloud automatically. People nearby could hear
   * it, and even the whole room if the microphone is on.
   */
  readonly isSecret?: boolean;
}

/** The content of a dialog that informs the user or asks a question. */
export function NoticeCard({ title, icon, children, actions, isSecret }: NoticeCardProps) {
  const hasBand = icon && wasInside(model.room.joinState);
  const isForm = actions.some(({ run }) => !run);
  return (
    <div style={roomAccent()}>
      <h2 className={hasBand ? `${band.band} ${styles.band}` : styles.title}>
        {icon && <Icon src={icon} />}
        <span>{title}</span>
      </h2>
      <div className={styles.content}>
        {isForm || isSecret ? children : <Description>{children}</Description>}
      </div>
      {actions.length > 0 && (
        <div className={styles.actions}>
          {actions.map(({ label, run, disabled, isWaiting, tone }) => (
            <button
              aria-busy={isWaiting}
              className={label === actions.at(-1)?.label ? styles.main : undefined}
              data-tone={tone}
              disabled={disabled}
              key={label}
              onClick={run}
              type={run ? 'button' : 'submit'}
            >
              {label}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}

/** Screen readers read the description together with the title of the dialog. */
const Description = ({ children }: { readonly children: ReactNode }) => (
  <Dialog.Description className={styles.description} render={<div />}>
    {children}
  </Dialog.Description>
);
