import { tr } from '../i18n/translations';
import { showDialog } from './dialogs';
import { NoticeCard } from './notice_card';

interface ConfirmOptions {
  readonly title: string;
  readonly text: string;
  readonly action: string;
  /** For actions that ban or remove a person, or delete something. */
  readonly tone?: 'danger' | undefined;
  /** Aborting the signal closes the dialog; the result is then false. */
  readonly signal?: AbortSignal;
}

/** Asks for confirmation before an action that can't be undone. */
export async function confirm({
  title,
  text,
  action,
  tone,
  signal,
}: ConfirmOptions): Promise<boolean> {
  const answer = await showDialog<boolean>({
    label: title,
    ...(signal && { signal }),
    content: (close) => (
      <NoticeCard
        actions={[
          { label: tr('cancel'), run: () => close(false) },
          { label: action, tone, run: () => close(true) },
        ]}
        title={title}
      >
        <p>{text}</p>
      </NoticeCard>
    ),
  });
  return answer ?? false;
}
