/**
 * Remembers what was read from each row for as long as the row lives, and reads it again only when
 * one of the row's texts that it depends on has changed.
 */
export function perRow<Row extends object, Result>(
  textsOf: (row: Row) => readonly string[],
  read: (row: Row) => Result,
): (row: Row) => Result {
  const memory = new WeakMap<Row, { texts: readonly string[]; result: Result }>();
  return (row) => {
    const texts = textsOf(row);
    const known = memory.get(row);
    if (known?.texts.every((text, index) => text === texts[index])) return known.result;
    const result = read(row);
    memory.set(row, { texts, result });
    return result;
  };
}
