/*
 * Turns an expiry date from the server into a line of text, with an urgency that styles can select
 * through data-urgency. expiryStatus first handles unset and unreadable dates, then compares the
 * days left with two limits.
 */
import event from '@material-symbols/svg-400/rounded/event.svg';
import { daysLeft } from '../../../account/owned/expiry';
import { tr } from '../../../i18n/translations';
import { formatServerTime, parseServerDate } from '../../../text/server_date';
import { Icon } from '../../../ui/icon';
import styles from './tier_end.module.css';

const URGENT_DAYS = 7;
const WARNING_DAYS = 14;

/** Shows when the tier of the user's name expires. */
export function TierEnd({ date }: { readonly date: string }) {
  const { urgency, text } = expiryStatus(date);
  return (
    <p className={styles.end} data-urgency={urgency}>
      <Icon size={20} src={event} />
      <strong>{text}</strong>
      {urgency !== 'unknown' && <bdi>{formatServerTime(date)}</bdi>}
    </p>
  );
}

function expiryStatus(date: string): {
  urgency: 'unknown' | 'past' | 'soon' | 'later';
  text: string;
} {
  // If no date is set, some servers send zeros, such as "0000-00-00".
  if (!/[^-/0: ]/.test(date)) return { urgency: 'unknown', text: tr('profile_expiry_unknown') };
  const end = parseServerDate(date);
  // The message receives the raw date, since there is no parsed one to format.
  if (!end) return { urgency: 'soon', text: tr('profile_expiry_bad_format', { date }) };
  const days = daysLeft(end);
  if (days < 0) return { urgency: 'past', text: tr('profile_expired_days_ago', { days: -days }) };
  // With 0 to 7 days left, the urgency equals that of an expired tier and only the text differs.
  // From 8 to 14 it is 'soon', from 15 'later'.
  if (days <= URGENT_DAYS) {
    return { urgency: 'past', text: tr('profile_expiry_warning_days', { days }) };
  }
  return {
    urgency: days <= WARNING_DAYS ? 'soon' : 'later',
    text: tr('profile_days_left', { days }),
  };
}
