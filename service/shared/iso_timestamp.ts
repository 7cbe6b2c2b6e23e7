/** An ISO date with its time zone: clients show it in the time zone of the reader. */
export const isoTimestamp = (time: number): string => new Date(time).toISOString();
