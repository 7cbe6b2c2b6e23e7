import { observer } from 'mobx-react-lite';
import { direction } from '../../../../i18n/direction';
import { type LanguageCode, translations } from '../../../../i18n/translations';
import { personalSettings } from '../../../../settings/personal_settings';
import styles from './line_time.module.css';

/** The abbreviations for AM and PM; null for languages that use the 24-hour clock. */
const AM_PM: Readonly<Record<LanguageCode, readonly [string, string] | null>> = {
  ar: ['ص', 'م'],
  en: ['AM', 'PM'],
  fr: null,
};

/** The time of a line, such as "3:07 PM", or "15:07" in languages that use the 24-hour clock. */
export const LineTime = observer(({ time }: { readonly time: number }) => {
  if (!time || !personalSettings.showMessageTime) return null;
  const date = new Date(time);
  const hours = date.getHours();
  const minutes = String(date.getMinutes()).padStart(2, '0');
  const amPm = AM_PM[translations.language];
  return (
    <time aria-live="off" className={styles.time} dir={direction.current}>
      {amPm ? `${hours % 12 || 12}:${minutes} ${amPm[hours < 12 ? 0 : 1]}` : `${hours}:${minutes}`}
    </time>
  );
});
