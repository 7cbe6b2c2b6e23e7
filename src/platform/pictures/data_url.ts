import { decodedSize, MAX_DECODED_BYTES } from './decoded_size';

/** Whether a `data:` URL contains a picture that phones can display. */
export function isDisplayableDataUrl(address: string): boolean {
  const [, base64] = /^data:[^,]*;base64,(.*)/s.exec(address) ?? [];
  if (!base64) return false;
  try {
    return (
      (decodedSize(bytesFromBinary(atob(base64))) ?? Number.POSITIVE_INFINITY) <= MAX_DECODED_BYTES
    );
  } catch {
    return false;
  }
}

/**
 * A plain loop, because `Uint8Array.from` takes twenty times as long, and every line of a chat may
 * contain such a picture.
 */
function bytesFromBinary(binary: string): Uint8Array {
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < binary.length; index += 1) bytes[index] = binary.charCodeAt(index);
  return bytes;
}
