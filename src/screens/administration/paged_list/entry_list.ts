import { makeAutoObservable, observableRef, when } from 'mobx';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { timeSince } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { addRecentWrite, type Write, withRecentWrites } from '../../../remote/optimistic_value';
import { type Outcome, refusedFor, resolveUnanswered } from '../../../remote/outcome';
import { searchKey } from '../../../text/search_key';

export type EntryPage<Entry> =
  | { readonly entries: readonly Entry[]; readonly hasNext: boolean }
  /** Why there is none, in words for the user. */
  | { readonly failure: string };

/** Entries that stand together, under how many they are. */
export interface EntryGroup<Entry> {
  readonly title: TranslationKey;
  /** What stands there when it has none; without it the group is left out. */
  readonly none?: TranslationKey;
  /** Without it all belong to it. */
  readonly has?: (entry: Entry) => boolean;
}

/** Where the entries of a list come from. */
export interface EntrySource<Entry> {
  /** Tells the list from the others of its room. */
  readonly kind: string;
  /** Without them the entries stand in one list, uncounted: more may come page by page. */
  readonly groups?: readonly EntryGroup<Entry>[];
  /** Of the room that the entries are about. */
  roomNumber(): string;
  /** Pages count from 1. */
  read(page: number): Promise<EntryPage<Entry>>;
  /** Calls whenever somebody may have changed the entries; returns the function that ends this. */
  onChange(listener: () => void): () => void;
  /** All that a search looks at. */
  searchText(entry: Entry): string;
  /** What tells an entry from all others. Without it two of them may well be equal. */
  identity?(entry: Entry): string;
  /** Whom the entry is about, in a list whose entries the server numbers, maybe anew after a restart. */
  person?(entry: Entry): string;
  /** Over what it is read: while that stands, the server hasn't been restarted. Without it nobody knows. */
  connection?(): object | null;
  /** Where `read` has only what the server told last: asks it anew. Resolves with why it didn't tell, "" if it did. */
  renew?(): Promise<string>;
}

/** Longer lists are read anew only when the user asks, lest a busy room read them all the time. */
const MAX_RELOADED_PAGES = 5;
/** For so long a list that was read over the same connection needs no other look. */
const MAX_AGE_MS = 20_000;

/** A list that the server keeps: read page by page, searched here, and kept up to date. */
export class EntryList<Entry, Source extends EntrySource<Entry> = EntrySource<Entry>> {
  query = '';
  isReading = false;
  hasNext = false;
  /** There is something new that is not shown yet. */
  isOutdated = false;
  /** Why the last reading came to nothing, "" when it did not. */
  failure = '';
  entries: readonly Entry[] = [];
  /** What the search looks at in each of them. */
  private searchTexts: readonly string[] = [];
  private readAt = Number.NEGATIVE_INFINITY;
  private readConnection: object | null = null;
  private pagesRead = 0;
  /** What the page read last holds. */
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

  get found(): readonly Entry[] {
    const searchText = searchKey(this.query);
    const { entries, searchTexts } = this;
    return searchText
      ? entries.filter((_, index) => searchTexts[index]?.includes(searchText))
      : entries;
  }

  /** Reads the list and follows its changes while somebody looks; returns the function that ends this. */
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

  /** Reads anew what is shown, once more if somebody asks for it meanwhile. */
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
    if (this.isNextPageRequested) await this.readOn();
  }

  /** Reads the next page, if there is one, after what is being read now. */
  async readOn(): Promise<void> {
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
   * Has an entry changed, as it is by now. A server that was restarted may have numbered them anew while the user
   * had this one before them: then it is the only one about the same person, or nobody knows which. Nor does anybody
   * where one of several is left.
   */
  async change(entry: Entry, request: (now: Entry) => Promise<Outcome>): Promise<Outcome> {
    const { pagesRead } = this;
    const isOneOfSeveral = this.entriesOfSamePerson(entry).length > 1;
    const failure = this.isFresh() ? '' : await this.reload();
    if (failure) return refusedFor(failure);
    // Others may have come before it.
    while (!this.findCurrent(entry) && this.hasNext && this.pagesRead <= pagesRead) {
      await this.readOn();
      await when(() => !this.isReading);
      if (this.failure) return refusedFor(this.failure);
    }
    const candidates = this.entriesOfSamePerson(entry);
    const isUnambiguous = candidates.length === 1 && !isOneOfSeveral;
    const now = this.findCurrent(entry) ?? (isUnambiguous ? candidates[0] : undefined);
    return now ? request(now) : refusedFor(tr('entry_gone'));
  }

  private isFresh(): boolean {
    const { readConnection, readAt } = this;
    const isSameConnection =
      readConnection !== null && readConnection === this.source.connection?.();
    return isSameConnection && timeSince(platform.clock, readAt) < MAX_AGE_MS;
  }

  /** Resolves with why the server didn't tell, "" if it did. */
  private async reload(): Promise<string> {
    return (await this.source.renew?.()) || ((await this.refreshedEntries()) ? '' : this.failure);
  }

  private findCurrent(entry: Entry): Entry | undefined {
    return this.entries.find((one) => this.identify(one) === this.identify(entry));
  }

  private entriesOfSamePerson(entry: Entry): readonly Entry[] {
    const personOf = (one: Entry) => this.source.person?.(one) ?? this.identify(one);
    return this.entries.filter((one) => personOf(one) === personOf(entry));
  }

  /**
   * What became of a change that the user has asked for: the answer tells, or the list itself, in which
   * `isDone` looks for the change. Where no answer came, the list is read anew. What was done shows at once,
   * as `write` puts it into the list, and until the server tells it too.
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
    const answer = await Promise.race([request, change]);
    stop();
    const outcome = await resolveUnanswered(answer, () => this.refreshedEntries(), isDone);
    if (outcome.status === 'done') {
      addRecentWrite(this.subject, write, () => this.isFollowed && void this.refresh());
      this.show(write(this.entries));
      void this.refresh();
    }
    return outcome;
  }

  /** The same for the deletion of entries, which leave the list at once. */
  delete(deleted: readonly Entry[], request: Promise<Outcome>): Promise<Outcome> {
    const identities = new Set(deleted.map((entry) => this.identify(entry)));
    const isKept = (entry: Entry) => !identities.has(this.identify(entry));
    return this.resolveUnanswered(
      request,
      (entries) => entries.every(isKept),
      (entries) => entries.filter(isKept),
    );
  }

  /** What it is known by when the list is read again. */
  identify(entry: Entry): string {
    return this.source.identity?.(entry) ?? this.source.searchText(entry);
  }

  private get subject(): string {
    return `${this.source.kind} of ${this.source.roomNumber()}`;
  }

  /** What there is now; null where the server doesn't tell. */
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

  /** A server that sends nothing, or the same page again, has reached the end whatever it says. */
  private async readPage(number: number): Promise<EntryPage<Entry>> {
    const page = await this.source.read(number);
    if ('failure' in page) return page;
    const pageKey = page.entries.map((entry) => this.identify(entry)).join('\n\n');
    const isNew = page.entries.length > 0 && (number === 1 || pageKey !== this.lastPageKey);
    this.lastPageKey = pageKey;
    return isNew ? page : { entries: [], hasNext: false };
  }

  /** What came into the list since the last page was read has moved some of it onto the next one. */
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
    // What was there has its text already.
    const known = new Map(this.entries.map((entry, index) => [entry, this.searchTexts[index]]));
    this.searchTexts = entries.map(
      (entry) => known.get(entry) ?? searchKey(this.source.searchText(entry)),
    );
    this.entries = entries;
  }
}
