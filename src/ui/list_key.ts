/** Of a record in a list, for React, by its place where the server gives it no id: two of one key stay on the screen. */
export const listKey = ({ id }: { readonly id: string }, index: number): string =>
  id || `place ${index}`;
