let exceededLimits = 0;

/** Compares a figure with its limit. Returns the text that the benchmark prints after the figure. */
export function atMost(limit: number, figure: number): string {
  const text = `at most ${limit}`;
  if (figure <= limit) return text;
  exceededLimits += 1;
  return `${text}: EXCEEDED`;
}

/** Whether a figure has exceeded its limit since the last call. */
export function takeExceeded(): boolean {
  const isExceeded = exceededLimits > 0;
  exceededLimits = 0;
  return isExceeded;
}
