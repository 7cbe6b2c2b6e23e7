import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { showDialog } from '../../ui/dialogs';
import { NoticeCard } from '../../ui/notice_card';
import { showSnackBar } from '../../ui/snack_bars';

/** Puts the defaults back if the user means it. Only Save keeps them. */
export async function askToReset(): Promise<void> {
  platform.phone.selectionClick();
  const confirmed = await showDialog<boolean>({
    label: tr('reset'),
    content: (close) => (
      <NoticeCard
        actions={[
          { label: tr('cancel'), run: () => close(false) },
          { label: tr('reset'), run: () => close(true) },
        ]}
        title={tr('reset')}
      >
        <p>{tr('settings_reset_confirm')}</p>
      </NoticeCard>
    ),
  });
  if (!confirmed) return;
  personalSettings.reset();
  showSnackBar({
    title: tr('settings_reset_done_title'),
    message: tr('settings_reset_done_message'),
    position: 'bottom',
    durationMs: 950,
  });
}
