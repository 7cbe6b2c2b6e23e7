/** Isolates a piece of text, so that its direction doesn't change the order of the sentence around it. */
export function bidiIsolate(text: string): string {
  return text && `\u2068${text}\u2069`;
}

/** Removes the pieces that `bidiIsolate` has marked from a sentence. */
export function removeIsolatedParts(text: string): string {
  return text.replace(/\u2068[^\u2068\u2069]*\u2069/g, '');
}

/**
 * Removes only the invisible marks of `bidiIsolate`, which would do harm within a copied password,
 * for example.
 */
export function stripIsolateMarks(text: string): string {
  return text.replace(/[\u2068\u2069]/g, '');
}

/** Removes characters that reverse the letters of a name: with them, "nimda" could be displayed as "admin". */
export function stripBidiControls(name: string): string {
  return name.replace(/[\u202a-\u202e\u2066-\u2069]/g, '');
}
