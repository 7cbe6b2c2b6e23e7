import { readdirSync } from 'node:fs';
import type { BrowserContext, Page, Worker } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, memberOf, openHome, reload, test } from './app';

test.use({ serviceWorkers: 'allow' });

/** All that the app is made of. */
const FILES = ['/'].concat(
  readdirSync('dist/bundle')
    .filter((name) => /\.(js|css)$/.test(name))
    .map((name) => `/bundle/${name}`),
);

test('the app opens without a network once it has been opened with one', async ({
  context,
  page,
}) => {
  await openAndCache(context, page, 'العربية');
  // A link on any web site may lead to a file of the app, which must not take the page's place.
  await page.goto('/icons/icon-192.png');

  await context.setOffline(true);
  await page.goto('/');
  await expect(page.getByRole('main', { name: 'الغرف' })).toBeVisible();
  await page.getByRole('button', { name: 'القائمة' }).click();
  await page.getByRole('button', { name: 'الإعدادات الشخصية' }).click();
  await expect(page.getByRole('heading', { name: 'الإعدادات الشخصية' })).toBeVisible();
});

test('the files of another version stay as long as a page is open that may need them', async ({
  context,
  page,
}) => {
  const worker = await openAndCache(context, page, 'English');
  const older = '/bundle/store_screen-OlderOne.js';
  const keep = (file: string) =>
    worker.evaluate(async (file) => (await caches.open('app')).put(file, new Response('')), file);
  const isCached = () => worker.evaluate(async (file) => !!(await caches.match(file)), older);
  await keep(older);

  const other = await context.newPage();
  await other.goto('/');
  await expect(other.getByRole('navigation')).toBeVisible();
  await other.waitForTimeout(2000);
  expect(await isCached()).toBe(true);
  await page.close();
  await reload(other);
  await expect.poll(isCached).toBe(false);
  expect(await worker.evaluate(missingFiles, FILES)).toEqual([]);
});

test('a file that only one of two gateways has is kept, whichever is asked first', async ({
  context,
  page,
}) => {
  const worker = await openAndCache(context, page, 'English');
  await worker.evaluate(failFirstRequests, '/(camera|call)_media');
  expect(await worker.evaluate(missingFiles, FILES)).toHaveLength(2);
  await reload(page);
  await expect.poll(() => worker.evaluate(missingFiles, FILES)).toEqual([]);
});

test('a tap on a notification shows what it told of, on top, where the user is in that room', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  // At the first tap the page in the room is too busy to answer the service worker in time.
  await page.addInitScript(() => {
    const work = () => {
      const end = Date.now() + 1500;
      while (Date.now() < end);
    };
    navigator.serviceWorker.addEventListener('message', work, { once: true });
  });
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Heron');
  const other = await context.newPage();
  await other.goto('/');
  await expect(other.getByRole('navigation')).toBeVisible();
  const worker = await activeWorker(context);
  const omar = await TestClient.enter(service, 'Omar', '1003');
  const toNameId = memberOf(service, '1003', 'Heron')?.nameId;
  // What comes before it covers the chat has been seen, and is not told of.
  const openMenu = async () => {
    await page.getByRole('button', { name: 'Menu' }).click();
    await expect(page.getByRole('dialog')).toBeVisible();
  };

  await openMenu();
  await omar.request('DM_SEND', { toNameId, text: 'Are you there?', clientMsgId: 'dm-1' });
  await expect
    .poll(() => worker.evaluate(shownNotifications))
    .toEqual(['Guest • Omar: Are you there?']);
  await worker.evaluate(tapNewestNotification);
  const conversation = page.getByRole('log', { name: 'Private Omar' });
  await expect(conversation.getByText('Are you there?')).toBeInViewport();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  // What comes while they read older lines was not seen.
  const write = (text: string) =>
    omar.request('DM_SEND', { toNameId, text, clientMsgId: `dm ${text}` });
  for (const name of ['one', 'two', 'three', 'four', 'last'])
    await write(`${name}${'\n.'.repeat(9)}`);
  await expect(conversation.getByText('last')).toBeInViewport();
  const toEnd = page.getByRole('button', { name: 'Newest messages' });
  const readOlder = async () => {
    await conversation.hover();
    await page.mouse.wheel(0, -1000);
    await expect(toEnd).toBeVisible();
  };
  await readOlder();
  await write('Look here');
  await conversationTab(page, 'Room chat').click();
  await page.getByRole('button', { name: '1 unread private' }).click();
  await page.getByRole('main').getByRole('button', { name: /Omar/ }).first().click();
  await expect(conversation.getByText('Look here')).toBeInViewport();
  await readOlder();
  await openMenu();
  await write('And now?');
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual(['Guest • Omar: And now?']);
  await worker.evaluate(tapNewestNotification);
  await expect(conversation.getByText('And now?')).toBeInViewport();

  await omar.request('CHAT_SEND', { text: 'Heron, look up' });
  for (let i = 1; i <= 40; i++) await omar.request('CHAT_SEND', { text: `line ${i}` });
  await expect
    .poll(() => worker.evaluate(shownNotifications))
    .toEqual(['Guest • Omar: Heron, look up']);
  await openMenu();
  await worker.evaluate(tapNewestNotification);
  await expect(page.getByText('Heron, look up')).toBeInViewport();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(other.getByRole('dialog')).toHaveCount(0);
  // A line counts as seen once they have had it before their eyes for a moment.
  await page.waitForTimeout(1000);

  await conversationTab(page, 'Omar').click();
  await omar.request('CHAT_SEND', { text: 'Heron?' });
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual(['Guest • Omar: Heron?']);
  await conversationTab(page, 'Room chat').click();
  await expect(page.getByText('Heron, look up')).toBeInViewport();
  expect(await worker.evaluate(shownNotifications)).toEqual(['Guest • Omar: Heron?']);
  await toEnd.click();
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual([]);
  await omar.end();
});

test('only a notification that was shown opens the app with its conversation', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Finch');
  const worker = await activeWorker(context);
  const omar = await TestClient.enter(service, 'Omar', '1003');
  const fromNameId = memberOf(service, '1003', 'Omar')?.nameId;
  const toNameId = memberOf(service, '1003', 'Finch')?.nameId;
  await page.getByRole('button', { name: 'Menu' }).click();
  await omar.request('DM_SEND', { toNameId, text: 'Are you there?', clientMsgId: 'dm-1' });
  await expect
    .poll(() => worker.evaluate(shownNotifications))
    .toEqual(['Guest • Omar: Are you there?']);
  await omar.end();
  await page.close();

  const tapped = await context.newPage();
  await tapped.goto(await worker.evaluate(tapWhileClosed));
  const login = tapped.getByRole('dialog', { name: 'Poetry Night' });
  await login.getByRole('textbox', { name: 'Nickname' }).press('Enter');
  await expect(tapped.getByRole('log', { name: 'Private Omar' })).toBeVisible();
  await tapped.close();

  const claim = { type: 'dm', roomNo: '1003', peer: 'Dalia', fromNameId };
  const linked = await context.newPage();
  await linked.goto(`/?notification=${encodeURIComponent(JSON.stringify(claim))}`);
  await enterRoom(linked, 'Poetry Night', 'Finch');
  await expect(linked.getByRole('log', { name: 'Room chat' })).toBeVisible();
  await expect(conversationTab(linked, 'Dalia')).toHaveCount(0);
});

test('whoever declines to enter the room of a notification gets home from there', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Wren');
  const worker = await activeWorker(context);
  const omar = await TestClient.enter(service, 'Omar', '1003');
  await page.getByRole('button', { name: 'Menu' }).click();
  await omar.request('CHAT_SEND', { text: 'Wren, where are you?' });
  await expect
    .poll(() => worker.evaluate(shownNotifications))
    .toEqual(['Guest • Omar: Wren, where are you?']);
  await omar.end();
  await page.close();

  const tapped = await context.newPage();
  await tapped.goto(await worker.evaluate(tapWhileClosed));
  const login = tapped.getByRole('dialog', { name: 'Poetry Night' });
  await login.getByRole('button', { name: 'Cancel' }).click();
  await tapped.getByRole('button', { name: 'Back' }).click();
  await expect(tapped.getByRole('navigation')).toBeVisible();
  await expect(tapped.getByRole('dialog')).toHaveCount(0);
});

test('a message of the first seconds waits for the service worker', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  await page.addInitScript(() => {
    const { serviceWorker } = navigator;
    const register = serviceWorker.register.bind(serviceWorker);
    // The app may ask for it before or after.
    const start = new Promise((resolve) => addEventListener('start the worker', resolve));
    serviceWorker.register = async (...request) => {
      await start;
      return register(...request);
    };
  });
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Stork');
  const omar = await TestClient.enter(service, 'Omar', '1003');
  const toNameId = memberOf(service, '1003', 'Stork')?.nameId;
  await omar.request('DM_SEND', { toNameId, text: 'Welcome!', clientMsgId: 'dm-1' });
  await expect(page.getByRole('button', { name: '1 unread private' })).toBeVisible();
  await page.evaluate(() => dispatchEvent(new Event('start the worker')));
  const worker = await activeWorker(context);
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual(['Guest • Omar: Welcome!']);
  await omar.end();
});

test('no notification is lost while another tab looks for its own', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Crane');
  const worker = await activeWorker(context);
  await worker.evaluate(pollNotifications);
  const toNameId = memberOf(service, '1003', 'Crane')?.nameId;
  for (const name of ['Adel', 'Badr', 'Dina', 'Fadi', 'Hala', 'Jana', 'Lina', 'Maha']) {
    const writer = await TestClient.enter(service, name, '1003');
    await writer.request('DM_SEND', { toNameId, text: 'Hello', clientMsgId: 'dm-1' });
    await expect
      .poll(() => worker.evaluate(shownNotifications))
      .toContain(`Guest • ${name}: Hello`);
    await writer.end();
  }
});

test('what tells of a line with the own name goes once that was seen, be it higher than the chat', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  await openHome(page, 'English');
  await enterRoom(page, 'Gulf Diwan', 'Crane');
  // Four seats and the smiles leave the chat a third of what the line takes.
  await page.setViewportSize({ width: 320, height: 568 });
  await page.getByRole('button', { name: 'Classic animated smiles' }).click();
  const worker = await activeWorker(context);
  const omar = await TestClient.enter(service, 'Omar', '1002');
  const members = page.getByRole('button', { name: /^Users/ });
  await members.click();
  await omar.request('CHAT_SEND', { text: `Crane, ${'this is for all of us. '.repeat(30)}` });
  await expect.poll(() => worker.evaluate(shownNotifications)).toHaveLength(1);
  await members.click();
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual([]);
  // Some browsers take it away by themselves: only the next one tells whether this one was seen.
  await members.click();
  await omar.request('CHAT_SEND', { text: 'Crane?' });
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual(['Guest • Omar: Crane?']);
  await omar.end();
});

const conversationTab = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Private inbox' }).getByRole('button', { name });

// These run in the service worker.

async function missingFiles(files: readonly string[]): Promise<string[]> {
  const cached = await Promise.all(files.map((file) => caches.match(file)));
  return files.filter((_, index) => !cached[index]);
}

/** Forgets the files that match, and has each refused at first. */
async function failFirstRequests(pattern: string): Promise<void> {
  const cache = await caches.open('app');
  const failedOnce = new Set<string>();
  const { fetch } = self;
  self.fetch = async (request, init) => {
    const address = typeof request === 'string' ? request : (request as Request).url;
    if (!address.match(pattern) || failedOnce.has(address)) return fetch(request, init);
    failedOnce.add(address);
    return new Response('{}', { status: 404 });
  };
  for (const request of await cache.keys()) {
    if (request.url.match(pattern)) await cache.delete(request);
  }
}

/** It takes turns with the app, as its tabs do: the browser forgets what it is showing when asked. */
async function shownNotifications(): Promise<string[]> {
  const { registration } = self as unknown as WorkerScope;
  const all = await navigator.locks.request('notifications', () => registration.getNotifications());
  // Without what keeps a name apart from the words around it.
  return all.map(({ title, body }) => `${title}: ${body}`.replace(/[\u2066-\u2069]/g, ''));
}

function pollNotifications(): void {
  const { registration } = self as unknown as WorkerScope;
  void navigator.locks
    .request('notifications', () => registration.getNotifications())
    .then(pollNotifications);
}

async function tapNewestNotification(): Promise<void> {
  const { registration, NotificationEvent } = self as unknown as WorkerScope;
  const all = await navigator.locks.request('notifications', () => registration.getNotifications());
  self.dispatchEvent(new NotificationEvent('notificationclick', { notification: all.at(-1) }));
}

/** Taps the newest while the app is closed. Only a real tap may open it: gives the address instead. */
async function tapWhileClosed(): Promise<string> {
  const { registration, NotificationEvent, Clients } = self as unknown as WorkerScope;
  const [notification] = await registration.getNotifications();
  return new Promise((resolve) => {
    Clients.prototype.openWindow = async (address) => resolve(address);
    self.dispatchEvent(new NotificationEvent('notificationclick', { notification }));
  });
}

/** The part of a service worker's world that the tests use; its types exclude those of pages. */
interface WorkerScope {
  readonly registration: ServiceWorkerRegistration;
  readonly ExtendableEvent: new (
    type: string,
  ) => Event & { waitUntil(work: Promise<unknown>): void };
  readonly NotificationEvent: new (
    type: string,
    init: { notification: Notification | undefined },
  ) => Event;
  readonly Clients: { prototype: { openWindow(address: string): Promise<void> } };
}

/** Opens the app, and waits until all of it is on the phone. */
async function openAndCache(
  context: BrowserContext,
  page: Page,
  language: 'English' | 'العربية',
): Promise<Worker> {
  await openHome(page, language);
  const worker = await activeWorker(context);
  await expect.poll(() => worker.evaluate(missingFiles, FILES)).toEqual([]);
  return worker;
}

async function activeWorker(context: BrowserContext): Promise<Worker> {
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'));
  await expect
    .poll(() => worker.evaluate(() => (self as unknown as WorkerScope).registration.active?.state))
    .toBe('activated');
  return worker;
}
