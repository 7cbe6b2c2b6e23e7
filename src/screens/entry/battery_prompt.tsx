import batteryAlert from '@material-symbols/svg-400/rounded/battery_alert.svg';
import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { keepAlive } from '../../session/keep_alive';
import { showDialog } from '../../ui/dialogs';
import { NoticeCard } from '../../ui/notice_card';

/**
 * Warns who is about to enter a room that the phone may cut it off in the background, and offers to
 * change that. Whatever the answer, the entry goes on.
 */
export async function checkBatteryProtectionBeforeRoomJoin(): Promise<void> {
  if (!(await isRestricted())) return;
  const title = tr('battery_title');
  const wantsChange = await showDialog<boolean>({
    label: title,
    dismissible: false,
    content: (close) => (
      <NoticeCard
        actions={[
          {
            label: tr('continue_now'),
            run: () => close(false),
          },
          {
            label: tr('battery_change'),
            run: () => close(true),
          },
        ]}
        icon={batteryAlert}
        title={title}
      >
        <p>{tr('battery_text')}</p>
      </NoticeCard>
    ),
  });
  if (wantsChange && !(await keepAlive.requestIgnoreBatteryOptimizations())) {
    await keepAlive.openBatteryOptimizationSettings();
  }
}

/** Only a device that says so: one without battery optimisation has no answer. */
async function isRestricted(): Promise<boolean> {
  const exempt = await platform.keepAlive
    .call('isIgnoringBatteryOptimizations')
    .catch(() => undefined);
  return exempt === false;
}
