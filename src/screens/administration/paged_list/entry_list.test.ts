/*
 * Tests how `EntryList` loads, reloads and changes its entries, using a fake server whose replies
 * are released one at a time. A typical test starts a request without awaiting it, calls `answer`
 * once for each reply needed, and then checks the list. Awaiting the request first would hang,
 * because nothing would release the reply. Setting `names` directly is a change that the list
 * isn't told about, while `change` also notifies it.
 */
import { reaction } from 'mobx';
import { beforeEach, expect, test } from 'vitest';
import { en } from '../../../i18n/en';
import { type FakePlatform, fakePlatform } from '../../../platform/fake/fake_platform';
import { setPlatform } from '../../../platform/platform';
import { EntryList, type EntryPage } from './entry_list';

const PAGE = 2;
let sources = 0;

/** A server that replies only when the test calls `answer`. */
class FakeSource {
  /** Unique, so that recent changes from other tests don't affect this list. */
  readonly kind = `names ${++sources}`;
  names: string[] = ['Ali', 'Sara', 'Nour', 'Karim', 'Huda'];
  failure = '';
  readPages: number[] = [];
  currentConnection: object | null = null;
  private waiting: (() => void)[] = [];
  private listener = () => {};

  roomNumber = () => '1';
  searchText = (name: string) => name;
  /**
   * The first word, so "Ali 1" and "Ali 2" are one person with different ids. The list itself
   * tells entries apart by their whole text.
   */
  person = (name: string) => name.split(' ')[0]!;
  connection = () => this.currentConnection;

  async read(page: number): Promise<EntryPage<string>> {
    this.readPages.push(page);
    // Taken before the wait, so a reply holds the names from the time of the request. `failure` is
    // read afterwards and can still be set while a request is pending.
    const entries = this.names.slice((page - 1) * PAGE, page * PAGE);
    const hasNext = this.names.length > page * PAGE;
    await new Promise<void>((resolve) => this.waiting.push(resolve));
    return this.failure ? { failure: this.failure } : { entries, hasNext };
  }

  onChange(listener: () => void): () => void {
    this.listener = listener;
    return () => {
      this.listener = () => {};
    };
  }

  change(names: string[]): void {
    this.names = names;
    this.listener();
  }

  async answer(times = 1): Promise<void> {
    for (let i = 0; i < times; i++) {
      this.waiting.shift()?.();
      // Lets the list handle the reply and send its next request before the loop goes on, so that
      // one call can answer several consecutive reads.
      await new Promise((resolve) => setTimeout(resolve));
    }
  }
}

let source: FakeSource;
let list: EntryList<string>;
let device: FakePlatform;

beforeEach(async () => {
  device = fakePlatform();
  setPlatform(device);
  source = new FakeSource();
  list = new EntryList(source);
});

test('loads a list page by page, and searches all loaded entries', async () => {
  list.follow();
  await source.answer();
  expect(list.entries).toEqual(['Ali', 'Sara']);
  void list.readNextPage();
  // The first call is still reading, so this one only sets a flag, and page 2 is requested once.
  void list.readNextPage();
  await source.answer();
  list.query = ' AR';
  expect(list.matches).toEqual(['Sara', 'Karim']);
  void list.readNextPage();
  await source.answer();
  expect(list.hasNext).toBe(false);
  await list.readNextPage();
  expect(source.readPages).toEqual([1, 2, 3]);
});

test('if the list changes during a reload, reloads all loaded pages once more', async () => {
  const stop = list.follow();
  await source.answer();
  void list.readNextPage();
  await source.answer();
  source.change(['Zaid', 'Ali', 'Sara']);
  // Arrives while the first reload is waiting for page 1, so both pages are read again afterwards:
  // four replies in all.
  source.change(['Zaid', 'Ali', 'Sara', 'Nour']);
  expect(list.entries).toHaveLength(4);
  await source.answer(4);
  expect(list.entries).toEqual(['Zaid', 'Ali', 'Sara', 'Nour']);
  expect(list.isReading).toBe(false);
  stop();
  source.change([]);
  expect(source.readPages).toEqual([1, 2, 1, 2, 1, 2]);
});

test('if the next page is requested during a reload, loads it afterwards', async () => {
  list.follow();
  await source.answer();
  // Like the screen, request the next page as soon as new entries appear while there is space for more.
  const stop = reaction(
    () => list.entries,
    () => queueMicrotask(() => void list.readNextPage()),
  );
  // The reaction calls `readNextPage` before the reload has ended, which only marks the page as
  // wanted. `refresh` then loads page 2, whose entries trigger the request for page 3.
  source.change([...source.names, 'Zaid']);
  await source.answer(3);
  expect(list.entries).toHaveLength(6);
  stop();
});

test('keeps the entries if a page fails to load, and can request it again', async () => {
  list.follow();
  await source.answer();
  source.failure = 'No connection';
  void list.readNextPage();
  await source.answer();
  // A failure leaves `pagesRead` and `hasNext` unchanged, so the same page can be requested again.
  expect(list).toMatchObject({ failure: 'No connection', entries: ['Ali', 'Sara'], hasNext: true });
  void list.refresh();
  await source.answer();
  expect(list).toMatchObject({ failure: 'No connection', entries: ['Ali', 'Sara'] });
  source.failure = '';
  void list.refresh();
  await source.answer();
  void list.readNextPage();
  await source.answer();
  expect(list).toMatchObject({ failure: '', entries: ['Ali', 'Sara', 'Nour', 'Karim'] });
});

test("an entry that moves to the next page between two requests isn't shown twice", async () => {
  source.names = Array.from({ length: 20 }, (_, i) => `Guest ${i}`);
  list.follow();
  await source.answer();
  for (let page = 2; page <= 9; page++) {
    // Six pages are loaded, too many for an automatic reload, so the list only becomes outdated.
    // Page 7 now holds Guest 9 and 10, which are known and skipped. Page 8 adds Guest 12, and page
    // 9 adds Guest 13 and 14: 15 entries in all.
    if (page === 7) source.change(['Zaid', 'Rami', 'Omar', ...source.names]);
    void list.readNextPage();
    await source.answer();
  }
  expect(list).toMatchObject({ isOutdated: true, hasNext: true });
  expect(list.entries).toEqual(source.names.slice(3, 18));
});

test("a long list isn't reloaded automatically, only when the user asks for it", async () => {
  source.names = Array.from({ length: 20 }, (_, i) => `Guest ${i}`);
  list.follow();
  await source.answer();
  for (let page = 2; page <= 6; page++) {
    void list.readNextPage();
    await source.answer();
  }
  source.change(['Zaid']);
  expect(list).toMatchObject({ isOutdated: true, isReading: false });
  expect(list.entries).toHaveLength(12);
  void list.refresh();
  await source.answer();
  expect(list).toMatchObject({ isOutdated: false, entries: ['Zaid'] });
});

test('an entry can be changed even if it has moved to another page in the meantime', async () => {
  list.follow();
  await source.answer();
  source.names = ['Zaid', 'Rami', ...source.names];
  const changed: string[] = [];
  const change = async (name: string) => {
    changed.push(name);
    return { status: 'done', reply: {} } as const;
  };
  await device.clock.advance(20_000);
  const changing = list.change('Sara', change);
  // One reply is for the reloaded page 1, the next for page 2, where Sara is now. The search goes
  // at most one page beyond those loaded before.
  await source.answer(3);
  expect(await changing).toMatchObject({ status: 'done' });
  await device.clock.advance(20_000);
  source.failure = 'busy';
  const failing = list.change('Sara', change);
  await source.answer(2);
  expect(await failing).toMatchObject({ status: 'refused', reason: 'busy' });
  expect(changed).toEqual(['Sara']);
});

test.each([
  ['the known id over the same connection', (connection: object) => connection, 'Ali 1', 1],
  ['the new id after a reconnect', () => ({}), 'Ali 2', 2],
  ['the new id if the connection is lost', () => null, 'Ali 2', 2],
])(
  'when the entry of a person is changed, the request contains %s',
  async (_, next, now, readCount) => {
    source.currentConnection = {};
    source.names = ['Ali 1'];
    list.follow();
    await source.answer();
    // Connections are compared by identity, so another empty object counts as a reconnect. Only
    // the same object lets the list skip the reload and use the id it has.
    source.currentConnection = next(source.currentConnection);
    source.names = ['Sara 1', 'Ali 2'];
    const changed: string[] = [];
    const changing = list.change('Ali 1', async (name) => {
      changed.push(name);
      return { status: 'done', reply: {} };
    });
    await source.answer(2);
    await changing;
    expect([changed, source.readPages.length]).toEqual([[now], readCount]);
  },
);

test('a dialog that was opened before a reload still changes the person it was opened for', async () => {
  source.currentConnection = {};
  source.names = ['Sara 1', 'Ali 2'];
  list.follow();
  await source.answer();
  // "Ali 1" isn't in the list, but "Ali 2" is the only entry of that person and is used instead.
  // The list is still fresh, so nothing is read and no `answer` is needed.
  const changed = await list.change('Ali 1', async (name) => ({ status: 'done', reply: { name } }));
  expect(changed).toMatchObject({ reply: { name: 'Ali 2' } });
});

test('if several entries have the same name, changes only the entry that the user opened', async () => {
  source.currentConnection = {};
  source.names = ['Ali 1', 'Sara 2', 'Ali 3'];
  list.follow();
  await source.answer();
  const change = (entry: string) =>
    list.change(entry, async (now) => ({ status: 'done', reply: { now } }));
  const changing = change('Ali 3');
  await source.answer();
  expect(await changing).toMatchObject({ reply: { now: 'Ali 3' } });
  // Two entries belong to Ali by now and neither is "Ali 4", so the change is refused.
  expect(await change('Ali 4')).toMatchObject({ reason: en.entry_gone });

  // Deleting compares whole entries, not persons, so "Ali 1" stays. The fake server still sends
  // "Ali 3", which the remembered deletion removes again.
  void list.delete(['Ali 3'], Promise.resolve({ status: 'done', reply: {} }));
  await source.answer(2);
  expect(list.entries).toEqual(['Ali 1', 'Sara 2']);
});

test('a change counts as successful as soon as the list shows it, even without a reply', async () => {
  list.follow();
  await source.answer();
  const deleting = list.delete(['Ali'], new Promise(() => {}));
  source.change(['Sara']);
  await source.answer();
  expect(await deleting).toMatchObject({ status: 'done' });
});

test.each([
  ['done', ['Sara']],
  ['unanswered', ['Ali', 'Sara']],
])(
  'if the reply is lost, checks in the reloaded list whether an entry was deleted: %s',
  async (status, names) => {
    list.follow();
    await source.answer();
    const deleting = list.delete(['Ali'], Promise.resolve({ status: 'unanswered' }));
    // The list isn't notified, so it learns the new state only from the reload that follows the
    // lost reply.
    source.names = names;
    await source.answer(2);
    expect(await deleting).toMatchObject({ status });
    expect(list.entries).toEqual(names);
  },
);

test('a change stays visible while the server still sends the old list, but only for a short time', async () => {
  list.follow();
  await source.answer();
  // The last function may run on entries that already include Zaid, so it must not add him twice.
  const adding = list.resolveUnanswered(
    Promise.resolve({ status: 'done', reply: {} }),
    (names) => names.includes('Zaid'),
    (names) => (names.includes('Zaid') ? names : ['Zaid', ...names]),
  );
  await adding;
  await list.delete(['Ali'], Promise.resolve({ status: 'done', reply: {} }));
  await source.answer(2);
  expect(list.entries).toEqual(['Zaid', 'Sara']);
  // Recent changes are remembered by kind and room number, not by list, so a new list about the
  // same room shows them too.
  const reopened = new EntryList(source);
  void reopened.refresh();
  await source.answer();
  expect(reopened.entries).toEqual(['Zaid', 'Sara']);
  await device.clock.advance(10_000);
  // Nothing here calls `refresh`. The followed list reloads itself once the remembered changes
  // expire.
  await source.answer(2);
  expect(list.entries).toEqual(['Ali', 'Sara']);
});

test('shows two identical entries separately, even if they are on different pages', async () => {
  source.names = ['Ali', 'Sara', 'Sara'];
  list.follow();
  await source.answer();
  void list.readNextPage();
  await source.answer();
  expect(list.entries).toEqual(['Ali', 'Sara', 'Sara']);
});

test.each([
  ['nothing', []],
  ['the same page', ['Ali', 'Sara']],
])(
  'stops loading pages if the server sends %s but keeps announcing another page',
  async (_, names) => {
    // Replies at once, without `answer`. An empty page 1 ends the list after one read, a repeated
    // page 2 after two, and later calls read nothing.
    source.read = async (page) => {
      source.readPages.push(page);
      return { entries: names, hasNext: true };
    };
    await list.refresh();
    for (let times = 0; times < 5; times++) await list.readNextPage();
    expect(list).toMatchObject({ entries: names, hasNext: false });
    expect(source.readPages.length).toBeLessThan(3);
  },
);
