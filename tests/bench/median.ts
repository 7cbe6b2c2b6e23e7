/** Used instead of the mean, which a single outlier on a busy machine would distort. */
export function median(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[values.length >> 1]!;
}
