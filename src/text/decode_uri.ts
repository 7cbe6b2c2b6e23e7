/** What was encoded to stand in an address; a text that never was is its own value. */
export function tryDecodeUri(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
