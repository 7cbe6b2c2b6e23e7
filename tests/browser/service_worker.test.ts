import type { BrowserContext, Worker } from '@playwright/test';
import { expect, openHome, test } from './app';

test.use({ serviceWorkers: 'allow' });

test('the app opens without a network once it has been opened with one', async ({
  context,
  page,
}) => {
  await openHome(page, 'العربية');
  await activeWorker(context);
  // A link on any web site may lead to a file of the app, which must not take the page's place.
  await page.goto('/icons/icon-192.png');

  await context.setOffline(true);
  await page.goto('/');
  await expect(page.getByRole('main', { name: 'الغرف' })).toBeVisible();
  await page.getByRole('button', { name: 'القائمة' }).click();
  await page.getByRole('button', { name: 'الإعدادات الشخصية' }).click();
  await expect(page.getByRole('heading', { name: 'الإعدادات الشخصية' })).toBeVisible();
});

test('a new version takes the files of the kept page only once it has a new page', async ({
  context,
  page,
}) => {
  await openHome(page, 'English');
  const worker = await activeWorker(context);
  const file = '/bundle/of_the_last_version.js';
  const activate = () =>
    worker.evaluate(async (file) => {
      const { ExtendableEvent } = self as unknown as WorkerScope;
      const cache = await caches.open('app');
      await cache.put(file, new Response(''));
      let work: Promise<unknown> = Promise.resolve();
      const event = new ExtendableEvent('activate');
      event.waitUntil = (promise) => {
        work = promise;
      };
      self.dispatchEvent(event);
      await work;
      return (await cache.match(file)) !== undefined;
    }, file);
  await context.setOffline(true);
  expect(await activate()).toBe(true);
  await context.setOffline(false);
  expect(await activate()).toBe(false);
});

test('a tap on a notification reaches the open app', async ({ context, page }) => {
  await context.grantPermissions(['notifications']);
  await openHome(page, 'English');
  const worker = await activeWorker(context);
  const message = await page.evaluateHandle(() => ({
    received: new Promise((resolve) => {
      navigator.serviceWorker.addEventListener('message', ({ data }) => resolve(data));
    }),
  }));

  await worker.evaluate(async () => {
    const { registration, NotificationEvent } = self as unknown as WorkerScope;
    await registration.showNotification('Sara', { data: '{"peer":"Sara"}' });
    const [notification] = await registration.getNotifications();
    self.dispatchEvent(new NotificationEvent('notificationclick', { notification }));
  });
  expect(await message.evaluate(({ received }) => received)).toEqual({
    type: 'notification_tap',
    payload: '{"peer":"Sara"}',
  });
});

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
}

async function activeWorker(context: BrowserContext): Promise<Worker> {
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'));
  await expect
    .poll(() => worker.evaluate(() => (self as unknown as WorkerScope).registration.active?.state))
    .toBe('activated');
  return worker;
}
