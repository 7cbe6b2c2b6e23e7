import { tr } from '../i18n/translations';
import { platform } from '../platform/platform';
import { showDialog } from './dialogs';
import { NoticeCard } from './notice_card';

let open: Promise<unknown> | null = null;

/** Says that something is missing which only a new start of the app brings. Ends when the user declines. */
export async function offerNewStart(
  title = tr('update_available_title'),
  text = tr('part_gone'),
): Promise<void> {
  open ??= showDialog({
    label: title,
    isUnasked: true,
    content: (close) => (
      <NoticeCard
        actions={[
          { label: tr('close'), run: () => close() },
          { label: tr('retry_now'), run: () => platform.phone.restartApp() },
        ]}
        title={title}
      >
        <p>{text}</p>
      </NoticeCard>
    ),
  });
  await open;
  open = null;
}
