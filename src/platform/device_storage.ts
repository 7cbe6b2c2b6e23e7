export type StoredValue =
  | string
  | number
  | bigint
  | boolean
  | null
  | readonly StoredValue[]
  | { readonly [key: string]: StoredValue };

/**
 * A named key-value store on the device. Reads return immediately, from memory. A write changes the
 * value in memory immediately, and resolves once it is saved on the device. It rejects if the device
 * can't save it, for example because it is full. If the device saves nothing at all, the values last
 * until the app is closed.
 */
export interface StorageArea {
  /** Whether the device saves what is written here. */
  readonly isPersistent: boolean;
  /** All keys in the area. */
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
   * An area whose values are encrypted on the device, with a key that can't leave it. With `reload`,
   * reads the values again, to include what another copy of the app has only just written.
   */
  openEncrypted(name: string, options?: { readonly reload: boolean }): Promise<StorageArea>;
  /** Like `openEncrypted`, but for this tab alone: the area survives reloads, and is deleted with the tab. */
  openForTab(name: string): Promise<StorageArea>;
  /**
   * Reads what `writeNote` has saved, perhaps at an earlier start, without waiting. It may be missing
   * or outdated: only the storage areas are reliable.
   */
  readNote(key: string): string | null;
  writeNote(key: string, text: string): void;
}

/** The app's default storage area. */
export const DEFAULT_AREA = 'default';
