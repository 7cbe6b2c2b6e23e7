/*
 * Runs the gateway against a fake web, by replacing DNS lookups and outgoing HTTP requests in this
 * process. A name is resolved from `names`, the gateway picks an address, and the replaced
 * `request` records it before it connects. Connections to `SITE` are diverted to a child process,
 * and all others go where they were meant to. The tests can therefore check both the reply and
 * which addresses the gateway tried to reach.
 */
import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import type { RequestOptions } from 'node:http';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { cleanUp, openGateway, startHttp } from './testing';
import { createPng } from './testing_picture';

/** A fake web: `SITE` is the address of its only site, and `names` are its DNS records. */
const SITE = '93.184.215.14';
/**
 * A name may have several addresses: for both.test, the gateway has to pass over the private one
 * and use the second. Names that aren't listed fail like a name without records.
 */
const names: Record<string, string[]> = {
  'pictures.test': [SITE],
  'elsewhere.test': [SITE],
  'both.test': ['10.0.0.1', SITE],
  'neighbour.test': ['10.0.0.1'],
  'gateway.test': ['127.0.0.1'],
};
let site: ChildProcess;
let sitePort: number;
const connectedAddresses: string[] = [];

function noAddress(): never {
  throw Object.assign(new Error('No address'), { code: 'ENODATA' });
}

// Vitest moves this call above the imports, so the gateway's modules get the replacement as well.
// `names` is read only during a lookup, when it has long been set.
vi.mock(import('node:dns/promises'), async (importOriginal) => {
  const actual = await importOriginal();
  class Resolver extends actual.Resolver {
    override resolve4 = (async (name: string) => names[name] ?? noAddress()) as never;
    /**
     * No name has an IPv6 address, so the IPv4 records alone decide.
     */
    override resolve6 = async () => noAddress();
  }
  return { ...actual, Resolver };
});

vi.mock(import('node:http'), async (importOriginal) => {
  const actual = await importOriginal();
  const request = (url: URL, options: RequestOptions) => {
    let address = '';
    // The lookup has to call back at once, since the address is read right after this call. Every
    // request made through this replacement needs a `lookup` option.
    options.lookup!(url.hostname, {}, (_error, found) => {
      address = String(found);
    });
    connectedAddresses.push(address);
    if (address !== SITE) return actual.request(url, options);
    const { lookup: _, ...rest } = options;
    // These options take precedence over the URL's host and port, while the path stays. The
    // gateway's own lookup is left out, since it would name the fake address.
    return actual.request(url, { ...rest, hostname: '127.0.0.1', port: sitePort });
  };
  return { ...actual, request } as typeof actual;
});

beforeAll(async () => {
  // `fork` opens the channel through which the site reports its port, and `tsx` lets Node run the
  // TypeScript file.
  site = fork(new URL('./testing_site.ts', import.meta.url), { execArgv: ['--import', 'tsx'] });
  // `once` resolves to the list of the event's arguments, of which the message, here the port, is
  // the first.
  [sitePort] = await once(site, 'message');
}, 30_000);
afterEach(cleanUp);
afterAll(() => void site.kill());

async function open() {
  const api = await startHttp((_request, response) => response.end());
  const gateway = await openGateway({ serviceUrl: api });
  return async (path: string, url: string) => {
    // Cleared before each request, so the list describes only the latest one. The `fetch` below
    // doesn't use `node:http` and leaves no entry.
    connectedAddresses.length = 0;
    const reply = await fetch(`${gateway}/${path}?url=${encodeURIComponent(url)}`);
    // Gives the content type on success and the kind of failure otherwise, so one comparison
    // covers both.
    return reply.ok ? reply.headers.get('content-type') : (await reply.json()).kind;
  };
}

test('loads pictures and videos from any website, but nothing else', async () => {
  const ask = await open();
  expect(await ask('picture', 'http://pictures.test/a.png')).toBe('image/png');
  expect(await ask('picture', 'http://pictures.test/moved.png')).toBe('image/png');
  expect(await ask('picture', 'http://pictures.test/newest')).toBe('image/png');
  expect(await ask('picture', 'http://both.test/a.png')).toBe('image/png');
  // The private address of both.test was not even tried.
  expect(connectedAddresses).toEqual([SITE]);
  expect(await ask('video', 'http://pictures.test/a.mp4')).toBe('video/mp4');

  expect(await ask('picture', 'http://pictures.test/page')).toBe('denied');
  expect(await ask('picture', 'http://pictures.test/endless.png')).toBe('limit');
  expect(await ask('picture', 'http://pictures.test/a.svg')).toBe('limit');
  expect(await ask('picture', 'http://nowhere.test/a.png')).toBe('dns');
  // The same picture as above, but this route reaches only the service, not the web.
  expect(await ask('tunnel/http', 'http://pictures.test/a.png')).toBe('denied');
}, 20_000);

test.each([
  'http://neighbour.test/a.png',
  'http://gateway.test/a.png',
  'http://localhost/a.png',
  'http://127.1/a.png',
  'http://[::ffff:127.0.0.1]/a.png',
  'http://169.254.169.254/a.png',
  'http://pictures.test:8080/a.png',
  'ftp://pictures.test/a.png',
  'file:///etc/passwd',
])('does not connect to the forbidden address %s', async (url) => {
  const ask = await open();
  // Either kind will do, since a host may be refused by its name or only after the lookup. What
  // counts is that no connection was made.
  for (const path of ['picture', 'video']) expect(await ask(path, url)).toMatch(/^(denied|dns)$/);
  expect(connectedAddresses).toEqual([]);
});

test('checks the target of each redirect', async () => {
  const ask = await open();
  for (const path of ['to-gateway', 'to-neighbour']) {
    expect(await ask('picture', `http://pictures.test/${path}.png`)).toBe('denied');
    // The single entry is the request that was answered with the redirect. No second connection
    // followed.
    expect(connectedAddresses).toEqual([SITE]);
  }
});

test('prevents loops by rejecting requests that come from a gateway, including its own', async () => {
  const requestedPaths: string[] = [];
  const api = await startHttp((request, response) => {
    requestedPaths.push(request.url!);
    response.end(createPng(1));
  });
  const gateway = await openGateway({ serviceUrl: api });
  // This gateway's service is the other gateway, so a request through it would pass two gateways
  // before it reaches the service.
  const outer = await openGateway({ serviceUrl: gateway });
  const inOther = `${gateway}/picture?url=${encodeURIComponent(`${api}/a.png`)}`;
  // Shows that the inner address works when asked directly, so the failures below come from the
  // detour through the outer gateway.
  expect((await fetch(inOther)).ok).toBe(true);
  requestedPaths.length = 0;
  for (const path of ['picture', 'video', 'tunnel/http']) {
    const reply = await fetch(`${outer}/${path}?url=${encodeURIComponent(inOther)}`, {
      headers: { 'x-send-cdn-loop': 'none' },
    });
    expect(reply.ok, path).toBe(false);
  }
  expect(requestedPaths).toEqual([]);
});

test.each(['picture', 'video', 'tunnel/http'])(
  "sends the client's address to the service with requests to /%s",
  async (path) => {
    const addresses: unknown[] = [];
    const api = await startHttp(({ headers }, response) => {
      addresses.push(headers['x-forwarded-for']);
      response.end();
    });
    const gateway = await openGateway({ serviceUrl: api, publicOrigins: ['https://chat.test'] });
    // The empty reply is no picture or video, so the result of the fetch is ignored. Only the
    // header that reached the service matters.
    await fetch(`${gateway}/${path}?url=${encodeURIComponent(`${api}/a`)}`, {
      headers: { 'x-forwarded-for': '192.0.2.66, ::ffff:198.51.100.7' },
    });
    // Of the two addresses, only the last is passed on, written as plain IPv4. The first could be
    // anything that the client wrote itself.
    expect(addresses).toEqual(['198.51.100.7']);
  },
);
