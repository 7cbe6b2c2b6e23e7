/*
 * Runs the gateway's picture endpoint against a local HTTP site and a temporary cache folder, both
 * set up anew before each test. `open` starts a gateway on that folder and returns a function that
 * fetches a path of the site through it. The site notes the paths it is asked for in
 * `requestedPaths`, so that list tells a download from a cached reply. Opening a second gateway in
 * a test acts as a restart: it finds the files of the first one, but not its memory of downloads
 * and failures.
 */
import { statSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rm, utimes, writeFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanUp, openGateway, startHttp } from './testing';
import { createPng } from './testing_picture';

const PNG = createPng(1);

let directory: string;
let requestedPaths: string[];
let api: string;
/** Replaces the site's usual reply. */
let customReply: ((response: ServerResponse) => void) | undefined;

beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), 'pictures-'));
  requestedPaths = [];
  customReply = undefined;
  api = await startHttp((request, response) => {
    const path = request.url!;
    requestedPaths.push(path);
    // Sent even with HTML and SVG bodies, so a correct type in the gateway's reply must come from
    // the bytes.
    response.setHeader('content-type', 'image/png');
    if (customReply) customReply(response);
    else if (path === '/page.png') response.end('<html><script>alert(1)</script>');
    else if (path === '/none.png') response.writeHead(404).end(PNG);
    else setTimeout(() => response.end(PNG), 20);
  });
});

afterEach(async () => {
  await cleanUp();
  // `force` matters because one test has already deleted the folder itself.
  await rm(directory, { recursive: true, force: true });
});

async function open(pictureBytes?: number) {
  // The test site counts as the service, so its pictures stay fresh for 10 minutes instead of 24
  // hours, and it may serve SVGs.
  const gateway = await openGateway({ serviceUrl: api, pictureDirectory: directory, pictureBytes });
  return (path: string) => fetch(`${gateway}/picture?url=${encodeURIComponent(api + path)}`);
}

test('downloads a picture only once, even for concurrent requests', async () => {
  const picture = await open();
  // The site's 20 ms delay lets the second request join the first one's download. The third comes
  // after it and is answered from the cache.
  const replies = await Promise.all([picture('/a.png'), picture('/a.png')]);
  replies.push(await picture('/a.png'));
  for (const reply of replies) {
    expect(reply.headers.get('content-type')).toBe('image/png');
    expect(Buffer.from(await reply.arrayBuffer())).toEqual(PNG);
  }
  expect(requestedPaths).toEqual(['/a.png']);
});

test('serves SVGs from the service', async () => {
  const picture = await open();
  customReply = (response) => response.end('<svg xmlns="http://www.w3.org/2000/svg"/>');
  expect((await picture('/a.svg')).headers.get('content-type')).toBe('image/svg+xml');
});

test('rejects files that are not pictures, and does not retry a failed download immediately', async () => {
  const picture = await open();
  // The second round falls within the 60 seconds for which a failure is remembered, so it doesn't
  // reach the site. `/none.png` has a valid picture as its body, but the status 404 must decide.
  for (const path of ['/page.png', '/none.png', '/page.png', '/none.png']) {
    const reply = await picture(path);
    expect(reply.ok).toBe(false);
    expect(await reply.text()).not.toContain('script');
  }
  expect(requestedPaths).toEqual(['/page.png', '/none.png']);
});

test.each([
  [500, true],
  [403, false],
  [404, false],
  [410, false],
])(
  'serves the cached copy if the service fails, but not if the picture no longer exists (status %i: %s)',
  async (status, isShown) => {
    const picture = await open();
    await (await picture('/a.png')).arrayBuffer();
    const [file = ''] = await readdir(directory);
    // In seconds, as `utimes` expects. 15 minutes exceed the 10 for which a service picture is
    // fresh, so the restarted gateway has to ask again.
    const quarterOfAnHourAgo = Date.now() / 1000 - 15 * 60;
    await utimes(join(directory, file), quarterOfAnHourAgo, quarterOfAnHourAgo);
    customReply = (response) => response.writeHead(status).end();

    const restarted = await open();
    // The first request asks the site, the second meets the remembered failure. After a 500 both
    // fall back to the old copy; after 403, 404 or 410 that copy has been removed, so both fail.
    for (const _ of ['asks', 'remembers']) expect((await restarted('/a.png')).ok).toBe(isShown);
    expect(requestedPaths).toEqual(['/a.png', '/a.png']);
  },
);

test('rejects a picture that would take too much memory, even if an older version is cached', async () => {
  const picture = await open();
  await (await picture('/a.png')).arrayBuffer();
  const [file = ''] = await readdir(directory);
  await utimes(join(directory, file), 0, 0);
  customReply = (response) => response.end(createPng(16_000));

  const restarted = await open();
  for (const _ of ['asks', 'remembers']) {
    // A failed refresh would normally bring back the old copy. Here the size check removes it
    // before throwing, so the error reaches the client both times.
    expect(await (await restarted('/a.png')).json()).toMatchObject({ kind: 'limit' });
  }
});

test('evicts the least recently used picture, even after a restart', async () => {
  const files = () => readdir(directory);
  const use = async (picture: Awaited<ReturnType<typeof open>>, paths: string[]) => {
    for (const path of paths) await (await picture(path)).arrayBuffer();
  };
  // Each picture takes up a whole disk block, however small it is.
  const limit = 2 * 4096;
  // There is room for two pictures. The second use of `/a` leaves `/b` as the oldest, so `/c`
  // evicts `/b`, and the last `/a` needs no download.
  await use(await open(limit), ['/a', '/b', '/a', '/c', '/a']);
  expect(requestedPaths).toEqual(['/a', '/b', '/c']);
  // Waits for the evicted file to disappear, so that the next gateway starts with just `/a` and
  // `/c`.
  await vi.waitFor(async () => expect(await files()).toHaveLength(2));

  // `/a` was used last before the restart, so `/d` evicts `/c`. `/a` is still cached, and `/c`
  // must be downloaded again.
  await use(await open(limit), ['/d', '/a', '/c']);
  expect(requestedPaths).toEqual(['/a', '/b', '/c', '/d', '/c']);
  await vi.waitFor(async () => expect(await files()).toHaveLength(2));
});

test("one client's endless downloads do not use up the space for other clients' pictures", async () => {
  const gateway = await openGateway({
    serviceUrl: api,
    publicOrigins: ['https://chat.test'],
    pictureDirectory: directory,
    pictureBytes: 3_000_000,
  });
  // The gateway believes this header because `publicOrigins` is set and the test connects from
  // loopback. That lets one process act as two clients in different subnets.
  const fetchFrom = (client: string) => (path: string) =>
    fetch(`${gateway}/picture?url=${encodeURIComponent(api + path)}`, {
      headers: { 'x-forwarded-for': client },
    });
  const [fetchAsAttacker, fetchAsOther] = [fetchFrom('192.0.2.1'), fetchFrom('198.51.100.1')];
  await (await fetchAsOther('/old')).arrayBuffer();
  const storedBytes = async () => {
    const sizes = (await readdir(directory)).map((file) => statSync(join(directory, file)).size);
    return sizes.reduce((sum, size) => sum + size, 0);
  };

  const openReplies: ServerResponse[] = [];
  customReply = (response) => {
    openReplies.push(response);
    // Never ends the reply, so the download stays unfinished and keeps its 2 MB until the response
    // is destroyed.
    response.write(Buffer.concat([PNG, Buffer.alloc(2_000_000)]));
  };
  const replies = ['/1', '/2', '/3', '/4', '/5'].map(fetchAsAttacker);
  // Four downloads come to about 8 MB, so passing 10 MB means that all five have been written.
  // Only then is the sixth sure to meet the limit.
  await vi.waitFor(async () => expect(await storedBytes()).toBeGreaterThan(10_000_000));
  expect(await (await fetchAsAttacker('/6')).json()).toMatchObject({ kind: 'limit' });

  customReply = (response) =>
    setTimeout(() => response.end(Buffer.concat([PNG, Buffer.alloc(2_000_000)])), 50);
  // If the second client joins the first one's download, it receives that client's
  // `TooManyPictures` error. `loadOnce` then starts over for the second client, whose own limit
  // isn't used up.
  const both = await Promise.all([fetchAsAttacker('/new'), fetchAsOther('/new')]);
  expect(both.map(({ ok }) => ok)).toEqual([false, true]);
  await (await fetchAsOther('/old')).arrayBuffer();
  // `/old` and the 2 MB of `/new` fit into the 3 MB cache together, so neither `/new` nor the
  // unfinished downloads may have displaced `/old`.
  expect(requestedPaths.filter((path) => path === '/old')).toHaveLength(1);

  // Other clients get a picture without delay, even while the attacker's requests for it are rejected.
  const popularReplies = [...Array(20).fill(fetchAsAttacker), fetchAsOther].map((ask) =>
    ask('/popular'),
  );
  expect((await popularReplies.at(-1))!.ok).toBe(true);
  // One download is shared by the 20 rejected requests, and one is made for the other client.
  expect(requestedPaths.filter((path) => path === '/popular')).toHaveLength(2);

  for (const response of openReplies) response.destroy();
  await Promise.all(replies);
  // Ending the downloads frees the client's space. `/6` was rejected moments ago, but a
  // `TooManyPictures` failure isn't remembered, so it can succeed now.
  expect((await fetchAsAttacker('/6')).ok).toBe(true);
});

test('a damaged or unknown file in the cache does not affect other pictures', async () => {
  const picture = await open();
  await (await picture('/damaged')).arrayBuffer();
  // Read before `/whole` is fetched, while the folder's one file must be that of `/damaged`.
  const [damaged = ''] = await readdir(directory);
  await (await picture('/whole')).arrayBuffer();
  await writeFile(join(directory, damaged), '<script>alert(1)</script>');
  await mkdir(join(directory, 'folder'));
  await writeFile(join(directory, 'being-written'), '');
  // Equal to `being-written` except for its age, which alone decides that this file is deleted and
  // the other kept.
  await writeFile(join(directory, 'abandoned'), '');
  await utimes(join(directory, 'abandoned'), 0, 0);

  const restarted = await open();
  for (const path of ['/whole', '/damaged']) {
    const reply = await restarted(path);
    expect(Buffer.from(await reply.arrayBuffer())).toEqual(PNG);
  }
  expect(requestedPaths).toEqual(['/damaged', '/whole', '/damaged']);
  const remainingFiles = await readdir(directory);
  expect(remainingFiles).toEqual(expect.arrayContaining(['being-written', 'folder']));
  expect(remainingFiles).not.toContain('abandoned');
});

test('logs once if pictures cannot be saved, but not if downloads fail', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const picture = await open();
  customReply = (response) => {
    // Announces 100 bytes but sends 4 before the connection breaks, which makes the download fail
    // halfway.
    response.writeHead(200, { 'content-length': 100 }).write('half');
    setTimeout(() => response.destroy(), 20);
  };
  expect((await picture('/broken.png')).ok).toBe(false);
  customReply = undefined;
  expect((await picture('/page.png')).ok).toBe(false);
  expect(log).not.toHaveBeenCalled();

  await rm(directory, { recursive: true });
  for (const path of ['/a.png', '/b.png']) expect((await picture(path)).ok).toBe(false);
  // Two pictures failed to save, but there is one message. The pattern allows no slash after
  // `ENOENT`, so the message may name the folder but not the path of a file.
  expect(log.mock.calls).toEqual([[expect.stringMatching(`${directory}: ENOENT: [^/]*$`)]]);
});

test("aborted requests count towards the client's limit until the download ends", async () => {
  const neverReply = vi.fn();
  const serviceUrl = await startHttp(neverReply);
  const gateway = await openGateway({ serviceUrl, pictureDirectory: directory, maxOpen: 4 });
  const ask = (path: string, signal?: AbortSignal) =>
    fetch(`${gateway}/picture?url=${encodeURIComponent(serviceUrl + path)}`, { signal });
  for (const path of ['/a', '/b']) {
    const leave = new AbortController();
    // The handler is attached at once, so the abort yields a value instead of an unhandled
    // rejection.
    const aborted = ask(path, leave.signal).catch(() => 'gone');
    // Aborting before the request has reached the service could prevent the download, and then
    // nothing would count towards the limit.
    await vi.waitFor(() => expect(neverReply.mock.lastCall?.[0].url).toBe(path));
    leave.abort();
    expect(await aborted).toBe('gone');
  }
  expect(await (await ask('/c')).json()).toMatchObject({ kind: 'limit' });
});
