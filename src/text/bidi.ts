/** Keeps a piece of text, in whichever direction it runs, from turning the sentence around it. */
export function bidiIsolate(text: string): string {
  return text && `\u2068${text}\u2069`;
}

/** The sentence without the pieces that were put into it so. */
export function withoutBidiIsolates(text: string): string {
  return text.replace(/\u2068[^\u2068\u2069]*\u2069/g, '');
}

/** The sentence as it looks, for where hidden marks would do harm, such as within a password. */
export function stripIsolateMarks(text: string): string {
  return text.replace(/[\u2068\u2069]/g, '');
}

/** A name without the marks that turn letters around: after one of them "nimda" would read "admin". */
export function stripBidiControls(name: string): string {
  return name.replace(/[\u202a-\u202e\u2066-\u2069]/g, '');
}
