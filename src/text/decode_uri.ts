/** Decodes a URI component. Returns the text unchanged if it isn't valid. */
export function tryDecodeUri(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
