/** Decodes a URI component; returns the text unchanged if it isn't a valid one. */
export function tryDecodeUri(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
