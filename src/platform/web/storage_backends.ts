import type { DeviceDatabase, Entry } from './device_database';
import { withStorageTimeout } from './storage_timeout';

/** The timeout for callers that can continue without a result. */
export const SHORT_TIMEOUT_MS = 5000;

/** Saves the texts in one storage area on the device. */
export interface StorageBackend {
  readAll(): Promise<[string, string][]>;
  read(key: string): Promise<string | undefined>;
  /** Saves the text, or deletes the key if `text` is undefined. */
  write(key: string, text: string | undefined): Promise<void>;
}

export class PlainBackend implements StorageBackend {
  constructor(
    private readonly database: DeviceDatabase,
    private readonly area: string,
  ) {}

  async readAll(): Promise<[string, string][]> {
    return (await this.database.entries(this.area)) as [string, string][];
  }

  async read(key: string): Promise<string | undefined> {
    return (await this.database.entry(this.area, key)) as string | undefined;
  }

  write(key: string, text: string | undefined): Promise<void> {
    return withStorageTimeout(this.database.write(this.area, key, text));
  }
}

/** The database or tab store in which encrypted texts are saved. */
export type EncryptedEntryStore = Pick<DeviceDatabase, 'entries' | 'entry' | 'write'>;

/**
 * Encrypts each text with a key that the browser doesn't reveal. A text can be decrypted only under its
 * original area and key.
 */
export class EncryptedBackend implements StorageBackend {
  /** Runs all reads and writes sequentially. Encryption takes time, and the last write must win. */
  private queue: Promise<unknown> = Promise.resolve();

  private constructor(
    private readonly store: EncryptedEntryStore,
    private readonly area: string,
    private readonly secretKey: CryptoKey,
  ) {}

  /** Opens an area. The encryption key is always in the database, wherever the texts are saved. */
  static async open(
    database: DeviceDatabase,
    area: string,
    store: EncryptedEntryStore = database,
  ): Promise<EncryptedBackend> {
    const newKey = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ]);
    return new EncryptedBackend(store, area, await database.getOrSaveKey('secrets', newKey));
  }

  async readAll(): Promise<[string, string][]> {
    const entries = await this.store.entries(this.area);
    const texts = await Promise.all(entries.map(([key, entry]) => this.decrypt(key, entry)));
    return entries.flatMap(([key], index) => {
      const text = texts[index];
      return text === undefined ? [] : [[key, text]];
    });
  }

  read(key: string): Promise<string | undefined> {
    return this.enqueue(async () => this.decrypt(key, await this.store.entry(this.area, key)));
  }

  write(key: string, text: string | undefined): Promise<void> {
    return this.enqueue(async () => {
      const entry = text === undefined ? undefined : await this.encrypt(key, text);
      await this.store.write(this.area, key, entry);
    });
  }

  private enqueue<T>(work: () => Promise<T>): Promise<T> {
    const result = this.queue.then(work);
    this.queue = withStorageTimeout(result, SHORT_TIMEOUT_MS).catch(() => {});
    return withStorageTimeout(result);
  }

  private async encrypt(key: string, text: string): Promise<Entry> {
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const bytes = new TextEncoder().encode(text);
    return {
      iv,
      sealed: await crypto.subtle.encrypt(this.cipherParams(key, iv), this.secretKey, bytes),
    };
  }

  /** Decrypts the entry. Resolves with undefined if the key doesn't fit; the entry is then lost. */
  private async decrypt(key: string, entry: Entry | undefined): Promise<string | undefined> {
    if (entry === undefined || typeof entry === 'string') return undefined;
    try {
      const cipher = this.cipherParams(key, entry.iv);
      const bytes = await crypto.subtle.decrypt(cipher, this.secretKey, entry.sealed);
      return new TextDecoder().decode(bytes);
    } catch {
      return undefined;
    }
  }

  private cipherParams(key: string, iv: Uint8Array): AesGcmParams {
    const location = new TextEncoder().encode(JSON.stringify([this.area, key]));
    return { name: 'AES-GCM', iv: iv as BufferSource, additionalData: location };
  }
}
