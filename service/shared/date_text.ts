/** A moment with its zone, for clients to show it in that of their reader. */
export const dateText = (time: number): string => new Date(time).toISOString();
