/** An ISO timestamp with a time zone, so that clients can convert it to the user's own. */
export const isoTimestamp = (time: number): string => new Date(time).toISOString();
