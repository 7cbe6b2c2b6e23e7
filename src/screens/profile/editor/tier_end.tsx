import event from '@material-symbols/svg-400/rounded/event.svg';
import { tr } from '../../../i18n/translations';
import { platform } from '../../../platform/platform';
import { Icon } from '../../../ui/icon';
import { daysLeft } from './days_left';
import styles from './tier_end.module.css';

const VERY_SOON = 7;
const SOON = 14;

/** Until when the account keeps its tier. */
export function TierEnd({ date }: { readonly date: string }) {
  const { urgency, text } = judge(date);
  return (
    <p className={styles.end} data-urgency={urgency}>
      <Icon size={20} src={event} />
      <strong>{text}</strong>
      {date && <bdi>{date}</bdi>}
    </p>
  );
}

function judge(date: string): { urgency: 'unknown' | 'past' | 'soon' | 'later'; text: string } {
  if (date === '') return { urgency: 'unknown', text: tr('profile_expiry_unknown') };
  const days = daysLeft(date, new Date(platform.clock.now()));
  if (days === null) return { urgency: 'soon', text: tr('profile_expiry_bad_format', { date }) };
  if (days < 0) return { urgency: 'past', text: tr('profile_expired_days_ago', { days: -days }) };
  if (days <= VERY_SOON) {
    return { urgency: 'past', text: tr('profile_expiry_warning_days', { days }) };
  }
  return { urgency: days <= SOON ? 'soon' : 'later', text: tr('profile_days_left', { days }) };
}
