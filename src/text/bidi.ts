/** Isolates a piece of text, so that its direction doesn't change the order of the sentence around it. */
export function bidiIsolate(text: string): string {
  return text && `\u2068${text}\u2069`;
}

/** Removes all parts of a sentence that `bidiIsolate` has marked. */
export function removeIsolatedParts(text: string): string {
  return text.replace(/\u2068[^\u2068\u2069]*\u2069/g, '');
}

/**
 * Removes only the invisible marks that `bidiIsolate` has added. A copied password, for example,
 * would be invalid with them.
 */
export function stripIsolateMarks(text: string): string {
  return text.replace(/[\u2068\u2069]/g, '');
}

/** Removes characters that reverse the letters of a name, and could make "nimda" look like "admin". */
export function stripBidiControls(name: string): string {
  return name.replace(/[\u202a-\u202e\u2066-\u2069]/g, '');
}
