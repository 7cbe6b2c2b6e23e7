/*
 * A bare HTTP server answers two fixed paths with made-up networks and rooms, a gateway is started
 * on its address, and a phone-sized page loads the app through that gateway. The typing delay is
 * taken first, then the plain page's figure for comparison, then the scrolling rounds, all on the
 * same page.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from '@playwright/test';
import { startGateway } from '../../gateway/server';
import { atMost } from './limits';
import { withApp } from './phone_in_room';
import { compareToPlainPage, measurePlainPage } from './plain_page';
import { measureTypingDelay } from './typing';

const ROOMS = 3000;
const FRAME_MS = 1000 / 60;
/** Only the best round counts, since other load on the machine can only slow rounds down. */
const ROUNDS = 3;
/**
 * 'gulf' occurs only in a network's name, 'number 29' only in disable_user1, and 'nobody' nowhere.
 */
const QUERIES = ['مجلس 17', 'room 2', 'قهوة', 'number 29', 'gulf', 'nobody'];

/** Measures typing into the search of a large room directory, and scrolling its list. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const service = await startDirectory();
    const gateway = await startGateway({ serviceUrl: service.url, appDirectory });
    const page = await browser.newPage({ viewport: { width: 360, height: 780 } });
    await page.goto(gateway.url);
    await page.getByRole('dialog').getByRole('button', { name: 'English' }).click();
    await page.getByRole('button', { name: /^All/ }).click();
    await page.getByRole('article').first().waitFor();

    const latency = await measureTypingDelay(page, QUERIES);
    const plain = await measurePlainPage(page);
    const scrolls = [];
    for (let round = 0; round < ROUNDS; round++) scrolls.push(await scroll(page));
    const { frames, dropped } = scrolls.sort((a, b) => a.dropped - b.dropped)[0]!;
    console.log(
      `${ROOMS} rooms: a letter is answered within ` +
        `${compareToPlainPage(latency, plain, 5)} at the 80th percentile; ` +
        `${dropped} of ${frames} frames dropped while scrolling (${atMost(0, dropped)})`,
    );
    await page.close();
    await gateway.close();
    service.close();
  });
}

async function scroll(page: Page): Promise<{ frames: number; dropped: number }> {
  await page.getByRole('searchbox').fill('');
  await page.waitForTimeout(500);
  // Not awaited yet, so that the page counts frames while the gesture below runs. The function
  // runs in the page, where this module's constants don't exist, so FRAME_MS is passed in.
  const frameCount = page.evaluate(async (frameMs) => {
    const start = performance.now();
    let [last, frames, dropped] = [start, 0, 0];
    while (last - start < 4000) {
      const now = await new Promise<number>(requestAnimationFrame);
      frames += 1;
      // A gap of 50 ms is three frame times, so two frames were dropped. The maximum keeps a very
      // short gap from counting as -1.
      dropped += Math.max(0, Math.round((now - last) / frameMs) - 1);
      last = now;
    }
    return { frames, dropped };
  }, FRAME_MS);
  const phone = await page.context().newCDPSession(page);
  // A negative yDistance scrolls down. 9000 pixels at 2400 a second take 3.75 seconds, which fits
  // into the 4 seconds of counting.
  await phone.send('Input.synthesizeScrollGesture', {
    x: 180,
    y: 600,
    yDistance: -9000,
    speed: 2400,
    gestureSourceType: 'touch',
  });
  return frameCount;
}

/** Starts a service that only has a directory. */
async function startDirectory(): Promise<{ url: string; close(): void }> {
  const networks = Array.from({ length: 12 }, (_, i) => ({
    id: i + 1,
    name_ar: `شبكة ${i + 1}`,
    name_en: i === 1 ? 'Gulf' : `Network ${i + 1}`,
  }));
  // The network ids run from 2 to 12, so network 1 has no rooms, and rooms 0, 11 and 22 belong to
  // 'Gulf'.
  const rooms = Array.from({ length: ROOMS }, (_, i) => ({
    number: 1000 + i,
    network_id: 2 + (i % 11),
    name_ar: `${i % 3 ? 'مجلس' : 'قهوة'} ${i}`,
    name_en: `Room ${i}`,
    disable_user1: `جلسة مفتوحة للجميع، والمايك بالدور · This is room number ${i}`,
    count: (i * 7919) % 400,
    size: i % 50 ? 100 : 150,
    style_mob: '#0F766E',
  }));
  const replies: Record<string, object> = {
    '/v1/public/networks': networks,
    '/v1/public/rooms': { data: rooms },
  };
  const server = createServer(({ url = '' }, reply) => {
    // Only an exact path matches; a URL with a query string gets a 404 and an empty object.
    const data = replies[url];
    reply.writeHead(data ? 200 : 404, { 'content-type': 'application/json' });
    reply.end(JSON.stringify(data ?? {}));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  return { url: `http://127.0.0.1:${port}`, close: () => server.close() };
}
