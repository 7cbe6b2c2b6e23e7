import { observer } from 'mobx-react-lite';
import { direction } from '../../../../i18n/direction';
import { personalSettings } from '../../../../settings/personal_settings';
import styles from './line_time.module.css';

/** When a line came, such as "3:07 PM". */
export const LineTime = observer(({ time }: { readonly time: number }) => {
  if (!time || !personalSettings.showMessageTime) return null;
  const date = new Date(time);
  const hours = date.getHours();
  const halves = direction.isRtl ? ['ص', 'م'] : ['AM', 'PM'];
  return (
    <time className={styles.time} dir="auto">
      {hours % 12 || 12}:{String(date.getMinutes()).padStart(2, '0')} {halves[hours < 12 ? 0 : 1]}
    </time>
  );
});
