import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { bidiIsolate } from '../../text/bidi';

const DAY_MS = 86_400_000;

/** How many days before an item expires the user is reminded to renew it. */
export const RENEWAL_REMINDER_DAYS = 30;

export const isExpired = (end: Date | null): boolean =>
  end !== null && platform.clock.now() > end.getTime();

/** Returns the number of calendar days from today to the date. */
export function daysLeft(end: Date): number {
  const midnight = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  return (midnight(end) - midnight(new Date(platform.clock.now()))) / DAY_MS;
}

export const isRenewalDue = (end: Date | null): boolean =>
  end !== null && daysLeft(end) <= RENEWAL_REMINDER_DAYS;

export function daysLeftText(end: Date): string {
  const days = daysLeft(end);
  if (days < 0) return tr('owned_over');
  if (days === 0) return tr('owned_today');
  return days === 1 ? tr('owned_tomorrow') : tr('owned_days_left', { days });
}

/** Returns a text that says how long ago the date was. */
export function ageText(begin: Date): string {
  const minutes = Math.floor((platform.clock.now() - begin.getTime()) / 60_000);
  const hours = Math.floor(minutes / 60);
  if (hours >= 24) return tr('owned_days_ago', { count: Math.floor(hours / 24) });
  // Some servers send a date without a time. It is parsed as midnight, so hours and minutes would be wrong.
  if (begin.getHours() + begin.getMinutes() + begin.getSeconds() === 0) return tr('owned_new');
  if (minutes <= 0) return tr('owned_now');
  if (minutes < 60) return tr('owned_minutes_ago', { count: minutes });
  return tr('owned_hours_ago', { count: hours });
}

/** Returns a date such as "2025-03-07", isolated so that surrounding Arabic text doesn't reverse it. */
export function dayText(date: Date): string {
  const twoDigits = (part: number) => String(part).padStart(2, '0');
  return bidiIsolate(
    `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`,
  );
}
