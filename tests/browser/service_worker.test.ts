/*
 * Runs the app in a browser with its service worker on, and checks that the worker keeps the app's
 * files in a cache and handles notifications. The cache tests start with openAndCache, which waits
 * until nothing in FILES is missing. The notification tests let a TestClient write to a user who
 * is not looking at the message, then read or tap the notifications from inside the worker.
 * Functions given to `worker.evaluate` are sent as source text, so they can use only their
 * argument and the worker's globals, not this module's imports or constants.
 */
import { readdirSync } from 'node:fs';
import type { BrowserContext, Page, Worker } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, memberOf, openHome, reload, test } from './app';

test.use({ serviceWorkers: 'allow' });

/** The app's page, and all its scripts and styles. */
const FILES = ['/'].concat(
  readdirSync('dist/bundle')
    .filter((name) => /\.(js|css)$/.test(name))
    .map((name) => `/bundle/${name}`),
);

test('the app opens offline after it has been opened online once', async ({ context, page }) => {
  await openAndCache(context, page, 'العربية');
  // A link from another website may open a single file of the app, which must not replace the cached page.
  await page.goto('/icons/icon-192.png');

  await context.setOffline(true);
  await page.goto('/');
  await expect(page.getByRole('main', { name: 'الغرف' })).toBeVisible();
  await page.getByRole('button', { name: 'القائمة' }).click();
  await page.getByRole('button', { name: 'الإعدادات الشخصية' }).click();
  await expect(page.getByRole('heading', { name: 'الإعدادات الشخصية' })).toBeVisible();
});

test('the files of an old version stay cached while a page that may need them is open', async ({
  context,
  page,
}) => {
  const worker = await openAndCache(context, page, 'English');
  // FILES lists the current build, so this made-up name plays a file of an earlier one. Only its
  // presence in the cache is checked, hence the empty response that `keep` stores.
  const older = '/bundle/store_screen-OlderOne.js';
  const keep = (file: string) =>
    worker.evaluate(async (file) => (await caches.open('app')).put(file, new Response('')), file);
  const isCached = () => worker.evaluate(async (file) => !!(await caches.match(file)), older);
  await keep(older);

  const other = await context.newPage();
  await other.goto('/');
  await expect(other.getByRole('navigation')).toBeVisible();
  // A fixed wait, since a poll for `true` would succeed at once, before a wrong deletion had time
  // to happen.
  await other.waitForTimeout(2000);
  expect(await isCached()).toBe(true);
  await page.close();
  await reload(other);
  await expect.poll(isCached).toBe(false);
  expect(await worker.evaluate(missingFiles, FILES)).toEqual([]);
});

test('a file is cached even if the first gateway that is asked does not have it', async ({
  context,
  page,
}) => {
  const worker = await openAndCache(context, page, 'English');
  await worker.evaluate(failFirstRequests, '/(camera|call)_media');
  // The pattern is expected to match two files of the build. Without this check the poll below
  // would also pass if nothing had been deleted, for example after a file was renamed.
  expect(await worker.evaluate(missingFiles, FILES)).toHaveLength(2);
  // The reload gives the app a reason to fetch the two files again. The first request for an
  // address gets a 404, so the list can become empty only if the app tries more than once.
  await reload(page);
  await expect.poll(() => worker.evaluate(missingFiles, FILES)).toEqual([]);
});

test('tapping a notification shows its message in the tab that is in the room', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  // Blocks the page in the room at the first tap, so that it replies to the service worker too late.
  await page.addInitScript(() => {
    const work = () => {
      // A busy loop, because a timer would leave the page free to reply in the meantime.
      const end = Date.now() + 1500;
      while (Date.now() < end);
    };
    // With `once`, only the first message from the worker is slowed down, and the later taps meet
    // a responsive page.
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
  // Waits until the menu covers the chat, since there is no notification for a message that the user can see.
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

  // A message that arrives while the user reads older lines is still unread.
  const write = (text: string) =>
    omar.request('DM_SEND', { toNameId, text, clientMsgId: `dm ${text}` });
  // Each text is a word followed by nine lines with a dot, so the five messages make 50 lines and
  // the conversation can be scrolled. Waiting for each request keeps them in order.
  for (const name of ['one', 'two', 'three', 'four', 'last'])
    await write(`${name}${'\n.'.repeat(9)}`);
  await expect(conversation.getByText('last')).toBeInViewport();
  const toEnd = page.getByRole('button', { name: 'Newest messages' });
  const readOlder = async () => {
    // The wheel acts on whatever is under the pointer, so the pointer has to be over the
    // conversation first.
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

  // The line with the nickname causes a notification, but the 40 lines after it must not, as the
  // comparison with a list of one entry shows. They also push the mention out of view, so the tap
  // has to scroll back to it.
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
  // A line counts as seen once it has been visible for a moment.
  await page.waitForTimeout(1000);

  await conversationTab(page, 'Omar').click();
  await omar.request('CHAT_SEND', { text: 'Heron?' });
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual(['Guest • Omar: Heron?']);
  // The room chat returns to the place where it was left, far above the new line. The notification
  // therefore has to stay until the button scrolls to the end.
  await conversationTab(page, 'Room chat').click();
  await expect(page.getByText('Heron, look up')).toBeInViewport();
  expect(await worker.evaluate(shownNotifications)).toEqual(['Guest • Omar: Heron?']);
  await toEnd.click();
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual([]);
  await omar.disconnect();
});

test('a notification opens its conversation, but a link that imitates a notification does not', {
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
  await omar.disconnect();
  // With no tab open, a tap has to open a window instead of bringing an existing tab to the front.
  await page.close();

  const tapped = await context.newPage();
  await tapped.goto(await worker.evaluate(tapWhileClosed));
  const login = tapped.getByRole('dialog', { name: 'Poetry Night' });
  await login.getByRole('textbox', { name: 'Nickname' }).press('Enter');
  await expect(tapped.getByRole('log', { name: 'Private Omar' })).toBeVisible();
  await tapped.close();

  // The claim names an existing room and the id of a real sender. Nobody called Dalia takes part
  // in this test, so a tab with that name could come only from the link.
  const claim = { type: 'dm', roomNo: '1003', peer: 'Dalia', fromNameId };
  const linked = await context.newPage();
  await linked.goto(`/?notification=${encodeURIComponent(JSON.stringify(claim))}`);
  await enterRoom(linked, 'Poetry Night', 'Finch');
  // Waiting for the room chat comes first, since Dalia's tab would also be absent while the room
  // is still loading.
  await expect(linked.getByRole('log', { name: 'Room chat' })).toBeVisible();
  await expect(conversationTab(linked, 'Dalia')).toHaveCount(0);
});

test('a user who cancels entering a room from a notification gets to the home screen', {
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
  await omar.disconnect();
  await page.close();

  const tapped = await context.newPage();
  await tapped.goto(await worker.evaluate(tapWhileClosed));
  const login = tapped.getByRole('dialog', { name: 'Poetry Night' });
  await login.getByRole('button', { name: 'Cancel' }).click();
  await tapped.getByRole('button', { name: 'Back' }).click();
  await expect(tapped.getByRole('navigation')).toBeVisible();
  await expect(tapped.getByRole('dialog')).toHaveCount(0);
});

test('a message that arrives before the service worker has started still causes a notification', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  await page.addInitScript(() => {
    const { serviceWorker } = navigator;
    const register = serviceWorker.register.bind(serviceWorker);
    // The app may register the service worker before or after this event.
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
  // Shows that the message has reached the page while the registration is still held back. Only
  // then is the worker allowed to start.
  await expect(page.getByRole('button', { name: '1 unread private' })).toBeVisible();
  await page.evaluate(() => dispatchEvent(new Event('start the worker')));
  const worker = await activeWorker(context);
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual(['Guest • Omar: Welcome!']);
  await omar.disconnect();
});

test('no notification is lost while another tab reads the list of notifications', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Crane');
  const worker = await activeWorker(context);
  await worker.evaluate(pollNotifications);
  const toNameId = memberOf(service, '1003', 'Crane')?.nameId;
  // A loss depends on timing, so a single message would prove little. Each sender has a different
  // name, which makes the new notification recognisable among earlier ones.
  for (const name of ['Adel', 'Badr', 'Dina', 'Fadi', 'Hala', 'Jana', 'Lina', 'Maha']) {
    const writer = await TestClient.enter(service, name, '1003');
    await writer.request('DM_SEND', { toNameId, text: 'Hello', clientMsgId: 'dm-1' });
    await expect
      .poll(() => worker.evaluate(shownNotifications))
      .toContain(`Guest • ${name}: Hello`);
    await writer.disconnect();
  }
});

test('the notification for a mention is removed once its line was seen, even if the line is taller than the chat', {
  tag: '@whole-browser',
}, async ({ context, page, service }) => {
  await context.grantPermissions(['notifications']);
  await openHome(page, 'English');
  await enterRoom(page, 'Gulf Diwan', 'Crane');
  // With four seats and the smile panel open, the chat is only a third as high as the line.
  await page.setViewportSize({ width: 320, height: 568 });
  await page.getByRole('button', { name: 'Classic animated smiles' }).click();
  const worker = await activeWorker(context);
  const omar = await TestClient.enter(service, 'Omar', '1002');
  // The button shows and hides the list of users. The mention arrives after the first click, and
  // its notification is expected to go only after the second.
  const members = page.getByRole('button', { name: /^Users/ });
  await members.click();
  // The text has 7 + 30 × 23 = 697 characters, which wrap to many lines at a width of 320 pixels.
  await omar.request('CHAT_SEND', { text: `Crane, ${'this is for all of us. '.repeat(30)}` });
  await expect.poll(() => worker.evaluate(shownNotifications)).toHaveLength(1);
  await members.click();
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual([]);
  // Some browsers remove the notification themselves. The next one shows whether the line counts as seen.
  await members.click();
  await omar.request('CHAT_SEND', { text: 'Crane?' });
  await expect.poll(() => worker.evaluate(shownNotifications)).toEqual(['Guest • Omar: Crane?']);
  await omar.disconnect();
});

/**
 * Searches only inside the navigation, since buttons elsewhere on the page can contain the same
 * name.
 */
const conversationTab = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Private inbox' }).getByRole('button', { name });

// The functions below run in the service worker.

async function missingFiles(files: readonly string[]): Promise<string[]> {
  // Looks in every cache of the origin, and resolves paths such as `/` against the worker's own
  // address. The results keep the order of `files`, which the filter below relies on.
  const cached = await Promise.all(files.map((file) => caches.match(file)));
  return files.filter((_, index) => !cached[index]);
}

/** Deletes the matching files from the cache, and makes the first request for each fail. */
async function failFirstRequests(pattern: string): Promise<void> {
  const cache = await caches.open('app');
  const failedOnce = new Set<string>();
  // Kept for the requests that pass through, since `self.fetch` is replaced next. The replacement
  // is in place before the first deletion, so that no new download of a deleted file slips past
  // it.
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

/**
 * Uses the same lock as the app's tabs, since the browser can lose a new notification
 * while the list of notifications is being read.
 */
async function shownNotifications(): Promise<string[]> {
  const { registration } = self as unknown as WorkerScope;
  const all = await navigator.locks.request('notifications', () => registration.getNotifications());
  // Removes the invisible marks that isolate names from the surrounding text.
  return all.map(({ title, body }) => `${title}: ${body}`.replace(/[\u2066-\u2069]/g, ''));
}

function pollNotifications(): void {
  const { registration } = self as unknown as WorkerScope;
  // Not awaited, so that `evaluate` returns while the loop runs on. The next request is queued
  // only after the last one is done, which lets waiting requests of the app go first.
  void navigator.locks
    .request('notifications', () => registration.getNotifications())
    .then(pollNotifications);
}

async function tapNewestNotification(): Promise<void> {
  const { registration, NotificationEvent } = self as unknown as WorkerScope;
  const all = await navigator.locks.request('notifications', () => registration.getNotifications());
  // The newest notification is the last in the list. The event requires one, so an empty list
  // would make the constructor throw, and the tests first wait until a notification is shown.
  // Dispatching does not wait for what the handler starts.
  self.dispatchEvent(new NotificationEvent('notificationclick', { notification: all.at(-1) }));
}

/** Taps a notification while the app is closed. Returns the address, since only a real tap may open a window. */
async function tapWhileClosed(): Promise<string> {
  const { registration, NotificationEvent, Clients } = self as unknown as WorkerScope;
  // The callers have caused one notification and closed the app's page, so the first entry will do
  // and no lock is taken.
  const [notification] = await registration.getNotifications();
  return new Promise((resolve) => {
    // Has to be replaced before the event is dispatched. The promise settles only if the handler
    // calls this method, so a tap that opens no window ends in a timeout.
    Clients.prototype.openWindow = async (address) => resolve(address);
    self.dispatchEvent(new NotificationEvent('notificationclick', { notification }));
  });
}

/**
 * The parts of the service worker's global scope that the tests use. The
 * official types conflict with those for pages.
 */
interface WorkerScope {
  readonly registration: ServiceWorkerRegistration;
  readonly NotificationEvent: new (
    type: string,
    init: { notification: Notification | undefined },
  ) => Event;
  readonly Clients: { prototype: { openWindow(address: string): Promise<void> } };
}

/** Opens the app, and waits until all its files are cached. */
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
  // The event reports only workers that start later, so one that is already running has to be
  // looked up first.
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'));
  // Until a worker is active, `active` is null and the state undefined, and the poll goes on. A
  // registration can show notifications only once it has an active worker.
  await expect
    .poll(() => worker.evaluate(() => (self as unknown as WorkerScope).registration.active?.state))
    .toBe('activated');
  return worker;
}
