import { request as ask, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Browser, BrowserContext, Page } from '@playwright/test';
import { startGateway } from '../../gateway/server';
import { startService } from '../../service/service';
import { CPU_SLOWDOWN, PHONE, withApp } from './phone_in_room';
import { besidePlain, plainPage } from './plain_page';

/** The best of all rounds counts: what else the machine does can only add to a time. */
const ROUNDS = 5;
const SLOW_ROUNDS = 2;
/** So long the opening shows, on any phone. */
const OPENING_MS = 1230;
/** 400 kbit a second, and the way there and back. */
const BAD_NETWORK = {
  offline: false,
  latency: 300,
  downloadThroughput: 50_000,
  uploadThroughput: 50_000,
};

/** From the address to the first list of rooms: what it loads, and how long a cheap phone takes. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const app = await startApp(appDirectory);
    const { requests, kilobytes } = await load(browser, app);
    const quick = await best(ROUNDS, () => laterStart(browser, app.url));
    const slow = await best(SLOW_ROUNDS, () => firstStart(browser, app.url));
    const plain = await plainPage(await browser.newPage());
    const afterOpening = quick.list - quick.picture - OPENING_MS;
    console.log(
      `The first list of rooms: ${requests} requests and ${kilobytes.toFixed(0)} kB (at most 26 ` +
        `and 250); on a cheap phone the opening shows after ${besidePlain(quick.picture, plain)} (at most ` +
        `180), and the list ${besidePlain(afterOpening, plain)} after its end (at most 60); at 400 ` +
        `kbit/s the very first one is there after ${slow.list.toFixed(0)} ms (at most 5500)`,
    );
    await app.close();
  });
}

/** All that a reader of Arabic loads until the very first list can be used. */
async function load(browser: Browser, app: RunningApp) {
  const context = await browser.newContext({ ...PHONE, locale: 'ar-EG' });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Network.emulateNetworkConditions', BAD_NETWORK);
  await openFirstList(page, app.url);
  const begun = [...app.replies];
  // What has begun by then still arrives, and counts whole.
  await page.waitForLoadState('networkidle');
  await context.close();
  const bytes = begun.reduce((sum, reply) => sum + reply.bytes, 0);
  return { requests: begun.length, kilobytes: bytes / 1000 };
}

async function best(rounds: number, start: () => Promise<StartTimes>): Promise<StartTimes> {
  const starts: StartTimes[] = [];
  for (let round = 0; round < rounds; round++) starts.push(await start());
  return {
    picture: Math.min(...starts.map(({ picture }) => picture)),
    list: Math.min(...starts.map(({ list }) => list)),
  };
}

/** Of a user who has chosen a language before, with nothing of the app on the phone. */
async function laterStart(browser: Browser, url: string): Promise<StartTimes> {
  const context = await browser.newContext({ ...PHONE, locale: 'ar-EG' });
  const first = await context.newPage();
  await openFirstList(first, url);
  await first.close();
  return timesOf(context, url);
}

/** Of a new user, who answers the question for the language at once. */
async function firstStart(browser: Browser, url: string): Promise<StartTimes> {
  const context = await browser.newContext({ ...PHONE, locale: 'ar-EG' });
  return timesOf(context, url, BAD_NETWORK);
}

/** Starts the app for the first time, until a tap would enter a room. */
async function openFirstList(page: Page, url: string): Promise<void> {
  await page.goto(url, { waitUntil: 'commit' });
  await page.getByRole('dialog').getByRole('button', { name: 'العربية' }).click();
  await page.getByRole('article').first().getByRole('button').first().click({ trial: true });
}

interface StartTimes {
  /** When a frame has shown the opening. */
  picture: number;
  /** When one has shown a list that can be used, and the phone is free again. */
  list: number;
}

async function timesOf(
  context: BrowserContext,
  url: string,
  network?: typeof BAD_NETWORK,
): Promise<StartTimes> {
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Network.clearBrowserCache');
  if (network) await devtools.send('Network.emulateNetworkConditions', network);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  await page.addInitScript(watchStart);
  await page.goto(url, { waitUntil: 'commit' });
  const times = await page.evaluate(
    () => (window as unknown as { startTimes: Promise<StartTimes> }).startTimes,
  );
  await context.close();
  return times;
}

/**
 * Runs in the page: notes the times, and answers the question for the language as soon as it is
 * there. It looks only when something has changed: asking for each frame would slow down the start.
 */
function watchStart(): void {
  const startTimes = new Promise<StartTimes>((resolve) => {
    const observer = new MutationObserver(() => {
      document.querySelector<HTMLElement>('[role=dialog] button[lang=ar]')?.click();
      const card = document.querySelector('article');
      if (!card || document.querySelector('#opening, [role=dialog]')) return;
      const { x, y } = card.getBoundingClientRect();
      if (!card.contains(document.elementFromPoint(x + 40, y + 40))) return;
      observer.disconnect();
      requestAnimationFrame(async () => {
        await scheduler.postTask(() => {});
        const [picture] = performance.getEntriesByName('first-contentful-paint');
        resolve({ picture: picture!.startTime, list: performance.now() });
      });
    });
    observer.observe(document, { childList: true, subtree: true, attributes: true });
  });
  Object.assign(window, { startTimes });
}

type RunningApp = Awaited<ReturnType<typeof startApp>>;

interface Reply {
  readonly path: string;
  bytes: number;
}

/** The app behind a proxy that counts what every part of it loads, its workers included. */
async function startApp(appDirectory: string) {
  const replies: Reply[] = [];
  const service = await startService();
  const proxy = createServer((request, response) => {
    const { url: path = '/', method, headers } = request;
    const reply = { path, bytes: 0 };
    replies.push(reply);
    ask(gateway.url + path, { method, headers }, (answer) => {
      reply.bytes += answer.rawHeaders.join('    ').length;
      answer.on('data', ({ length }: Buffer) => {
        reply.bytes += length;
      });
      response.writeHead(answer.statusCode!, answer.headers);
      answer.pipe(response);
    })
      // A phone that is switched off takes its connections along.
      .on('error', () => response.destroy())
      .end();
  });
  await new Promise<void>((resolve) => proxy.listen(0, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`;
  const gateway = await startGateway({
    serviceUrl: service.url,
    appDirectory,
    publicOrigins: [url],
  });
  const close = async () => {
    proxy.closeAllConnections();
    proxy.close();
    await gateway.close();
    await service.close();
  };
  return { url, replies, close };
}
