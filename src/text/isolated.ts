/** Keeps a piece of text, in whichever direction it runs, from turning the sentence around it. */
export function isolated(text: string): string {
  return `\u2068${text}\u2069`;
}
