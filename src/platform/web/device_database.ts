import { type DBSchema, type IDBPDatabase, openDB } from 'idb';

/** A stored text: plain, or encrypted with the device's key. */
export type Entry = string | { readonly iv: Uint8Array; readonly sealed: ArrayBuffer };

interface Schema extends DBSchema {
  /** The entries, by storage area and key. */
  entries: { key: [string, string]; value: Entry };
  keys: { key: string; value: CryptoKey };
}

/** The app's database in the browser. Reopens the database if the browser has closed it. */
export class DeviceDatabase {
  private constructor(private database: IDBPDatabase<Schema>) {}

  static async open(): Promise<DeviceDatabase> {
    return new DeviceDatabase(await openDatabase());
  }

  async entries(area: string): Promise<[string, Entry][]> {
    const range = IDBKeyRange.bound([area], [area, []]);
    return this.withDatabase(async (database) => {
      const { store } = database.transaction('entries');
      const [keys, values] = await Promise.all([store.getAllKeys(range), store.getAll(range)]);
      return values.map((value, index) => [keys[index]![1], value]);
    });
  }

  entry(area: string, key: string): Promise<Entry | undefined> {
    return this.withDatabase((database) => database.get('entries', [area, key]));
  }

  /**
   * Saves the entry, or deletes the existing one if `entry` is undefined. The write and its commit are
   * passed to the browser before this returns, so the entry is saved even if the page is closed
   * immediately afterwards.
   */
  write(area: string, key: string, entry: Entry | undefined): Promise<void> {
    return this.withDatabase(async (database) => {
      const transaction = database.transaction('entries', 'readwrite');
      const request =
        entry === undefined
          ? transaction.store.delete([area, key])
          : transaction.store.put(entry, [area, key]);
      transaction.commit();
      await Promise.all([request, transaction.done]);
    });
  }

  /** Returns the key saved under this name. If there is none yet, saves and returns `newKey`. */
  getOrSaveKey(name: string, newKey: CryptoKey): Promise<CryptoKey> {
    return this.withDatabase(async (database) => {
      const { store, done } = database.transaction('keys', 'readwrite');
      const existingKey = await store.get(name);
      if (!existingKey) await store.put(newKey, name);
      await done;
      return existingKey ?? newKey;
    });
  }

  private async withDatabase<T>(work: (database: IDBPDatabase<Schema>) => Promise<T>): Promise<T> {
    try {
      return await work(this.database);
    } catch (error) {
      // The database connection is closed: the browser ended it, or another tab cleared the data.
      if (!(error instanceof DOMException && error.name === 'InvalidStateError')) throw error;
      this.database = await openDatabase();
      return work(this.database);
    }
  }
}

function openDatabase(): Promise<IDBPDatabase<Schema>> {
  return openDB<Schema>('kestro', 1, {
    upgrade(database) {
      database.createObjectStore('entries');
      database.createObjectStore('keys');
    },
    // Close the database if a newer version of the app in another tab needs exclusive access to it.
    blocking: (_current, _next, event) => (event.target as IDBDatabase).close(),
  });
}
