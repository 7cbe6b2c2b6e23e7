import { makeAutoObservable, observableRef, when } from 'mobx';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { timeSince } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { addRecentWrite, type Write, withRecentWrites } from '../../../remote/optimistic_value';
import { localRefusal, type Outcome, resolveUnanswered } from '../../../remote/outcome';
import { searchKey } from '../../../text/search_key';

export type EntryPage<Entry> =
  | { readonly entries: readonly Entry[]; readonly hasNext: boolean }
  /** Why the page couldn't be read, as text for the user. */
  | { readonly failure: string };

/** Entries under a common heading, which shows how many there are. */
export interface EntryGroup<Entry> {
  readonly title: TranslationKey;
  /** Shown if the group is empty; without this text, an empty group is left out. */
  readonly none?: TranslationKey;
  /** Whether an entry belongs to the group; by default, all do. */
  readonly has?: (entry: Entry) => boolean;
}

/** Where a list gets its entries from. */
export interface EntrySource<Entry> {
  /** Identifies the list among those of its room. */
  readonly kind: string;
  /** Without groups, the entries are shown in one list without a count, since more pages may follow. */
  readonly groups?: readonly EntryGroup<Entry>[];
  /** The room that the entries are about. */
  roomNumber(): string;
  /** Reads a page; the first one has the number 1. */
  read(page: number): Promise<EntryPage<Entry>>;
  /** Calls the listener whenever the entries may have changed. Returns a function that stops this. */
  onChange(listener: () => void): () => void;
  /** Everything that a search compares. */
  searchText(entry: Entry): string;
  /** A unique key of the entry. Without it, two entries may be equal. */
  identity?(entry: Entry): string;
  /** Whom the entry is about. For lists whose ids the server may assign again after a restart. */
  person?(entry: Entry): string;
  /**
   * The connection over which the list is read. While it stays the same, the server hasn't restarted;
   * without this function, that is unknown.
   */
  connection?(): object | null;
  /**
   * Requests new data, if `read` returns only what was last received. Resolves with the reason for a
   * failure, or "".
   */
  reload?(): Promise<string>;
}

/** Longer lists are reloaded only at the user's request: a busy room would reload them all the time. */
const MAX_RELOADED_PAGES = 5;
/** A list that was read over the same connection counts as up to date for this long. */
const MAX_AGE_MS = 20_000;

/** A list on the server, which is read page by page, searched here, and kept up to date. */
export class EntryList<Entry, Source extends EntrySource<Entry> = EntrySource<Entry>> {
  query = '';
  isReading = false;
  hasNext = false;
  /** Whether there are changes that aren't shown yet. */
  isOutdated = false;
  /** Why the last read failed, "" if it didn't. */
  failure = '';
  entries: readonly Entry[] = [];
  /** What a search compares in each entry. */
  private searchTexts: readonly string[] = [];
  private readAt = Number.NEGATIVE_INFINITY;
  private readConnection: object | null = null;
  private pagesRead = 0;
  /** Identifies the content of the page that was read last. */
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

  /** Reads the list and keeps it up to date while it is shown. Returns a function that stops this. */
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

  /** Reloads the pages that are shown, and once more if another refresh is requested in the meantime. */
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

  /** Reads the next page, if there is one, after the current read has finished. */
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
   * Changes the current version of an entry. A restarted server may have assigned new ids while the
   * user had the entry open: then only an entry about the same person can be the right one. The change
   * is refused if there are several of them, or if there were several before.
   */
  async change(entry: Entry, request: (now: Entry) => Promise<Outcome>): Promise<Outcome> {
    const { pagesRead } = this;
    const isOneOfSeveral = this.entriesOfSamePerson(entry).length > 1;
    const failure = this.isFresh() ? '' : await this.reload();
    if (failure) return localRefusal(failure);
    // New entries may have moved this one to a later page.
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

  /** Resolves with the reason for a failure, or "". */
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
   * The outcome of a change, as soon as the reply arrives or `isDone` finds the change in the list. If
   * the reply is lost, the list is reloaded. A successful change shows immediately, as `write` applies
   * it, and until the server sends it, too.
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

  /** The same for deleting entries, which disappear from the list immediately. */
  delete(deleted: readonly Entry[], request: Promise<Outcome>): Promise<Outcome> {
    const identities = new Set(deleted.map((entry) => this.identify(entry)));
    const isKept = (entry: Entry) => !identities.has(this.identify(entry));
    return this.resolveUnanswered(
      request,
      (entries) => entries.every(isKept),
      (entries) => entries.filter(isKept),
    );
  }

  /** The key by which the entry is found after a reload. */
  identify(entry: Entry): string {
    return this.source.identity?.(entry) ?? this.source.searchText(entry);
  }

  private get subject(): string {
    return `${this.source.kind} of ${this.source.roomNumber()}`;
  }

  /** The current entries; null if the server doesn't send them. */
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

  /** An empty or repeated page means the end of the list, whatever the server says. */
  private async readPage(number: number): Promise<EntryPage<Entry>> {
    const page = await this.source.read(number);
    if ('failure' in page) return page;
    const pageKey = page.entries.map((entry) => this.identify(entry)).join('\n\n');
    const isNew = page.entries.length > 0 && (number === 1 || pageKey !== this.lastPageKey);
    this.lastPageKey = pageKey;
    return isNew ? page : { entries: [], hasNext: false };
  }

  /** New entries may have moved known ones to the next page, where they are skipped. */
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
    // Entries that were already there keep their texts.
    const known = new Map(this.entries.map((entry, index) => [entry, this.searchTexts[index]]));
    this.searchTexts = entries.map(
      (entry) => known.get(entry) ?? searchKey(this.source.searchText(entry)),
    );
    this.entries = entries;
  }
}
