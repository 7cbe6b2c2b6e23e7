import { jsonOf, parseJson } from '../bigint_json';
import type { BoxValue, DeviceStorage, StorageBox } from '../device_storage';

class FakeStorageBox implements StorageBox {
  readonly content = new Map<string, BoxValue>();
  /** All writes in order. A removal has the value undefined. */
  readonly writes: { key: string; value: BoxValue | undefined }[] = [];
  /** While set, writes and removals aren't saved, and reject with it. */
  failure: Error | null = null;
  isPersistent = true;
  private readonly listeners: { key: string; listener: () => void }[] = [];

  get keys(): readonly string[] {
    return [...this.content.keys()];
  }

  read(key: string): BoxValue | undefined {
    return this.content.get(key);
  }

  async write(key: string, value: BoxValue): Promise<void> {
    // Copied, as on a real device: later changes to the object don't affect the saved value.
    const kept = parseJson(jsonOf(value)) as BoxValue;
    this.content.set(key, kept);
    this.record(key, kept);
  }

  async remove(key: string): Promise<void> {
    this.content.delete(key);
    this.record(key, undefined);
  }

  onChangeElsewhere(key: string, listener: () => void): void {
    this.listeners.push({ key, listener });
  }

  /** Simulates another copy of the app that writes or removes the value. */
  changeElsewhere(key: string, value: BoxValue | undefined): void {
    if (value === undefined) this.content.delete(key);
    else this.content.set(key, value);
    for (const one of this.listeners) if (one.key === key) one.listener();
  }

  private record(key: string, value: BoxValue | undefined): void {
    if (this.failure) {
      throw this.failure;
    }
    this.writes.push({ key, value });
  }
}

export class FakeDeviceStorage implements DeviceStorage {
  private readonly plainAreas = new Map<string, FakeStorageBox>();
  private readonly encryptedAreas = new Map<string, FakeStorageBox>();
  private readonly tabAreas = new Map<string, FakeStorageBox>();
  readonly notes = new Map<string, string>();
  /** While set, no area can be opened. */
  failure: Error | null = null;

  async open(name: string): Promise<FakeStorageBox> {
    return this.tryOpen(this.box(name));
  }

  async openEncrypted(name: string): Promise<FakeStorageBox> {
    return this.tryOpen(this.secretBox(name));
  }

  async openForTab(name: string): Promise<FakeStorageBox> {
    return this.tryOpen(areaIn(this.tabAreas, name));
  }

  noted(key: string): string | null {
    return this.notes.get(key) ?? null;
  }

  note(key: string, text: string): void {
    this.notes.set(key, text);
  }

  /** The area with that name, for filling it before the app opens it, or for checking its content. */
  box(name: string): FakeStorageBox {
    return areaIn(this.plainAreas, name);
  }

  secretBox(name: string): FakeStorageBox {
    return areaIn(this.encryptedAreas, name);
  }

  private tryOpen(area: FakeStorageBox): FakeStorageBox {
    if (this.failure) {
      throw this.failure;
    }
    return area;
  }
}

function areaIn(areas: Map<string, FakeStorageBox>, name: string): FakeStorageBox {
  let area = areas.get(name);
  if (!area) {
    area = new FakeStorageBox();
    areas.set(name, area);
  }
  return area;
}
