export type StoredValue =
  | string
  | number
  | bigint
  | boolean
  | null
  | readonly StoredValue[]
  | { readonly [key: string]: StoredValue };

/**
 * A named key-value store on the device. Reads are synchronous, from memory. A write changes the value
 * in memory immediately, and resolves once it is saved on the device. It rejects if the value can't be
 * saved, for example because the device is full. If the device can't save anything at all, the values
 * last until the app is closed.
 */
export interface StorageArea {
  /** Whether values in this area are saved on the device. */
  readonly isPersistent: boolean;
  /** All keys in this storage area. */
  readonly keys: readonly string[];
  read(key: string): StoredValue | undefined;
  write(key: string, value: StoredValue): Promise<void>;
  remove(key: string): Promise<void>;
  /** Calls the listener when another copy of the app has changed the value. */
  onChangeElsewhere(key: string, listener: () => void): void;
}

export interface DeviceStorage {
  /** Opens an area and waits until it is loaded. The same name always returns the same area. */
  open(name: string): Promise<StorageArea>;
  /**
   * Opens an area whose values are encrypted on the device, with a key that can't leave it. With
   * `reload`, reads all values again, to include those that another copy of the app has just written.
   */
  openEncrypted(name: string, options?: { readonly reload: boolean }): Promise<StorageArea>;
  /**
   * Like `openEncrypted`, but for this tab only: the area survives reloads, and is deleted when the tab
   * is closed.
   */
  openForTab(name: string): Promise<StorageArea>;
  /**
   * Reads synchronously what `writeNote` has saved, possibly before the app was restarted. The note may
   * be missing or outdated: only the storage areas are reliable.
   */
  readNote(key: string): string | null;
  writeNote(key: string, text: string): void;
}

/** The app's default storage area. */
export const DEFAULT_AREA = 'default';
