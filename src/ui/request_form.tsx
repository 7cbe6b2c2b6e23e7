import { observer } from 'mobx-react-lite';
import { type ReactNode, useRef, useState } from 'react';
import { tr } from '../i18n/translations';
import { NoticeCard } from './notice_card';
import { pendingTasks } from './pending_tasks';
import styles from './request_form.module.css';
import { showFailure } from './snack_bars';
import { WrittenText } from './written_text';

/** What went wrong, in words for the user; as a function where they change while the form is open, "" once it is over. */
export type Trouble = string | (() => string);

const messageOf = (error: Trouble) => (typeof error === 'string' ? error : error());

interface RequestAction {
  readonly label: string;
  /** Resolves with nothing when it is done. */
  readonly send: () => Promise<Trouble | undefined>;
  readonly disabled?: boolean;
}

interface RequestFormProps {
  readonly title: string;
  readonly icon: string;
  /** Labels with their fields, usually. */
  readonly children: ReactNode;
  /** The last one is the main one, which the keyboard's enter key sends too. */
  readonly actions: readonly RequestAction[];
  /** Closes the dialog around the form. */
  readonly onClose: () => void;
}

/**
 * What a dialog shows that asks the server for something: one request at a time, and a refusal
 * leaves everything as it was typed. Once it is done, the dialog closes.
 */
export const RequestForm = observer((props: RequestFormProps) => {
  const { title, icon, children, actions, onClose } = props;
  const [formError, setFormError] = useState<Trouble>('');
  const [pressedLabel, setPressedLabel] = useState('');
  const form = useRef<HTMLFormElement>(null);
  const isSending = pendingTasks.has(form);
  const send = async (action: RequestAction) => {
    setFormError('');
    setPressedLabel(action.label);
    const failure = await action.send().catch((error: unknown) => {
      console.error('[Form]', error);
      return tr('action_failed');
    });
    // Null once the dialog has been closed.
    const isOpen = form.current !== null;
    if (isOpen && failure) setFormError(() => failure);
    else if (isOpen) onClose();
    else if (failure) showFailure(title, messageOf(failure));
  };

  const errorMessage = messageOf(formError);
  const main = actions.at(-1)!;
  const buttons = actions.map((action) => ({
    label: action.label,
    disabled: isSending || action.disabled,
    isWaiting: isSending && action.label === pressedLabel,
    // The main one sends the form.
    ...(action !== main && { run: () => void pendingTasks.run(form, () => send(action)) }),
  }));
  return (
    <form
      aria-busy={isSending}
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        void pendingTasks.run(form, () => send(main));
      }}
      ref={form}
    >
      <NoticeCard
        // What has been sent can't be cancelled here any more.
        actions={[{ label: tr(isSending ? 'close' : 'cancel'), run: onClose }, ...buttons]}
        icon={icon}
        title={title}
      >
        {children}
        {errorMessage && (
          <p
            className={styles.error}
            ref={(element) => element?.scrollIntoView({ block: 'nearest' })}
            role="alert"
          >
            <WrittenText text={errorMessage} />
          </p>
        )}
      </NoticeCard>
    </form>
  );
});
