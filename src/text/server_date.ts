const TIME = String.raw`(\d{1,2}):(\d{2})(?::(\d{2}))?`;
const DAY_FIRST = new RegExp(String.raw`^(\d{1,2})[/-](\d{1,2})[/-](\d{4}|\d{2})(?:\s+${TIME})?$`);
const YEAR_FIRST = new RegExp(String.raw`^(\d{4})[/-](\d{1,2})[/-](\d{1,2})(?:[ T]${TIME})?$`);
const ISO =
  /^(\d{4}-\d{2}-\d{2})(?:[ T](\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?)\s?(Z|([+-]\d{2}):?(\d{2})?)?)?$/i;

function dateFromParts(
  [year, month, day]: readonly (string | undefined)[],
  time: readonly (string | undefined)[],
  endOfDay: boolean,
): Date | null {
  const [y, m, d] = [Number(year?.padStart(4, '20')), Number(month), Number(day)];
  if (y < 1970 || m < 1 || m > 12 || d < 1 || d > 31) return null;
  const defaults = endOfDay ? [23, 59, 59] : [0, 0, 0];
  const [hour = 0, minute = 0, second = 0] = defaults.map((value, index) =>
    Number(time[index] ?? value),
  );
  return new Date(y, m - 1, d, hour, minute, second);
}

/** Parses ISO dates. Dates without a time zone are in local time, even if they have no time of day. */
function dateFromIso(text: string): Date | null {
  const match = ISO.exec(text);
  if (!match) return null;
  const [, day, time = '00:00', zone = '', hours, minutes = '00'] = match;
  const date = new Date(`${day}T${time}${hours ? `${hours}:${minutes}` : zone.toUpperCase()}`);
  return Number.isNaN(date.getTime()) ? null : date;
}

/** Converts a date with a time zone to local time for display. Returns any other text unchanged. */
export function formatServerTime(text: string): string {
  const time = ISO.exec(text)?.[3] ? dateFromIso(text) : null;
  // The Swedish date format is the one that most servers use: "2026-01-31 09:05:00".
  return time?.toLocaleString('sv-SE').slice(0, 16) ?? text;
}

/**
 * Parses the dates of purchases and expiries in the formats that servers use; null if the text
 * isn't a date. With `endOfDay`, a missing time becomes the last second of the day.
 */
export function parseServerDate(text: string, { endOfDay = false } = {}): Date | null {
  const trimmed = text.trim();
  const dayFirst = DAY_FIRST.exec(trimmed);
  const yearFirst = YEAR_FIRST.exec(trimmed);
  let date: Date | null = null;
  if (dayFirst) {
    const [, day, month, year, ...time] = dayFirst;
    date = dateFromParts([year, month, day], time, endOfDay);
  } else if (yearFirst) {
    const [, year, month, day, ...time] = yearFirst;
    date = dateFromParts([year, month, day], time, endOfDay);
  }
  return date ?? dateFromIso(trimmed);
}
