import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { LaggingValue, type Write } from '../../remote/lagging_value';
import { isAccepted } from '../../remote/outcome';
import { isJsonObject, type JsonObject, listOf, textOf } from '../../text/lenient_json';
import { searchKey } from '../../text/search_key';
import { account } from '../account';
import { accountCache, openPreferences, PINNED_ITEM_KEYS } from '../account_cache';

interface Source<Item> {
  readonly kind: 'names' | 'rooms' | 'roots';
  /** Requests the items from the server. Resolves with null if there is no usable reply. */
  readonly load: () => Promise<readonly JsonObject[] | null>;
  readonly read: (row: JsonObject) => Item[];
  /** Returns the items to show if the server doesn't reply and no earlier items are known. */
  readonly fallbackItems?: () => readonly Item[];
}

/**
 * A list of one kind of item that the account owns. Shows cached items first, then those from the
 * server. The user can pin items to the top.
 */
export class OwnedList<Item extends { readonly id: string }> {
  pinned: ReadonlySet<string> = new Set();
  /** The ids of the selected items, in the order in which the user selected them. */
  selected: ReadonlySet<string> = new Set();
  query = '';
  /** Initially true, since the list is loaded as soon as it is shown. */
  isBusy = true;
  private readonly server: LaggingValue<readonly JsonObject[]>;
  private lastRequest = 0;

  constructor(private readonly source: Source<Item>) {
    const owner = account.user?.id;
    const load = async () => {
      const rows = await source.load();
      return account.user?.id === owner ? rows : null;
    };
    this.server = new LaggingValue(`${source.kind} of ${owner}`, load, []);
    makeAutoObservable<OwnedList<Item>, 'source' | 'server' | 'lastRequest'>(this, {
      pinned: observableRef,
      selected: observableRef,
      source: false,
      server: false,
      lastRequest: false,
    });
  }

  /** The rows last received from the server. */
  get rows(): readonly JsonObject[] {
    return this.server.value;
  }

  /** Whether the last request failed to get a usable reply. */
  get isOutdated(): boolean {
    return this.server.hasFailed;
  }

  get items(): readonly Item[] {
    return this.showsFallbackItems ? (this.source.fallbackItems?.() ?? []) : this.serverItems;
  }

  private get serverItems(): readonly Item[] {
    return this.rows.flatMap(this.source.read);
  }

  /** The items from the latest reply; null if the last request failed. */
  get freshItems(): readonly Item[] | null {
    return this.isOutdated ? null : this.serverItems;
  }

  get showsFallbackItems(): boolean {
    return (
      this.source.fallbackItems !== undefined && this.isOutdated && this.serverItems.length === 0
    );
  }

  async open(): Promise<void> {
    const { kind } = this.source;
    const [cached, preferences] = await Promise.all([accountCache.read(kind), openPreferences()]);
    this.pinned = new Set(listOf(preferences.read(PINNED_ITEM_KEYS[kind])).map(textOf));
    if (!this.server.isLoaded) this.server.value = listOf(cached.rows).filter(isJsonObject);
    await this.refresh();
  }

  /**
   * Opens the list, and reloads it whenever other data of the account changes. Returns a function that
   * stops the reloading.
   */
  follow(): () => void {
    void this.open();
    return reaction(
      () => account.entitlements,
      () => void this.server.load(),
    );
  }

  /** Applies a change that the server has accepted, so that the change is visible immediately. */
  write(write: Write<readonly JsonObject[]>): void {
    this.server.write(write);
  }

  /** Marks the list as busy until it has been refreshed. */
  markBusy(): void {
    this.isBusy = true;
  }

  async refresh(): Promise<void> {
    this.lastRequest += 1;
    const request = this.lastRequest;
    this.isBusy = true;
    const rows = await this.server.load();
    if (request !== this.lastRequest) return;
    this.isBusy = false;
    if (rows) await accountCache.save(this.source.kind, { rows: this.rows });
  }

  search(query: string): void {
    this.query = query;
  }

  async togglePin({ id }: Item): Promise<void> {
    const others = [...this.pinned].filter((pin) => pin !== id);
    this.pinned = new Set(this.pinned.has(id) ? others : [...others, id]);
    const area = await openPreferences();
    await area
      .write(PINNED_ITEM_KEYS[this.source.kind], [...this.pinned])
      .catch((error) => console.debug('[Owned]', error));
  }

  toggle({ id }: Item): void {
    if (this.selected.has(id)) this.deselect([id]);
    else this.select([id]);
  }

  select(ids: readonly string[]): void {
    this.selected = new Set([...this.selected, ...ids]);
  }

  deselect(ids: Iterable<string>): void {
    const removed = new Set(ids);
    this.selected = new Set([...this.selected].filter((id) => !removed.has(id)));
  }

  /** Returns the items whose text matches the search, with pinned items first. */
  filterAndSort(
    textsOf: (item: Item) => string,
    order: (a: Item, b: Item) => number,
  ): readonly Item[] {
    const search = searchKey(this.query);
    const rank = ({ id }: Item) => Number(!this.pinned.has(id));
    return this.items
      .filter((item) => searchKey(textsOf(item)).includes(search))
      .sort((a, b) => rank(a) - rank(b) || order(a, b));
  }
}

/** Returns the creation time for sorting. Servers omit it for the newest items. */
export function creationTime({ createdAt }: { readonly createdAt: Date | null }): number {
  return createdAt?.getTime() ?? Number.MAX_SAFE_INTEGER;
}

/** Requests a list from this path. Resolves with null if there is no usable reply. */
export async function fetchRows(path: string): Promise<readonly JsonObject[] | null> {
  return rowsIn(await account.getJson(path));
}

export function rowsIn(reply: JsonObject | null): readonly JsonObject[] | null {
  return isAccepted(reply) && Array.isArray(reply.data) ? reply.data.filter(isJsonObject) : null;
}
