import { makeAutoObservable, observableRef, when } from 'mobx';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { timeSince } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { addRecentWrite, type Write, withRecentWrites } from '../../../remote/lagging_value';
import { localRefusal, type Outcome, resolveUnanswered } from '../../../remote/outcome';
import { searchKey } from '../../../text/search_key';

export type EntryPage<Entry> =
  | { readonly entries: readonly Entry[]; readonly hasNext: boolean }
  /** The reason why the page couldn't be loaded, as shown to the user. */
  | { readonly failure: string };

/** A group of entries. Its heading also shows the number of entries. */
export interface EntryGroup<Entry> {
  readonly title: TranslationKey;
  /** The message shown if the group is empty. Without a message, an empty group is left out. */
  readonly none?: TranslationKey;
  /** Whether an entry belongs to the group; by default, all do. */
  readonly has?: (entry: Entry) => boolean;
}

/** The source from which a list loads its entries. */
export interface EntrySource<Entry> {
  /** Distinguishes the list from the other lists about the same room. */
  readonly kind: string;
  /** Without groups, the entries are shown in one list without a count, since more pages may follow. */
  readonly groups?: readonly EntryGroup<Entry>[];
  /** The number of the room that the entries are about. */
  roomNumber(): string;
  /** Loads a page of entries. Page numbers start at 1. */
  read(page: number): Promise<EntryPage<Entry>>;
  /** Calls the listener whenever the entries may have changed, until the returned function is called. */
  onChange(listener: () => void): () => void;
  /** The searchable text of an entry. */
  searchText(entry: Entry): string;
  /** A unique key for the entry. Without this function, the list may contain identical entries. */
  identity?(entry: Entry): string;
  /** Identifies the person whom the entry is about. Needed if the server may assign new ids after a restart. */
  person?(entry: Entry): string;
  /**
   * The connection over which the list is loaded. As long as it stays the same, the server can't have restarted.
   * Without this function, a restart is always possible.
   */
  connection?(): object | null;
  /**
   * Requests new data, for lists whose `read` only returns data that was received earlier. Resolves with an error
   * message, or "" if the request succeeded.
   */
  reload?(): Promise<string>;
}

/**
 * Lists with more pages are only reloaded when the user asks for it. Otherwise a busy room would reload them all
 * the time.
 */
const MAX_RELOADED_PAGES = 5;
/** How long a list counts as up to date if it was loaded over the current connection. */
const MAX_AGE_MS = 20_000;

/** A list stored on the server. It is loaded page by page, searched on the device, and kept up to date. */
export class EntryList<Entry, Source extends EntrySource<Entry> = EntrySource<Entry>> {
  query = '';
  isReading = false;
  hasNext = false;
  /** Whether the server has changes that the list doesn't show yet. */
  isOutdated = false;
  /** The reason why the last request failed; "" if it succeeded. */
  failure = '';
  entries: readonly Entry[] = [];
  /** The searchable text of each entry. */
  private searchTexts: readonly string[] = [];
  private readAt = Number.NEGATIVE_INFINITY;
  private readConnection: object | null = null;
  private pagesRead = 0;
  /** Identifies the content of the last page that was loaded. */
  private lastPageKey = '';
  private isReloadRequested = false;
  private isNextPageRequested = false;
  private isFollowed = false;

  constructor(readonly source: Source) {
    makeAutoObservable<this, 'searchTexts' | 'readConnection' | 'isFresh'>(this, {
      source: false,
      readConnection: false,
      isFresh: false,
      entries: observableRef,
      searchTexts: observableRef,
    });
  }

  get matches(): readonly Entry[] {
    const searchText = searchKey(this.query);
    const { entries, searchTexts } = this;
    return searchText
      ? entries.filter((_, index) => searchTexts[index]?.includes(searchText))
      : entries;
  }

  /** Loads the list and keeps it up to date until the returned function is called. */
  follow(): () => void {
    this.isFollowed = true;
    void this.refresh();
    const stop = this.source.onChange(() => {
      if (this.pagesRead > MAX_RELOADED_PAGES) this.isOutdated = true;
      else void this.refresh();
    });
    return () => {
      this.isFollowed = false;
      stop();
    };
  }

  /**
   * Reloads the pages loaded so far, but at most `MAX_RELOADED_PAGES`. If another refresh is requested in the
   * meantime, reloads them once more.
   */
  async refresh(): Promise<void> {
    this.isReloadRequested = true;
    if (this.isReading) return when(() => !this.isReading && !this.isReloadRequested);
    this.isReading = true;
    this.isNextPageRequested = false;
    while (this.isReloadRequested) {
      this.isReloadRequested = false;
      await this.reloadPages();
    }
    this.isReading = false;
    if (this.isNextPageRequested) await this.readNextPage();
  }

  /** Loads the next page, if there is one, as soon as no other request is in progress. */
  async readNextPage(): Promise<void> {
    this.isNextPageRequested = this.isReading;
    if (this.isReading || !this.hasNext) return;
    this.isReading = true;
    const page = await this.readPage(this.pagesRead + 1);
    if ('failure' in page) this.failure = page.failure;
    else this.applyPages(this.appendPage(this.entries, page.entries), this.pagesRead + 1, page);
    this.isReading = false;
    if (this.isReloadRequested) await this.refresh();
  }

  /**
   * Applies a change to the current version of an entry. If the server has restarted while the user had the entry
   * open, the entry may have a new id. It is then identified by the person whom it is about. The change is
   * rejected if that person has several entries now, or had several before.
   */
  async change(entry: Entry, request: (now: Entry) => Promise<Outcome>): Promise<Outcome> {
    const { pagesRead } = this;
    const isOneOfSeveral = this.entriesOfSamePerson(entry).length > 1;
    const failure = this.isFresh() ? '' : await this.reload();
    if (failure) return localRefusal(failure);
    // New entries may have pushed this one to a later page.
    while (!this.findCurrent(entry) && this.hasNext && this.pagesRead <= pagesRead) {
      await this.readNextPage();
      await when(() => !this.isReading);
      if (this.failure) return localRefusal(this.failure);
    }
    const candidates = this.entriesOfSamePerson(entry);
    const isUnambiguous = candidates.length === 1 && !isOneOfSeveral;
    const now = this.findCurrent(entry) ?? (isUnambiguous ? candidates[0] : undefined);
    return now ? request(now) : localRefusal(tr('entry_gone'));
  }

  private isFresh(): boolean {
    const { readConnection, readAt } = this;
    const isSameConnection =
      readConnection !== null && readConnection === this.source.connection?.();
    return isSameConnection && timeSince(platform.clock, readAt) < MAX_AGE_MS;
  }

  /** Resolves with an error message, or "" if the list was reloaded. */
  private async reload(): Promise<string> {
    return (await this.source.reload?.()) || ((await this.refreshedEntries()) ? '' : this.failure);
  }

  private findCurrent(entry: Entry): Entry | undefined {
    return this.entries.find((one) => this.identify(one) === this.identify(entry));
  }

  private entriesOfSamePerson(entry: Entry): readonly Entry[] {
    const personOf = (one: Entry) => this.source.person?.(one) ?? this.identify(one);
    return this.entries.filter((one) => personOf(one) === personOf(entry));
  }

  /**
   * Waits for the outcome of a change: until the reply arrives, or `isDone` finds the change in the list. If the
   * reply is lost, reloads the list to check. After a success, `write` applies the change to the list until the
   * server sends it.
   */
  async resolveUnanswered(
    request: Promise<Outcome>,
    isDone: (entries: readonly Entry[]) => boolean,
    write: Write<readonly Entry[]>,
  ): Promise<Outcome> {
    const before = this.entries;
    let stop = () => {};
    const change = new Promise<Outcome>((resolve) => {
      stop = when(
        () => !isDone(before) && isDone(this.entries),
        () => resolve({ status: 'done', reply: {} }),
      );
    });
    const firstOutcome = await Promise.race([request, change]);
    stop();
    const outcome = await resolveUnanswered(firstOutcome, () => this.refreshedEntries(), isDone);
    if (outcome.status === 'done') {
      addRecentWrite(this.subject, write, () => this.isFollowed && void this.refresh());
      this.show(write(this.entries));
      void this.refresh();
    }
    return outcome;
  }

  /**
   * Like `resolveUnanswered`, but for a request that deletes entries. Removes them from the list once it succeeds.
   */
  delete(deleted: readonly Entry[], request: Promise<Outcome>): Promise<Outcome> {
    const identities = new Set(deleted.map((entry) => this.identify(entry)));
    const isKept = (entry: Entry) => !identities.has(this.identify(entry));
    return this.resolveUnanswered(
      request,
      (entries) => entries.every(isKept),
      (entries) => entries.filter(isKept),
    );
  }

  /** The key used to find the entry again after a reload. */
  identify(entry: Entry): string {
    return this.source.identity?.(entry) ?? this.source.searchText(entry);
  }

  private get subject(): string {
    return `${this.source.kind} of ${this.source.roomNumber()}`;
  }

  /** Reloads the list and returns its entries, or null if that fails. */
  private async refreshedEntries(): Promise<readonly Entry[] | null> {
    await this.refresh();
    return this.failure ? null : this.entries;
  }

  private async reloadPages(): Promise<void> {
    const last = Math.min(Math.max(this.pagesRead, 1), MAX_RELOADED_PAGES);
    const connection = this.source.connection?.() ?? null;
    let read: readonly Entry[] = [];
    for (let number = 1; ; number++) {
      const page = await this.readPage(number);
      if ('failure' in page) {
        this.failure = page.failure;
        return;
      }
      read = this.appendPage(read, page.entries);
      if (page.hasNext && number < last) continue;
      this.isOutdated = false;
      this.readAt = platform.clock.now();
      this.readConnection = connection;
      this.applyPages(read, number, page);
      return;
    }
  }

  /**
   * Loads a page. An empty or repeated page counts as the end of the list, even if the server announces more
   * pages.
   */
  private async readPage(number: number): Promise<EntryPage<Entry>> {
    const page = await this.source.read(number);
    if ('failure' in page) return page;
    const pageKey = page.entries.map((entry) => this.identify(entry)).join('\n\n');
    const isNew = page.entries.length > 0 && (number === 1 || pageKey !== this.lastPageKey);
    this.lastPageKey = pageKey;
    return isNew ? page : { entries: [], hasNext: false };
  }

  /**
   * Adds the next page to the list. New entries may have pushed known ones to that page, so entries that are
   * already in the list are skipped.
   */
  private appendPage(read: readonly Entry[], next: readonly Entry[]): readonly Entry[] {
    const hasMoved = this.isOutdated || this.isReloadRequested;
    if (!this.source.identity && !hasMoved) return [...read, ...next];
    const known = new Set(read.map((entry) => this.identify(entry)));
    return [...read, ...next.filter((entry) => !known.has(this.identify(entry)))];
  }

  private applyPages(
    read: readonly Entry[],
    pagesRead: number,
    { hasNext }: { readonly hasNext: boolean },
  ): void {
    this.failure = '';
    this.show(withRecentWrites(this.subject, read));
    this.pagesRead = pagesRead;
    this.hasNext = hasNext;
  }

  private show(entries: readonly Entry[]): void {
    // Reuse the search texts of entries that were already in the list.
    const known = new Map(this.entries.map((entry, index) => [entry, this.searchTexts[index]]));
    this.searchTexts = entries.map(
      (entry) => known.get(entry) ?? searchKey(this.source.searchText(entry)),
    );
    this.entries = entries;
  }
}
