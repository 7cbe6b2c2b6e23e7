import { makeAutoObservable, observableRef } from 'mobx';
import { DEFAULT_AREA, type StoredValue } from '../../../../platform/device_storage';
import { platform } from '../../../../platform/platform';
import { integerOf, objectOf, textOf } from '../../../../text/lenient_json';
import { isSmile, smilePath } from '../../../../text/smiles';

const STORAGE_KEY = 'kestro_room_recent_emojis_v2';
const MAX_COUNT = 48;

/** The smiles that the user picked recently, newest first. Saved on the device. */
export class RecentSmiles {
  smiles: readonly number[] = [];

  constructor() {
    makeAutoObservable(this, { smiles: observableRef });
  }

  async load(): Promise<void> {
    const storage = await platform.storage.open(DEFAULT_AREA);
    const stored = storage.read(STORAGE_KEY);
    if (!Array.isArray(stored)) return;
    this.smiles = [...new Set(stored.map(readStoredSmile).filter(isSmile))].slice(0, MAX_COUNT);
  }

  remember(smile: number): void {
    this.save([smile, ...this.smiles.filter((other) => other !== smile)].slice(0, MAX_COUNT));
  }

  clear(): void {
    this.save([]);
  }

  /** If the smiles can't be saved on the device, they are kept until the page closes. */
  private save(smiles: readonly number[]): void {
    this.smiles = smiles;
    void platform.storage
      .open(DEFAULT_AREA)
      .then((storage) => storage.write(STORAGE_KEY, smiles.map(toStoredEntry)))
      .catch(() => {});
  }
}

export const recentSmiles = new RecentSmiles();

function toStoredEntry(smile: number): StoredValue {
  const path = smilePath(smile);
  return { hex: path, unicode: '', legacyId: smile, assetPath: path };
}

/** If an entry has no id, the id is read from the file name of its picture. */
function readStoredSmile(entry: unknown): number {
  const { legacyId, assetPath, hex } = objectOf(entry);
  const path = textOf(assetPath) || textOf(hex);
  return integerOf(legacyId) || integerOf(/smil0*(\d+)\.\w+$/i.exec(path)?.[1]);
}
