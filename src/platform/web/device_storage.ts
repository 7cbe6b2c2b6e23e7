/*
 * Keeps each opened storage area completely in memory, so that values can be read without waiting,
 * and passes changes on to a backend. Areas are cached as promises under an id that combines the
 * kind of area with its name. A change is applied to memory first, then saved, and then announced
 * to the other tabs, which read the new value from their own backend. If opening or reading fails,
 * the area gets no backend, and its values last only as long as the page.
 */
import { parseJson, stringifyJson } from '../bigint_json';
import type { DeviceStorage, StorageArea, StoredValue } from '../device_storage';
import { DeviceDatabase } from './device_database';
import {
  EncryptedBackend,
  PlainBackend,
  SHORT_TIMEOUT_MS,
  type StorageBackend,
} from './storage_backends';
import { withStorageTimeout } from './storage_timeout';
import { TabStore } from './tab_store';

type OpenBackend = (database: DeviceDatabase, id: string) => Promise<StorageBackend>;

/**
 * Names what has changed without the value, so that encrypted values aren't broadcast. `box` is
 * the id with its prefix, such as "secret/account".
 */
interface Change {
  readonly box: string;
  readonly key: string;
}

/**
 * Saves the storage areas in the browser's database, and those of a single tab in its session storage.
 * If storage is blocked, areas exist only in memory.
 * The same applies to encrypted areas on a page without TLS, where browsers don't offer encryption.
 */
export class WebDeviceStorage implements DeviceStorage {
  private readonly database = withStorageTimeout(DeviceDatabase.open());
  private readonly areas = new Map<string, Promise<WebStorageArea>>();
  private readonly otherTabs = new BroadcastChannel('boxes');

  constructor() {
    // Marks a rejection as handled in case no area is ever opened. `load` awaits the same promise
    // and deals with the error itself.
    this.database.catch(() => {});
    // Areas that this tab hasn't opened are skipped, because they will read the current values
    // when they are opened.
    this.otherTabs.onmessage = async ({ data: { box, key } }: MessageEvent<Change>) =>
      (await this.areas.get(box))?.refresh(key);
  }

  open(name: string): Promise<StorageArea> {
    return this.getArea(`plain/${name}`, async (database, id) => new PlainBackend(database, id));
  }

  async openEncrypted(name: string, { reload } = { reload: false }): Promise<StorageArea> {
    const id = `secret/${name}`;
    const cached = reload ? this.areas.get(id) : undefined;
    // `getArea` would otherwise return the cached area instead of loading it again.
    if (cached) this.areas.delete(id);
    const area = await this.getArea(
      id,
      EncryptedBackend.open,
      reload ? SHORT_TIMEOUT_MS : undefined,
    );
    // If the device can't save anything, the cached area has the only copy of the values, so keep it.
    if (!cached || area.isPersistent || (await cached).isPersistent) return area;
    // Later calls must find the area that has the values, not the empty one that `getArea` has
    // just cached.
    this.areas.set(id, cached);
    return cached;
  }

  openForTab(name: string): Promise<StorageArea> {
    const store = new TabStore();
    return this.getArea(`own/${name}`, (database, id) =>
      EncryptedBackend.open(database, id, store),
    );
  }

  readNote(key: string): string | null {
    try {
      return localStorage.getItem(key);
    } catch {
      // The browser throws if storage is blocked.
      return null;
    }
  }

  writeNote(key: string, text: string): void {
    try {
      localStorage.setItem(key, text);
    } catch (error) {
      console.debug('[Storage]', error);
    }
  }

  /**
   * Nothing is awaited between the lookup and `set`, so simultaneous calls share one load.
   * `openBackend` and `timeoutMs` have no effect if the area is already cached. A cached promise
   * doesn't reject, because `load` turns errors into an area without a backend.
   */
  private getArea(id: string, openBackend: OpenBackend, timeoutMs?: number): Promise<StorageArea> {
    let area = this.areas.get(id);
    if (!area) {
      area = this.load(id, openBackend, timeoutMs);
      this.areas.set(id, area);
    }
    return area;
  }

  private async load(
    id: string,
    openBackend: OpenBackend,
    timeoutMs?: number,
  ): Promise<WebStorageArea> {
    try {
      const opening = openBackend(await this.database, id);
      // Combines opening and reading into one promise, so that a single timeout covers both.
      const reading = opening.then(async (backend) => [backend, await backend.readAll()] as const);
      const [backend, content] = await withStorageTimeout(reading, timeoutMs);
      return new WebStorageArea(backend, content, (key) =>
        this.otherTabs.postMessage({ box: id, key }),
      );
    } catch (error) {
      console.warn(`The storage area ${id} can't be saved on this device:`, error);
      return new WebStorageArea(null, [], () => {});
    }
  }
}

class WebStorageArea implements StorageArea {
  private readonly content = new Map<string, StoredValue>();
  /** The latest write of each key, until it is saved. */
  private readonly pendingWrites = new Map<string, Promise<void>>();
  private readonly listeners: { key: string; listener: () => void }[] = [];

  constructor(
    private readonly backend: StorageBackend | null,
    content: [string, string][],
    private readonly notifyOtherTabs: (key: string) => void,
  ) {
    for (const [key, text] of content) this.content.set(key, parseJson(text) as StoredValue);
  }

  get isPersistent(): boolean {
    return this.backend !== null;
  }

  get keys(): readonly string[] {
    return [...this.content.keys()];
  }

  read(key: string): StoredValue | undefined {
    return this.content.get(key);
  }

  write(key: string, value: StoredValue): Promise<void> {
    return this.change(key, stringifyJson(value));
  }

  remove(key: string): Promise<void> {
    return this.change(key, undefined);
  }

  /** Applies a value that another tab has written. */
  async refresh(key: string): Promise<void> {
    // The check for pending writes has to follow this read, because this tab may start a write
    // while waiting for it.
    const text = await this.backend?.read(key);
    // This tab's own write is still pending, and will replace the other tab's value.
    if (this.pendingWrites.has(key)) return;
    this.updateContent(key, text);
    for (const entry of this.listeners) if (entry.key === key) entry.listener();
  }

  /**
   * The listener is called only after a `refresh`, not for changes made through this area.
   */
  onChangeElsewhere(key: string, listener: () => void): void {
    this.listeners.push({ key, listener });
  }

  /**
   * Memory receives the parsed text rather than the caller's object, so it has the same value that
   * a restart would restore, and later changes to that object don't affect it.
   */
  private updateContent(key: string, text: string | undefined): void {
    if (text === undefined) this.content.delete(key);
    else this.content.set(key, parseJson(text) as StoredValue);
  }

  /**
   * Everything up to the first `await` runs during the call, so `read` returns the new value at
   * once. If saving fails, the caller gets the error, but memory keeps the value.
   */
  private async change(key: string, text: string | undefined): Promise<void> {
    this.updateContent(key, text);
    if (!this.backend) return;
    const pendingWrite = this.backend.write(key, text);
    this.pendingWrites.set(key, pendingWrite);
    try {
      await pendingWrite;
    } finally {
      // A newer write of the same key may have replaced this one in the map. Its entry must stay,
      // or `refresh` could overwrite the newer value with an older one.
      if (this.pendingWrites.get(key) === pendingWrite) this.pendingWrites.delete(key);
    }
    // Other tabs read the database when notified, so this has to wait until the value is saved.
    this.notifyOtherTabs(key);
  }
}
