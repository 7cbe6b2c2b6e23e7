import { type TranslationKey, tr } from '../../i18n/translations';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** The duration of a ban, in the largest unit that fits. */
export function banDurationText(seconds: number): string {
  if (seconds < MINUTE) return tr('seconds_count', { count: seconds });
  if (seconds < HOUR) return tr('minutes_count', { count: Math.floor(seconds / MINUTE) });
  if (seconds < DAY) return tr('hours_count', { count: Math.floor(seconds / HOUR) });
  return tr('days_count', { count: Math.floor(seconds / DAY) });
}

/** The duration of a stay, in hours and minutes or in minutes and seconds. */
export function durationText(seconds: number): string {
  if (seconds < MINUTE) return tr('seconds_count', { count: seconds });
  return seconds < HOUR
    ? twoUnitsText(seconds, ['minutes_count', 'seconds_count'])
    : twoUnitsText(Math.floor(seconds / MINUTE), ['hours_count', 'minutes_count']);
}

/** Describes how long somebody may speak in one turn. */
export function turnDurationText(seconds: number): string {
  return seconds === 0 ? tr('turn_without_end') : durationText(seconds);
}

/** Formats a duration in hours and minutes, or in minutes and seconds. The smaller unit is left out if it is 0. */
function twoUnitsText(
  smallUnits: number,
  [big, small]: readonly [TranslationKey, TranslationKey],
): string {
  const bigText = tr(big, { count: Math.floor(smallUnits / 60) });
  const rest = smallUnits % 60;
  return rest === 0
    ? bigText
    : tr('two_units', { first: bigText, second: tr(small, { count: rest }) });
}
