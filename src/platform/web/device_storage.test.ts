/*
 * Checks `WebDeviceStorage` against an IndexedDB kept in memory. Further instances play the other
 * tabs and the next start: they share the database, but each has its own cache of areas. The later
 * tests replace parts of `crypto.subtle`, the timers or `indexedDB` itself, to see that hanging or
 * blocked storage leaves the app with areas that still work in memory. Entries stay in the
 * database from one test to the next, so the tests mostly use area names of their own.
 */
import 'fake-indexeddb/auto';
import { openDB } from 'idb';
import { expect, test, vi } from 'vitest';
import { WebDeviceStorage } from './device_storage';

test('written values can be read immediately, after a restart, and in other tabs', async () => {
  const [here, otherTab] = [new WebDeviceStorage(), new WebDeviceStorage()];
  const [area, sameArea] = [await here.open('a'), await otherTab.open('a')];
  expect(await here.open('a')).toBe(area);
  const list = [1, { x: 'ي' }];
  const written = area.write('list', list);
  expect(area.read('list')).toEqual(list);
  await Promise.all([written, area.write('gone', true), area.remove('gone')]);
  // The other tab learns only the key from a broadcast and then reads the value from the database,
  // so the value arrives some time after the write has finished.
  await vi.waitFor(() => expect(sameArea.read('list')).toEqual(list));

  // Both tabs open the area before the write, so the other tab's copy starts without the key.
  const [secret, cached] = [await here.openEncrypted('a'), await otherTab.openEncrypted('a')];
  await secret.write('key', 1);
  // The other tab hasn't been notified of the new value yet.
  expect(cached.read('key')).toBeUndefined();
  expect((await otherTab.openEncrypted('a', { reload: true })).read('key')).toBe(1);

  const nextStart = await new WebDeviceStorage().open('a');
  expect(nextStart.read('list')).toEqual(list);
  expect(nextStart.read('gone')).toBeUndefined();
  // The name "ab" starts with "a", so this fails if areas are selected by prefix instead of by
  // their whole name.
  expect((await here.open('ab')).read('list')).toBeUndefined();
});

test('encrypted values survive a restart, and are never saved as plain text', async () => {
  const secrets = await new WebDeviceStorage().openEncrypted('account');
  // The last of several writes wins, however long each takes to encrypt.
  await Promise.all([
    secrets.write('password', 'x'.repeat(1_000_000)),
    secrets.write('password', 'open sesame'),
  ]);
  const nextStart = await new WebDeviceStorage().openEncrypted('account');
  expect(nextStart.read('password')).toBe('open sesame');

  const database = await openDB('kestro');
  // A shorter array sorts before a longer one that begins with the same elements, so the first
  // entry from this bound on is the account's password.
  const [entry] = await database.getAll('entries', IDBKeyRange.lowerBound(['secret/account']));
  expect(new TextDecoder().decode(entry.sealed)).not.toContain('sesame');
  const [key] = await database.getAll('keys');
  // The key must be usable only through the browser's crypto functions, without revealing its
  // bytes to whoever reads the database.
  await expect(crypto.subtle.exportKey('raw', key)).rejects.toThrow();
});

/** The real timer function, for use while `setTimeout` is faked. */
const realTimer = setTimeout;

/** Advances the fake timers until the promise settles. Real time passes, too, because encryption needs it. */
async function advanceUntilSettled<Result>(work: Promise<Result>): Promise<Result> {
  let isOver = false;
  const end = () => {
    isOver = true;
  };
  // Handling both outcomes ends the loop on a rejection, too. The caller still gets that
  // rejection, from the returned promise.
  work.then(end, end);
  while (!isOver) {
    vi.advanceTimersByTime(20);
    await new Promise((resolve) => realTimer(resolve, 1));
  }
  return work;
}

test('a storage request that never completes delays the app and later requests only briefly', async () => {
  const [storage, otherTab] = [new WebDeviceStorage(), new WebDeviceStorage()];
  await (await storage.openEncrypted('b')).write('key', 1);
  // Now the database contains 2, while the first instance opened its area when the value was 1.
  await (await otherTab.openEncrypted('b')).write('key', 2);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const never = () => new Promise<never>(() => {});
  vi.spyOn(crypto.subtle, 'decrypt').mockImplementationOnce(never);
  const unanswered = await advanceUntilSettled(storage.openEncrypted('b', { reload: true }));
  // The hanging decryption leads to an empty area in memory. It takes the place of the cached one,
  // so the next reload has to load again to find the 2.
  expect([unanswered.read('key'), unanswered.isPersistent]).toEqual([undefined, false]);
  const area = await storage.openEncrypted('b', { reload: true });
  expect(area.read('key')).toBe(2);

  vi.spyOn(crypto.subtle, 'encrypt').mockImplementationOnce(never);
  // Only the first encryption hangs. The second write must be saved although it was requested
  // after the one that fails.
  const [lost, kept] = [area.write('key', 3), area.write('other', 4)];
  await advanceUntilSettled(kept);
  await expect(advanceUntilSettled(lost)).rejects.toThrow();
  expect((await new WebDeviceStorage().openEncrypted('b')).read('other')).toBe(4);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("if the device's storage doesn't respond, only the first access waits for the long timeout", async () => {
  const cached = new WebDeviceStorage();
  for (const name of ['c', 'd', 'e']) await (await cached.openEncrypted(name)).write('key', 1);
  // `performance` is faked as well, so the duration measured below is that of the advanced timers,
  // not of the real time spent waiting.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const decrypt = vi.spyOn(crypto.subtle, 'decrypt').mockReturnValue(new Promise(() => {}));
  const storage = new WebDeviceStorage();
  const start = performance.now();
  for (const name of ['c', 'd']) await advanceUntilSettled(storage.openEncrypted(name));
  expect(performance.now() - start).toBeLessThan(12_000);
  decrypt.mockRestore();
  // Once decryption works again, the same instance must be able to open an area it hasn't tried
  // before.
  expect((await storage.openEncrypted('e')).read('key')).toBe(1);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("if the browser can't save anything, values last until the app is closed", async () => {
  vi.stubGlobal('indexedDB', {
    open() {
      throw new DOMException('Storage is blocked', 'SecurityError');
    },
  });
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const area = await new WebDeviceStorage().openEncrypted('a');
  await area.write('key', 1);
  expect([area.read('key'), area.isPersistent]).toEqual([1, false]);
  expect(warned).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});
