export type BoxValue =
  | string
  | number
  | bigint
  | boolean
  | null
  | readonly BoxValue[]
  | { readonly [key: string]: BoxValue };

/**
 * A named key-value box kept on the device. Reads answer at once from memory; a write changes the
 * box's content at once and resolves when it is on the device. It rejects when the device refuses it,
 * such as for want of space. Where the device keeps nothing at all, boxes last until the app ends.
 */
export interface StorageBox {
  /** Whether the device keeps what is written here. */
  readonly isPersistent: boolean;
  /** Of everything in the box. */
  readonly keys: readonly string[];
  read(key: string): BoxValue | undefined;
  write(key: string, value: BoxValue): Promise<void>;
  remove(key: string): Promise<void>;
  /** Tells when another copy of the app has changed the value. */
  onChangeElsewhere(key: string, listener: () => void): void;
}

export interface DeviceStorage {
  /** Opens a box and waits until it is loaded; the same name always gives the same box. */
  open(name: string): Promise<StorageBox>;
  /**
   * A box whose values are encrypted on the device with a key that cannot leave it. Opened `anew`, it
   * has also what another copy has only just written.
   */
  openEncrypted(name: string, how?: { readonly anew: boolean }): Promise<StorageBox>;
  /** The same for this copy of the app alone: it outlasts a reload, and ends with the tab. */
  openForTab(name: string): Promise<StorageBox>;
  /** What was noted at an earlier start, without waiting. It may be lost or old: the truth is in a box. */
  noted(key: string): string | null;
  note(key: string, text: string): void;
}

/** The unnamed default box of the app. */
export const DEFAULT_BOX = 'default';
