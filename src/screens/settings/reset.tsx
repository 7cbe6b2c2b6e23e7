import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { GeneralSetCtrl } from '../../settings/general_set_ctrl';
import { showDialog } from '../../ui/dialogs';
import { showSnackBar } from '../../ui/snack_bars';
import { DialogCard } from './dialog_card';

/** Puts the defaults back if the user means it. Only Save keeps them. */
export async function askToReset(): Promise<void> {
  platform.phone.selectionClick();
  const confirmed = await showDialog<boolean>({
    label: tr('reset'),
    content: (close) => (
      <DialogCard
        confirmLabel={tr('reset')}
        onCancel={() => close(false)}
        onConfirm={() => close(true)}
        title={tr('reset')}
      >
        <p>{tr('settings_reset_confirm')}</p>
      </DialogCard>
    ),
  });
  if (!confirmed) return;
  GeneralSetCtrl.current.reset();
  showSnackBar({
    title: tr('settings_reset_done_title'),
    message: tr('settings_reset_done_message'),
    position: 'bottom',
    durationMs: 950,
  });
}
