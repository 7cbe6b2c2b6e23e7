/** Decodes a URI component. Returns invalid ones unchanged. */
export function tryDecodeUri(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
