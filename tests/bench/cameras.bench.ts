/*
 * Bundles a page script that watches cameras, serves an empty page for it, and runs it for many
 * rounds in one browser page. Over the DevTools protocol it counts the connections and tracks that
 * are still open, and the size of the heap. Open connections and tracks are judged by their number
 * after the last round, but memory by its growth since the settled round, because the first rounds
 * also allocate what is kept for good.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type CDPSession, chromium } from '@playwright/test';
import { build } from 'vite';
import config from '../../playwright.config';
import { atMost } from './limits';

const CAMERAS = 10;
const ROUNDS = 50;
/** By this round, the browser has made all its one-time allocations. */
const SETTLED_ROUND = 10;

/** Opens and closes ten cameras repeatedly, and measures what the page leaks. */
export async function run(): Promise<void> {
  const directory = await mkdtemp(join(tmpdir(), 'cameras-bench-'));
  const entry = join(import.meta.dirname, 'cameras_page.ts');
  const lib = { entry, formats: ['es' as const], fileName: 'page' };
  await build({
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: { outDir: directory, lib },
  });
  // Every path gets the same empty page. It has to come from a server on localhost, because
  // browsers offer cameras only to secure contexts, which include localhost.
  const server = createServer((_, reply) => {
    reply.setHeader('content-type', 'text/html');
    reply.end('<!doctype html>');
  }).listen(0);
  const browser = await chromium.launch(config.use?.launchOptions);
  try {
    const page = await (await browser.newContext({ permissions: ['camera'] })).newPage();
    await page.goto(`http://localhost:${(server.address() as AddressInfo).port}`);
    await page.addScriptTag({ path: join(directory, 'page.js'), type: 'module' });
    // A module script runs asynchronously, so its global function may not exist yet when the tag
    // has been added.
    await page.waitForFunction('globalThis.watchCameras');
    const devtools = await page.context().newCDPSession(page);
    let before = await measureLeaks(devtools);
    for (let round = 1; round <= ROUNDS; round++) {
      await page.evaluate((count) => watchCameras(count), CAMERAS);
      // Replaces the measurement from before the first round, so the growth covers the 40 rounds
      // from 11 to 50.
      if (round === SETTLED_ROUND) before = await measureLeaks(devtools);
    }
    const after = await measureLeaks(devtools);
    // For example, 409,600 bytes more after these 40 rounds are 10,240 bytes a round, which is 10
    // KB.
    const growth = (after.bytes - before.bytes) / (ROUNDS - SETTLED_ROUND) / 1024;
    console.log(
      `${CAMERAS} cameras watched and closed ${ROUNDS} times leave ${after.connections} connections ` +
        `and ${after.tracks} open tracks (${atMost(0, after.connections + after.tracks)}); ` +
        `each round leaks ${Math.round(growth)} KB (${atMost(10, growth)})`,
    );
  } finally {
    await browser.close();
    server.close();
    await rm(directory, { recursive: true });
  }
}

async function measureLeaks(devtools: CDPSession) {
  const count = async (name: string, condition: string) => {
    const expression = `${name}.prototype`;
    const { result } = await devtools.send('Runtime.evaluate', { expression });
    // Returns an array of all objects on the heap that inherit from this prototype, including
    // those that the page's own code can no longer reach by a variable.
    const { objects } = await devtools.send('Runtime.queryObjects', {
      prototypeObjectId: result.objectId!,
    });
    const { result: matchingCount } = await devtools.send('Runtime.callFunctionOn', {
      objectId: objects.objectId!,
      functionDeclaration: `function () { return this.filter((one) => ${condition}).length; }`,
      returnByValue: true,
    });
    // The handle would keep the array and everything in it alive, and so distort the heap size
    // measured afterwards.
    await devtools.send('Runtime.releaseObject', { objectId: objects.objectId! });
    return matchingCount.value as number;
  };
  await devtools.send('HeapProfiler.collectGarbage');
  const connections = await count('RTCPeerConnection', 'one.connectionState !== "closed"');
  const tracks = await count('MediaStreamTrack', 'one.readyState === "live"');
  // Frees the arrays of the two counts before the heap is measured.
  await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send('Runtime.getHeapUsage');
  return { connections, tracks, bytes: usedSize };
}
