/*
 * Defines the periods for timed moderation in seconds and turns them into choices with localized
 * labels.
 */
import { tr, translations } from '../../../i18n/translations';

const HOUR = 3600;
const DAY = 24 * HOUR;

const PERIODS = [
  { seconds: 15 * 60, count: 15, unit: 'minute' },
  { seconds: HOUR, count: 1, unit: 'hour' },
  { seconds: 6 * HOUR, count: 6, unit: 'hour' },
  { seconds: DAY, count: 1, unit: 'day' },
  { seconds: 7 * DAY, count: 1, unit: 'week' },
  { seconds: 30 * DAY, count: 1, unit: 'month' },
  { seconds: 365 * DAY, count: 1, unit: 'year' },
] as const;

/**
 * Taken by position, so the 15-minute entry (900 seconds) must stay first.
 */
export const QUARTER_HOUR = PERIODS[0].seconds;
/** The value for an unlimited duration. */
export const FOREVER = 0;

/** The durations that moderators can choose from. */
export function durationChoices(): readonly { value: number; label: string }[] {
  // The label comes from `count` and `unit`, the value from `seconds`, so they must agree: 6 hours
  // go with 21600. The `latn` extension keeps Western digits in languages such as Arabic.
  const periods = PERIODS.map(({ seconds, count, unit }) => ({
    value: seconds,
    label: new Intl.NumberFormat(`${translations.language}-u-nu-latn`, {
      style: 'unit',
      unit,
      unitDisplay: 'long',
    }).format(count),
  }));
  return [...periods, { value: FOREVER, label: tr('forever') }];
}
