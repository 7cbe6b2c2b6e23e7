const DAY_MS = 24 * 3_600_000;

/**
 * How many days of the calendar lie between today and a date that the service has written, with the
 * day first or the year; null for what is no date.
 */
export function daysLeft(date: string, today: Date): number | null {
  const [day = ''] = date.trim().split(/[T\s]/);
  const parts = day.split(/[-/]/);
  if (parts.length !== 3 || !parts.every((part) => /^\d+$/.test(part))) return null;
  const numbers = parts.map(Number);
  const [year, month, dayOfMonth] = (parts[0]!.length === 4 ? numbers : numbers.reverse()) as [
    number,
    number,
    number,
  ];
  // In one time zone, since days on which the clocks change are shorter or longer.
  const end = Date.UTC(year < 100 ? year + 2000 : year, month - 1, dayOfMonth);
  return (end - Date.UTC(today.getFullYear(), today.getMonth(), today.getDate())) / DAY_MS;
}
