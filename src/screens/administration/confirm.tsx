/*
 * Shows a question with a cancel and an action button, and turns the answer into a plain boolean.
 */
import { tr } from '../../i18n/translations';
import { showDialog } from '../../ui/dialogs';
import { NoticeCard } from '../../ui/notice_card';

/** Asks before something that cannot be taken back. */
export async function isConfirmed(
  title: string,
  question: string,
  action: string,
): Promise<boolean> {
  const answer = await showDialog<boolean>({
    label: title,
    content: (close) => (
      <NoticeCard
        actions={[
          { label: tr('cancel'), run: () => close(false) },
          { label: action, run: () => close(true) },
        ]}
        title={title}
      >
        <p>{question}</p>
      </NoticeCard>
    ),
  });
  // Anything but an explicit true, including no answer at all, counts as a refusal.
  return answer === true;
}
