import { parseJson, stringifyJson } from '../bigint_json';
import type { DeviceStorage, StorageArea, StoredValue } from '../device_storage';

class FakeStorageArea implements StorageArea {
  readonly content = new Map<string, StoredValue>();
  /** All writes in order. Removals are included, with the value undefined. */
  readonly writes: { key: string; value: StoredValue | undefined }[] = [];
  /** While set, writes and removals reject with this error. They change `content`, but not `writes`. */
  failure: Error | null = null;
  isPersistent = true;
  private readonly listeners: { key: string; listener: () => void }[] = [];

  get keys(): readonly string[] {
    return [...this.content.keys()];
  }

  read(key: string): StoredValue | undefined {
    return this.content.get(key);
  }

  async write(key: string, value: StoredValue): Promise<void> {
    // Copied, as on a real device: later changes to the object don't affect the saved value.
    const copy = parseJson(stringifyJson(value)) as StoredValue;
    this.content.set(key, copy);
    this.record(key, copy);
  }

  async remove(key: string): Promise<void> {
    this.content.delete(key);
    this.record(key, undefined);
  }

  onChangeElsewhere(key: string, listener: () => void): void {
    this.listeners.push({ key, listener });
  }

  /** Simulates that another copy of the app writes or removes the value. */
  changeElsewhere(key: string, value: StoredValue | undefined): void {
    if (value === undefined) this.content.delete(key);
    else this.content.set(key, value);
    for (const one of this.listeners) if (one.key === key) one.listener();
  }

  private record(key: string, value: StoredValue | undefined): void {
    if (this.failure) {
      throw this.failure;
    }
    this.writes.push({ key, value });
  }
}

export class FakeDeviceStorage implements DeviceStorage {
  private readonly plainAreas = new Map<string, FakeStorageArea>();
  private readonly encryptedAreas = new Map<string, FakeStorageArea>();
  private readonly tabAreas = new Map<string, FakeStorageArea>();
  readonly notes = new Map<string, string>();
  /** While set, opening an area rejects with this error. */
  failure: Error | null = null;

  async open(name: string): Promise<FakeStorageArea> {
    return this.tryOpen(this.area(name));
  }

  async openEncrypted(name: string): Promise<FakeStorageArea> {
    return this.tryOpen(this.encryptedArea(name));
  }

  async openForTab(name: string): Promise<FakeStorageArea> {
    return this.tryOpen(areaIn(this.tabAreas, name));
  }

  readNote(key: string): string | null {
    return this.notes.get(key) ?? null;
  }

  writeNote(key: string, text: string): void {
    this.notes.set(key, text);
  }

  /**
   * Returns the area with that name, so that tests can fill it before the app opens it, or check its
   * content.
   */
  area(name: string): FakeStorageArea {
    return areaIn(this.plainAreas, name);
  }

  encryptedArea(name: string): FakeStorageArea {
    return areaIn(this.encryptedAreas, name);
  }

  private tryOpen(area: FakeStorageArea): FakeStorageArea {
    if (this.failure) {
      throw this.failure;
    }
    return area;
  }
}

function areaIn(areas: Map<string, FakeStorageArea>, name: string): FakeStorageArea {
  let area = areas.get(name);
  if (!area) {
    area = new FakeStorageArea();
    areas.set(name, area);
  }
  return area;
}
