/*
 * Keeps entries in the browser's `sessionStorage`, which holds only strings. Each entry is one hex
 * string under the name "area/key": first the IV, then the sealed bytes.
 */
import type { Entry } from './device_database';
import type { EncryptedEntryStore } from './storage_backends';

const IV_BYTES = 12;

/** Saves encrypted texts for a single tab. They survive reloads, and are deleted when the tab is closed. */
export class TabStore implements EncryptedEntryStore {
  async entries(area: string): Promise<[string, Entry][]> {
    const prefix = `${area}/`;
    return Object.keys(sessionStorage)
      .filter((name) => name.startsWith(prefix))
      .map((name) => [name.slice(prefix.length), parseEntry(sessionStorage[name])]);
  }

  async entry(area: string, key: string): Promise<Entry | undefined> {
    const text = sessionStorage.getItem(`${area}/${key}`);
    return text === null ? undefined : parseEntry(text);
  }

  async write(area: string, key: string, entry: Entry | undefined): Promise<void> {
    const name = `${area}/${key}`;
    // Only encrypted entries are stored; a plain string removes the saved one, just as undefined
    // does.
    if (entry === undefined || typeof entry === 'string') sessionStorage.removeItem(name);
    else sessionStorage.setItem(name, toHex(entry.iv) + toHex(new Uint8Array(entry.sealed)));
  }
}

function toHex(bytes: Uint8Array): string {
  // Padding keeps two digits per byte: 10 becomes "0a". A lone "a" would shift all later pairs
  // when they are parsed.
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

function parseEntry(text: string): Entry {
  const bytes = Uint8Array.from(text.match(/../g) ?? [], (byte) => Number.parseInt(byte, 16));
  // The first 24 digits give the 12 bytes of the IV. `slice` copies, so `buffer` holds the sealed
  // bytes alone; with `subarray` it would include the IV.
  return { iv: bytes.slice(0, IV_BYTES), sealed: bytes.slice(IV_BYTES).buffer };
}
