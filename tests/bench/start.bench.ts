import { createServer, request as sendRequest } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, Page } from '@playwright/test';
import { startGateway } from '../../gateway/server';
import { startService } from '../../service/service';
import { atMost } from './limits';
import { median } from './median';
import { PHONE, withApp } from './phone_in_room';
import { slowDown } from './slow_down';
import { taskSeconds } from './slow_phone';

/** Only the best round counts, since other load on the machine can only slow rounds down. */
const ROUNDS = 5;
const FIRST_ROUNDS = 2;
/** For the CPU time, whose median counts. */
const WORK_ROUNDS = 15;
/** The duration of the opening animation, which is the same on every phone. */
const OPENING_MS = 1230;
/** 400 kbit/s, with a round trip of 300 ms. */
const BAD_NETWORK = {
  offline: false,
  latency: 300,
  downloadThroughput: 50_000,
  uploadThroughput: 50_000,
};

/** Measures startup until the first list of rooms is visible: the loaded data, and the time on a cheap phone. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const app = await startApp(appDirectory);
    const { requests, kilobytes } = await load(browser, app);
    const { work, openingWork } = await compareWork(browser, app.url);
    const later = await best(ROUNDS, () => laterStart(browser, app.url, { isSlow: true }));
    const newcomer = await best(ROUNDS, () => firstStart(browser, app.url, slowDown));
    // This time depends only on the emulated network, which is the same on every machine.
    const first = await best(FIRST_ROUNDS, () => firstStart(browser, app.url, slowNetwork));
    console.log(
      `The first list of rooms: ${requests} requests (${atMost(26, requests)}) and ${kilobytes.toFixed(0)} kB ` +
        `(${atMost(250, kilobytes)}); it costs the page ${work.toFixed(0)} ms of work, ` +
        `${(work / openingWork).toFixed(1)} x the opening alone (${atMost(8, work / openingWork)}); on a cheap phone it is there ` +
        `${later.late.toFixed(0)} ms (${atMost(100, later.late)}) after the ${OPENING_MS} that the opening takes, and a newcomer's ` +
        `question for the language ${newcomer.late.toFixed(0)} ms (${atMost(100, newcomer.late)}); at 400 kbit/s the very first one is there after ${first.time.toFixed(0)} ms ` +
        `(${atMost(5500, first.time)})`,
    );
    await app.close();
  });
}

/** Measures all data that an Arabic user loads until the first list of rooms can be used. */
async function load(browser: Browser, app: RunningApp) {
  const context = await browser.newContext({ ...PHONE, locale: 'ar-EG' });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Network.emulateNetworkConditions', BAD_NETWORK);
  await openFirstList(page, app.url);
  const startedReplies = [...app.replies];
  // Waits, so that replies that have already started are counted completely.
  await page.waitForLoadState('networkidle');
  await context.close();
  const bytes = startedReplies.reduce((sum, reply) => sum + reply.bytes, 0);
  return { requests: startedReplies.length, kilobytes: bytes / 1000 };
}

interface Start {
  /** The milliseconds from opening the address until the list is visible and can be used. */
  readonly time: number;
  /** How long the user had to wait after the opening animation, for the list or for the language question. */
  readonly late: number;
  /** The CPU time of the page in milliseconds. */
  readonly work: number;
}

async function best(rounds: number, start: () => Promise<Start>): Promise<Omit<Start, 'work'>> {
  const starts: Start[] = [];
  for (let round = 0; round < rounds; round++) starts.push(await start());
  return {
    time: Math.min(...starts.map(({ time }) => time)),
    late: Math.min(...starts.map(({ late }) => late)),
  };
}

/** Measures startup for a user who has already chosen a language, but has an empty cache. */
async function laterStart(
  browser: Browser,
  url: string,
  { isSlow }: { isSlow: boolean },
): Promise<Start> {
  const context = await browser.newContext({ ...PHONE, locale: 'ar-EG' });
  const first = await context.newPage();
  await openFirstList(first, url);
  await first.close();
  const page = await context.newPage();
  if (isSlow) await slowDown(page);
  return startOf(page, url);
}

/**
 * Measures the CPU time of the app's start and of the opening alone, in milliseconds. Alternates between
 * them, since the speed of the machine varies.
 */
async function compareWork(browser: Browser, url: string) {
  const starts: number[] = [];
  const openings: number[] = [];
  for (let round = 0; round < WORK_ROUNDS; round++) {
    starts.push((await laterStart(browser, url, { isSlow: false })).work);
    openings.push(await openingAlone(browser, url));
  }
  return { work: median(starts), openingWork: median(openings) };
}

/** Measures the baseline: the page without scripts, which only shows the opening animation. */
async function openingAlone(browser: Browser, url: string): Promise<number> {
  const page = await browser.newPage({ ...PHONE, locale: 'ar-EG', javaScriptEnabled: false });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  await page.goto(url);
  await sleep(OPENING_MS);
  const work = (await taskSeconds(devtools)) * 1000;
  await page.context().close();
  return work;
}

/** Measures startup for a new user who answers the language question immediately. */
async function firstStart(
  browser: Browser,
  url: string,
  slowDownPage: (page: Page) => Promise<void>,
): Promise<Start> {
  const page = await browser.newPage({ ...PHONE, locale: 'ar-EG' });
  await slowDownPage(page);
  return startOf(page, url);
}

async function slowNetwork(page: Page): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.emulateNetworkConditions', BAD_NETWORK);
}

/** Starts the app for the first time, and waits until a room can be tapped. */
async function openFirstList(page: Page, url: string): Promise<void> {
  await page.goto(url, { waitUntil: 'commit' });
  await page.getByRole('dialog').getByRole('button', { name: 'العربية' }).click();
  await page.getByRole('article').first().getByRole('button').first().click({ trial: true });
}

async function startOf(page: Page, url: string): Promise<Start> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.clearBrowserCache');
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  // Functions compiled by the benchmark runner call this helper, which doesn't exist in pages.
  await page.addInitScript('globalThis.__name = (named) => named;');
  await page.addInitScript(watchStart, OPENING_MS);
  await page.goto(url, { waitUntil: 'commit' });
  const shown = await page.evaluate(
    () => (window as unknown as { listShown: Promise<Omit<Start, 'work'>> }).listShown,
  );
  const work = (await taskSeconds(devtools)) * 1000;
  await page.context().close();
  return { ...shown, work };
}

/**
 * Runs in the page: answers the language question immediately, and records when the list is visible. Only
 * checks after the page has changed, since checking every frame would slow down startup.
 */
function watchStart(openingMs: number): void {
  const nextFrame = async () => {
    await new Promise(requestAnimationFrame);
    await scheduler.postTask(() => {});
    return performance.now();
  };
  const listShown = new Promise((resolve) => {
    let questionShownAt: Promise<number> | undefined;
    const observer = new MutationObserver(async () => {
      const languageButton = document.querySelector<HTMLElement>('[role=dialog] button[lang=ar]');
      if (languageButton && !questionShownAt) {
        questionShownAt = nextFrame();
        await questionShownAt;
        languageButton.click();
      }
      const card = document.querySelector('article');
      if (!card || document.querySelector('#opening, [role=dialog]')) return;
      const { x, y } = card.getBoundingClientRect();
      if (!card.contains(document.elementFromPoint(x + 40, y + 40))) return;
      observer.disconnect();
      const time = await nextFrame();
      const [page] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
      const usable = (await questionShownAt) ?? time;
      resolve({ time, late: usable - page!.domInteractive - openingMs });
    });
    observer.observe(document, { childList: true, subtree: true, attributes: true });
  });
  Object.assign(window, { listShown });
}

type RunningApp = Awaited<ReturnType<typeof startApp>>;

interface Reply {
  bytes: number;
}

/** Starts the app behind a proxy that counts all loaded data, including that of workers. */
async function startApp(appDirectory: string) {
  const replies: Reply[] = [];
  const service = await startService();
  const proxy = createServer((request, response) => {
    const { url: path = '/', method, headers } = request;
    const reply = { bytes: 0 };
    replies.push(reply);
    sendRequest(gateway.url + path, { method, headers }, (gatewayReply) => {
      reply.bytes += gatewayReply.rawHeaders.join('    ').length;
      gatewayReply.on('data', ({ length }: Buffer) => {
        reply.bytes += length;
      });
      response.writeHead(gatewayReply.statusCode!, gatewayReply.headers);
      gatewayReply.pipe(response);
    })
      // The connection fails if the phone's page is closed in the meantime.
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
