import { AppDirection } from '../../../../i18n/direction';
import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import styles from './line_time.module.css';

/** When a line came, "03:07:09 PM", as short as people read it. */
export function LineTime({ time }: { readonly time: string }) {
  const [, clock, half] = /^0?(\d+:\d\d)(?::\d\d)? ([AP])M$/.exec(time) ?? [];
  if (!clock || !GeneralSetCtrl.showMessageTimeEnabled()) return null;
  const halves = AppDirection.isRtl ? { A: 'ص', P: 'م' } : { A: 'AM', P: 'PM' };
  return (
    <time className={styles.time} dir="auto">
      {clock} {halves[half as 'A' | 'P']}
    </time>
  );
}
