const DAY_MS = 86_400_000;

/** A day as "YYYY-MM-DD". */
export type Day = string;

export const dayFromToday = (days: number): Day =>
  new Date(Date.now() + days * DAY_MS).toISOString().slice(0, 10);

/** Whole days from today; negative for past days. */
export const daysUntil = (day: Day): number =>
  (Date.parse(day) - Date.parse(dayFromToday(0))) / DAY_MS;
