import { observer } from 'mobx-react-lite';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { tr } from '../i18n/translations';
import { nextControl } from './next_control';
import { NoticeCard } from './notice_card';
import { pendingTasks } from './pending_tasks';
import styles from './request_form.module.css';
import { showFailure } from './snack_bars';
import { isTextField } from './soft_keyboard';
import { WrittenText } from './written_text';

/**
 * The error message for the user. Pass a function if the message can change while the form is open;
 * it returns "" once the problem is solved.
 */
export type FormError = string | (() => string);

/** Not defined in the component: React calls a new ref function on every render, so typing would scroll, too. */
const scrollIntoView = (element: Element | null) => element?.scrollIntoView({ block: 'nearest' });

const messageOf = (error: FormError) => (typeof error === 'string' ? error : error());

const isOneLineField = (element: Element): element is HTMLInputElement =>
  isTextField(element) && element.localName === 'input';

/**
 * In one-line text fields, Enter leads to the next field or choice, so that users see all of them
 * before they submit.
 */
function handleEnter(event: KeyboardEvent): void {
  const control = event.target as Element;
  // 229 means that an input method handles the key itself, for example to finish composing a word.
  if (event.key !== 'Enter' || event.keyCode === 229) return;
  const next = !event.repeat && isOneLineField(control) ? nextControl(control) : undefined;
  next?.focus();
  // If the key is held down, it must not submit from the control that it has led to.
  if (next || (event.repeat && control.localName !== 'textarea')) event.preventDefault();
}

interface RequestAction {
  readonly label: string;
  /** Resolves with an error message, or undefined on success. */
  readonly send: () => Promise<FormError | undefined>;
  readonly disabled?: boolean;
  readonly tone?: 'danger';
}

interface RequestFormProps {
  readonly title: string;
  readonly icon: string;
  /** Usually labeled fields. */
  readonly children: ReactNode;
  /** The buttons. The last one is the primary action, which Enter in the last text field also triggers. */
  readonly actions: readonly RequestAction[];
  /** Closes the surrounding dialog. */
  readonly onClose: () => void;
}

/**
 * The content of a dialog that sends a request. Only one request runs at a time. The dialog closes
 * on success; after an error, it stays open and keeps the input.
 */
export const RequestForm = observer((props: RequestFormProps) => {
  const { title, icon, children, actions, onClose } = props;
  const [formError, setFormError] = useState<FormError>('');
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
    // Null if the dialog has been closed.
    const isOpen = form.current !== null;
    if (isOpen && failure) setFormError(() => failure);
    else if (isOpen) onClose();
    else if (failure) showFailure(title, messageOf(failure));
  };

  // After every render, since fields may have appeared or disappeared.
  useLayoutEffect(() => {
    for (const field of [...form.current!.elements].filter(isOneLineField)) {
      field.enterKeyHint = nextControl(field) ? 'next' : 'go';
    }
  });

  const errorMessage = messageOf(formError);
  const main = actions.at(-1)!;
  const buttons = actions.map((action) => ({
    label: action.label,
    tone: action.tone,
    disabled: isSending || action.disabled,
    isWaiting: isSending && action.label === pressedLabel,
    // The primary action has no `run`, because its button submits the form.
    ...(action !== main && { run: () => void pendingTasks.run(form, () => send(action)) }),
  }));
  return (
    <form
      aria-busy={isSending}
      className={styles.form}
      onKeyDown={handleEnter}
      onSubmit={(event) => {
        event.preventDefault();
        void pendingTasks.run(form, () => send(main));
      }}
      ref={form}
    >
      <NoticeCard
        // A request can't be canceled once it has been sent, so the button then says "Close".
        actions={[{ label: tr(isSending ? 'close' : 'cancel'), run: onClose }, ...buttons]}
        icon={icon}
        title={title}
      >
        {children}
        {errorMessage && (
          <p className={styles.error} ref={scrollIntoView} role="alert">
            <WrittenText text={errorMessage} />
          </p>
        )}
      </NoticeCard>
    </form>
  );
});
