import { Dialog } from '@base-ui/react/dialog';
import type { ReactNode } from 'react';
import { Icon } from './icon';
import styles from './notice_card.module.css';
import { roomAccent } from './room_accent';

interface Action {
  readonly label: string;
  /** Without it, the button submits the surrounding form. */
  readonly run?: () => void;
  readonly disabled?: boolean;
  /** The action is in progress. */
  readonly isWaiting?: boolean;
}

interface NoticeCardProps {
  readonly title: string;
  readonly icon?: string;
  readonly children: ReactNode;
  /** The last one is the primary action. */
  readonly actions: readonly Action[];
  /**
   * Prevents screen readers from reading the content automatically: others could hear it, even over
   * an open microphone.
   */
  readonly isSecret?: boolean;
}

/** The content of a dialog that informs the user or asks a question. */
export function NoticeCard({ title, icon, children, actions, isSecret }: NoticeCardProps) {
  const isForm = actions.some(({ run }) => !run);
  return (
    <div className={styles.card} style={roomAccent()}>
      <h2 className={styles.title}>
        {icon && <Icon src={icon} />}
        <span>{title}</span>
      </h2>
      {isForm || isSecret ? children : <Description>{children}</Description>}
      {actions.length > 0 && (
        <div className={styles.actions}>
          {actions.map(({ label, run, disabled, isWaiting }) => (
            <button
              aria-busy={isWaiting}
              className={label === actions.at(-1)?.label ? styles.main : undefined}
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
