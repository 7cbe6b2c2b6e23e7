/*
 * Serves boxes from memory and writes each change through to a shelf in the device's database.
 * Opening a box loads its whole content, so reads are synchronous. A change shows in memory first,
 * then goes to the shelf, and is announced to other tabs once it is kept there; they fetch the
 * text from the shelf themselves. Callers that open the same name share one box, unless a secret
 * box is opened anew.
 */
import type { Box, Boxes, BoxValue } from '../boxes';
import { jsonOf, parseJson } from '../exact_json';
import { answered } from './answered';
import { DeviceDatabase } from './device_database';
import { PATIENCE_MS, PlainShelf, SecretShelf, type Shelf } from './shelves';
import { TabStore } from './tab_store';

type OpenShelf = (database: DeviceDatabase, id: string) => Promise<Shelf>;

interface Change {
  readonly box: string;
  readonly key: string;
}

/**
 * Boxes in the browser's database. Where the browser keeps nothing (storage is blocked, or secrets
 * cannot be encrypted because the page came without TLS), a box lives in memory only.
 */
export class WebBoxes implements Boxes {
  private readonly database = answered(DeviceDatabase.open());
  private readonly boxes = new Map<string, Promise<WebBox>>();
  private readonly otherTabs = new BroadcastChannel('boxes');

  constructor() {
    // Avoids an unhandled rejection if the database fails while no box is waiting for it. `load`
    // still sees the failure, because it awaits the original promise.
    this.database.catch(() => {});
    // A box that isn't open here needs no refresh, since opening it reads everything from the
    // shelf.
    this.otherTabs.onmessage = async ({ data: { box, key } }: MessageEvent<Change>) =>
      (await this.boxes.get(box))?.refresh(key);
  }

  open(name: string): Promise<Box> {
    return this.box(`plain/${name}`, async (database, id) => new PlainShelf(database, id));
  }

  async openSecret(name: string, { anew } = { anew: false }): Promise<Box> {
    const id = `secret/${name}`;
    const known = anew ? this.boxes.get(id) : undefined;
    // Without this, `box` would return the known box instead of loading it again.
    if (known) this.boxes.delete(id);
    const box = await this.box(id, SecretShelf.open, anew ? PATIENCE_MS : undefined);
    // What lies in memory only is all that there is, as long as the device keeps nothing.
    if (!known || box.isKept || (await known).isKept) return box;
    // Reached only if neither the new box nor the known one has a shelf. The known one returns to
    // the map with the values written to it so far.
    this.boxes.set(id, known);
    return known;
  }

  openOwn(name: string): Promise<Box> {
    const store = new TabStore();
    return this.box(`own/${name}`, (database, id) => SecretShelf.open(database, id, store));
  }

  noted(key: string): string | null {
    try {
      return localStorage.getItem(key);
    } catch {
      // Storage is blocked.
      return null;
    }
  }

  note(key: string, text: string): void {
    try {
      localStorage.setItem(key, text);
    } catch (error) {
      console.debug('[Notes]', error);
    }
  }

  private box(id: string, openShelf: OpenShelf, longestMs?: number): Promise<Box> {
    let box = this.boxes.get(id);
    if (!box) {
      box = this.load(id, openShelf, longestMs);
      // The promise is stored before loading ends, so that a second call in the meantime gets the
      // same box.
      this.boxes.set(id, box);
    }
    return box;
  }

  /**
   * Resolves even if the database or the shelf fails, so `boxes` doesn't hold on to a rejected
   * promise.
   */
  private async load(id: string, openShelf: OpenShelf, longestMs?: number): Promise<WebBox> {
    try {
      const opening = openShelf(await this.database, id);
      // Opening and reading form one promise, so that `longestMs` applies to both together.
      const reading = opening.then(async (shelf) => [shelf, await shelf.all()] as const);
      const [shelf, content] = await answered(reading, longestMs);
      return new WebBox(shelf, content, (key) => this.otherTabs.postMessage({ box: id, key }));
    } catch (error) {
      console.warn(`This browser keeps nothing of the box ${id}:`, error);
      return new WebBox(null, [], () => {});
    }
  }
}

class WebBox implements Box {
  private readonly content = new Map<string, BoxValue>();
  /** The last write of each key that is still on its way to the device. */
  private readonly underWay = new Map<string, Promise<void>>();
  private readonly listeners: { key: string; listener: () => void }[] = [];

  constructor(
    private readonly shelf: Shelf | null,
    content: [string, string][],
    private readonly tellOtherTabs: (key: string) => void,
  ) {
    for (const [key, text] of content) this.content.set(key, parseJson(text) as BoxValue);
  }

  get isKept(): boolean {
    return this.shelf !== null;
  }

  get keys(): readonly string[] {
    return [...this.content.keys()];
  }

  read(key: string): BoxValue | undefined {
    return this.content.get(key);
  }

  write(key: string, value: BoxValue): Promise<void> {
    return this.change(key, jsonOf(value));
  }

  remove(key: string): Promise<void> {
    return this.change(key, undefined);
  }

  /** Takes over what another tab has written. */
  async refresh(key: string): Promise<void> {
    // The read must come before the check of `underWay`: an own write may start during the read,
    // and the older text would then replace it.
    const text = await this.shelf?.one(key);
    // An own write that is still on its way comes after the other tab's.
    if (this.underWay.has(key)) return;
    this.put(key, text);
    for (const one of this.listeners) if (one.key === key) one.listener();
  }

  /**
   * Own writes don't call the listener, only those announced by other tabs.
   */
  onChangeElsewhere(key: string, listener: () => void): void {
    this.listeners.push({ key, listener });
  }

  private put(key: string, text: string | undefined): void {
    if (text === undefined) this.content.delete(key);
    else this.content.set(key, parseJson(text) as BoxValue);
  }

  private async change(key: string, text: string | undefined): Promise<void> {
    // Runs before the first await, so a `read` right after `write` returns the new value.
    this.put(key, text);
    if (!this.shelf) return;
    const kept = this.shelf.keep(key, text);
    this.underWay.set(key, kept);
    try {
      await kept;
    } finally {
      // If a second write of the key has started meanwhile, the entry belongs to that one and must
      // stay.
      if (this.underWay.get(key) === kept) this.underWay.delete(key);
    }
    // Other tabs read the shelf when told, so this has to wait for the write. If the write fails,
    // they aren't told.
    this.tellOtherTabs(key);
  }
}
