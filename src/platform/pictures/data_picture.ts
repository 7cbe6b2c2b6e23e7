import { decodedSize, MAX_DECODED_BYTES } from './decoded_size';

/** Whether an address that holds the picture itself, as `data:`, holds one that phones can show. */
export function isDrawableData(address: string): boolean {
  const [, text] = /^data:[^,]*;base64,(.*)/s.exec(address) ?? [];
  if (!text) return false;
  try {
    return (decodedSize(bytesOf(atob(text))) ?? Number.POSITIVE_INFINITY) <= MAX_DECODED_BYTES;
  } catch {
    return false;
  }
}

/** `Uint8Array.from` takes twenty times as long, and each line of a chat may have such a photo. */
function bytesOf(text: string): Uint8Array {
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at += 1) bytes[at] = text.charCodeAt(at);
  return bytes;
}
