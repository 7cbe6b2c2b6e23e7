/**
 * A React key for a record in a list: its id, or its position if the server sent no id. Duplicate
 * keys would make React leave removed records on the screen.
 */
export const listKey = ({ id }: { readonly id: string }, index: number): string =>
  id || `place ${index}`;
