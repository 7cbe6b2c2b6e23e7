import { Dialog } from '@base-ui/react/dialog';
import type { ReactNode } from 'react';
import { Icon } from './icon';
import styles from './notice_card.module.css';
import { roomAccent } from './room_accent';

interface Action {
  readonly label: string;
  /** Without it the button sends the form around the card. */
  readonly run?: () => void;
  readonly disabled?: boolean;
  /** What it has asked for is on its way. */
  readonly isWaiting?: boolean;
}

interface NoticeCardProps {
  readonly title: string;
  readonly icon?: string;
  readonly children: ReactNode;
  /** The last one is the main one. */
  readonly actions: readonly Action[];
  /** Said unasked, it could be heard by others, also over an open microphone. */
  readonly isSecret?: boolean;
}

/** What a dialog shows that tells or asks the user something. */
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

/** Who can't see the dialog is told this with its name. */
const Description = ({ children }: { readonly children: ReactNode }) => (
  <Dialog.Description className={styles.description} render={<div />}>
    {children}
  </Dialog.Description>
);
