import batteryAlert from '@material-symbols/svg-400/rounded/battery_alert.svg';
import { spelledOut } from '../../i18n/translations';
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
  const title = spelledOut({
    ar: 'حماية اتصال الغرفة',
    en: 'Protect room connection',
    fr: 'Protéger la connexion au salon',
  });
  const wantsChange = await showDialog<boolean>({
    label: title,
    dismissible: false,
    content: (close) => (
      <NoticeCard
        actions={[
          {
            label: spelledOut({ ar: 'متابعة الآن', en: 'Continue', fr: 'Continuer' }),
            run: () => close(false),
          },
          {
            label: spelledOut({
              ar: 'تعديل صلاحيات البطارية',
              en: 'Change battery permission',
              fr: 'Modifier l’autorisation batterie',
            }),
            run: () => close(true),
          },
        ]}
        icon={batteryAlert}
        title={title}
      >
        <p>
          {spelledOut({
            ar: 'إعدادات توفير البطارية مفعلة وقد توقف Kestro أو تقطع الصوت والاتصال عندما تكون الشاشة مطفأة أو التطبيق بالخلفية. يفضّل السماح لـ Kestro بالعمل بدون تقييد البطارية.',
            en: 'Battery optimization is enabled and may stop Kestro or interrupt audio/connection while the screen is off or the app is in background. Allowing Kestro to run without battery restrictions is recommended.',
            fr: 'L’optimisation de la batterie est active et peut arrêter Kestro ou couper l’audio/la connexion en arrière-plan. Il est recommandé d’autoriser Kestro sans restriction de batterie.',
          })}
        </p>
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
