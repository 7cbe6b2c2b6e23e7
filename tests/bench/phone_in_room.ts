import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  type Browser,
  type BrowserContextOptions,
  type CDPSession,
  chromium,
  type Page,
} from '@playwright/test';
import { build } from 'vite';
import { startGateway } from '../../gateway/server';
import config from '../../playwright.config';
import type { Room } from '../../service/rooms/room';
import { type RunningService, startService } from '../../service/service';

const { launchOptions, ...phone } = config.use!;
/** The phone that the browser tests emulate. */
export const PHONE: BrowserContextOptions = phone;

export const ROOM = '1003';
const ROOM_NAME = 'Poetry Night';

/** Builds the app into a temporary folder, and starts a browser for the measurement. */
export async function withApp(
  measure: (browser: Browser, appDirectory: string) => Promise<void>,
): Promise<void> {
  const appDirectory = await mkdtemp(join(tmpdir(), 'room-bench-'));
  await build({ logLevel: 'error', build: { outDir: appDirectory, emptyOutDir: true } });
  const browser = await chromium.launch(launchOptions);
  try {
    await measure(browser, appDirectory);
  } finally {
    await browser.close();
    await rm(appDirectory, { recursive: true });
  }
}

/** Opens a page that emulates a phone and can run functions of the benchmarks. */
export async function openPhone(
  browser: Browser,
  baseURL: string,
  permissions: string[] = [],
): Promise<Page> {
  const context = await browser.newContext({ ...PHONE, baseURL, permissions });
  const page = await context.newPage();
  // Functions compiled by the benchmark runner call this helper, which doesn't exist in pages.
  await page.addInitScript('globalThis.__name = (named) => named;');
  return page;
}

export interface Phone {
  readonly page: Page;
  readonly devtools: CDPSession;
  readonly service: RunningService;
  readonly room: Room;
}

/** Starts a service, and opens a phone in one of its empty rooms. */
export async function withPhoneInRoom<Result>(
  browser: Browser,
  appDirectory: string,
  measure: (phone: Phone) => Promise<Result>,
): Promise<Result> {
  const service = await startService();
  const gateway = await startGateway({ serviceUrl: service.url, appDirectory });
  const context = await browser.newContext(PHONE);
  try {
    const page = await context.newPage();
    await page.goto(gateway.url);
    // Uses taps instead of clicks, after which the mouse pointer would hover over each new line.
    await page.getByRole('dialog').getByRole('button', { name: 'English' }).tap();
    await page.getByRole('button', { name: /^All/ }).tap();
    await page.getByRole('article', { name: ROOM_NAME }).getByRole('button').first().tap();
    const login = page.getByRole('dialog', { name: ROOM_NAME });
    await login.getByRole('textbox', { name: 'Nickname' }).fill('Falcon');
    await login.getByRole('button', { name: 'Enter' }).tap();
    await page.getByRole('log').waitFor();
    const devtools = await context.newCDPSession(page);
    await devtools.send('Performance.enable');
    return await measure({ page, devtools, service, room: service.state.room(ROOM) });
  } finally {
    await context.close();
    await gateway.close();
    await service.close();
  }
}
