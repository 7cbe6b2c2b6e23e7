/** The usual one of some times: now and then a machine is much slower than else, or much quicker. */
export function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[values.length >> 1]!;
}
