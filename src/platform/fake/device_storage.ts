import { jsonOf, parseJson } from '../bigint_json';
import type { BoxValue, DeviceStorage, StorageBox } from '../device_storage';

class FakeStorageBox implements StorageBox {
  readonly content = new Map<string, BoxValue>();
  /** Every write in its order; a removal has the value undefined. */
  readonly writes: { key: string; value: BoxValue | undefined }[] = [];
  /** While set, writes and removals don't reach the device and reject with it. */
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
    // As a device does it: what changes afterwards is not in the box.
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

  /** Another copy of the app writes the value, or removes it. */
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
  /** While set, no box opens. */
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

  /** The box of that name, to fill it before the client opens it or to look inside. */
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
