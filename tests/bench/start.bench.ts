import { request as ask, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Browser, Page } from '@playwright/test';
import { startGateway } from '../../gateway/server';
import { startService } from '../../service/service';
import { CPU_SLOWDOWN, PHONE, withApp } from './phone_in_room';

/** The best of all rounds counts: what else the machine does can only add to a time. */
const ROUNDS = 5;
/** What the opening still shows of itself once it has reached its end. */
const LAST_PHASE_MS = 180;

/** From the address to the first list of rooms: what it loads, and how long a cheap phone takes. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const { requests, kilobytes } = await firstStart(browser, appDirectory);
    const { picture, list } = await cheapPhone(browser, appDirectory);
    console.log(
      `The first list of rooms: ${requests} requests and ${kilobytes.toFixed(0)} kB on a bad ` +
        `network (at most 25 and 250); on a cheap phone the opening shows after ` +
        `${picture.toFixed(0)} ms, and the list can be used ${list.toFixed(0)} ms after the ` +
        `opening's end (at most 600 and 150)`,
    );
  });
}

/** All that a reader of Arabic loads on a bad network until the very first list can be used. */
async function firstStart(browser: Browser, appDirectory: string) {
  const app = await startApp(appDirectory);
  const page = await browser.newPage({ ...PHONE, serviceWorkers: 'allow' });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 300,
    downloadThroughput: 50_000,
    uploadThroughput: 50_000,
  });
  await openFirstList(page, app.url);
  const begun = [...app.replies];
  // What has begun by then still arrives, and counts whole.
  await page.waitForLoadState('networkidle');
  await page.close();
  await app.close();
  const bytes = begun.reduce((sum, reply) => sum + reply.bytes, 0);
  return { requests: begun.length, kilobytes: bytes / 1000 };
}

/** Milliseconds to the first picture of the opening, and from its end to a list that can be used. */
async function cheapPhone(browser: Browser, appDirectory: string) {
  const app = await startApp(appDirectory);
  const context = await browser.newContext(PHONE);
  const first = await context.newPage();
  await openFirstList(first, app.url);
  await first.close();
  const starts = [];
  for (let round = 0; round < ROUNDS; round++) {
    const page = await context.newPage();
    const devtools = await context.newCDPSession(page);
    await devtools.send('Network.clearBrowserCache');
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
    await page.addInitScript(watchStart);
    await page.goto(app.url);
    starts.push(await timesOf(page));
    await page.close();
  }
  await context.close();
  await app.close();
  return {
    picture: Math.min(...starts.map(({ picture }) => picture)),
    list: Math.min(...starts.map(({ list, complete }) => list - complete - LAST_PHASE_MS)),
  };
}

/** Starts the app for the first time, until a tap would enter a room. */
async function openFirstList(page: Page, url: string): Promise<void> {
  await page.goto(url, { waitUntil: 'commit' });
  await page.getByRole('dialog').getByRole('button', { name: 'العربية' }).click();
  await page.getByRole('article').first().getByRole('button').first().click({ trial: true });
}

interface StartTimes {
  picture: number;
  /** When the opening showed 100 per cent. */
  complete: number;
  list: number;
}

async function timesOf(page: Page): Promise<StartTimes> {
  const times = await page.waitForFunction(() => {
    const { startTimes } = window as unknown as { startTimes: Partial<StartTimes> };
    return startTimes.list && startTimes;
  });
  return (await times.jsonValue()) as StartTimes;
}

/** Runs in the page: notes when a frame has shown each thing, and the phone is free again. */
async function watchStart(): Promise<void> {
  const times: Partial<StartTimes> = {};
  Object.assign(window, { startTimes: times });
  new MutationObserver(() => {
    if (document.querySelector('[role=progressbar][aria-valuenow="100"]')) {
      times.complete ??= performance.now();
    }
  }).observe(document, { subtree: true, attributeFilter: ['aria-valuenow'] });
  while (!times.list) {
    await new Promise(requestAnimationFrame);
    const hasOpening = !!document.querySelector('[role=progressbar]');
    const card = document.querySelector('article');
    const { x = 0, y = 0 } = card?.getBoundingClientRect() ?? {};
    const isUsable = !!card?.contains(document.elementFromPoint(x + 40, y + 40));
    await scheduler.postTask(() => {});
    if (hasOpening) times.picture ??= performance.now();
    if (isUsable) times.list = performance.now();
  }
}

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
    }).end();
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
