/*
 * Covers the time from loading the page until the rooms appear: the language question, the
 * progress messages, the saved language, and starts with broken storage or failing requests. Init
 * scripts and routes affect only what is loaded after they are set up, so each test installs them
 * before the navigation that it wants to observe or disturb. Several tests first open the home
 * page normally to save a language, and then reload under the changed conditions.
 */
import type { Page, Route } from '@playwright/test';
import { expect, openHome, reload, test } from './app';

/** Records the progress messages on the splash screen from the start. */
async function watchOpening(page: Page): Promise<() => Promise<string[]>> {
  // Runs in every new document before the page's own scripts, so no step is missed and the list
  // starts empty again after a reload.
  await page.addInitScript(() => {
    const shownSteps: string[] = [];
    Object.assign(window, { shownSteps });
    // The callback runs after the script that changed the bar has finished, so a label set right
    // after the value is already there. A change of the label alone adds no entry.
    new MutationObserver(([change]) => {
      const bar = change!.target as Element;
      shownSteps.push(`${bar.ariaValueNow} % ${bar.ariaLabel}`);
    }).observe(document, { subtree: true, attributeFilter: ['aria-valuenow'] });
  });
  return () => page.evaluate(() => (window as unknown as { shownSteps: string[] }).shownSteps);
}

test('the first start asks for a language, then shows the rooms in that language', async ({
  page,
}) => {
  const shownSteps = await watchOpening(page);
  await page.goto('/');
  const question = page.getByRole('dialog', { name: 'Choose' });
  await expect(question.getByRole('heading')).toContainText('اختر لغة التطبيق');
  await expect(question.getByRole('button', { name: 'Cancel' })).toHaveCount(0);
  expect(await shownSteps()).toEqual([
    '10 % Preparing Kestro',
    '32 % Preparing your session',
    '54 % Loading networks and rooms',
    '84 % Polishing your experience',
    '100 % Ready to enter',
  ]);
  await question.getByRole('button', { name: 'العربية' }).click();

  await expect(page.getByRole('main', { name: 'الغرف' })).toBeVisible();
  await expect(page.locator('html[lang=ar][dir=rtl]')).toBeVisible();
});

test('later starts show the rooms without asking for a language', async ({ page }) => {
  await openHome(page, 'Français');
  // Installed after the first opening, so the list holds only the steps of the reload.
  const shownSteps = await watchOpening(page);
  await reload(page);
  await expect(page.getByRole('main', { name: 'Salons' })).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
  expect((await shownSteps())[0]).toBe('10 % Préparation de Kestro');
});

for (const [what, sabotage] of [
  ['an older version has changed it in localStorage', () => localStorage.setItem('language', 'ar')],
  [
    'localStorage is blocked',
    () =>
      Object.defineProperty(window, 'localStorage', {
        get() {
          throw new DOMException('Blocked', 'SecurityError');
        },
      }),
  ],
] as const) {
  test(`later starts use the saved language even if ${what}`, async ({ page }) => {
    await openHome(page, 'Français');
    // The sabotage is added once French has been saved in the ordinary way, and it takes effect
    // with the reload.
    await page.addInitScript(sabotage);
    await reload(page);
    await expect(page.getByRole('main', { name: 'Salons' })).toBeVisible();
    await expect(page.locator('#opening')).toBeHidden();
    await expect(page.locator('html[lang=fr]')).toBeVisible();
  });
}

test('the opening animation runs and the rooms are requested while the app is still loading', async ({
  page,
}) => {
  const shownSteps = await watchOpening(page);
  const rooms = page.waitForResponse(/v1%2Fpublic%2Frooms/);
  await page.route('**/bundle/start-*.js', async (route) => {
    // The main script is held back until the rooms have arrived and four steps were shown. If
    // either of these depended on that script, the test would time out here.
    await rooms;
    await expect.poll(shownSteps).toHaveLength(4);
    await route.continue();
  });
  await page.goto('/', { waitUntil: 'commit' });
  await expect(page.getByRole('dialog', { name: 'Choose' })).toBeVisible();
});

test('the app opens in a browser whose storage never replies', async ({ page }) => {
  await page.addInitScript(() => {
    // Neither awaiting this object nor listening to it ever brings a result, so opening the
    // database stays pending forever.
    const silence = { addEventListener: () => {} };
    IDBFactory.prototype.open = () => Object.assign(new Promise<never>(() => {}), silence) as never;
  });
  await openHome(page, 'Français');
  await expect(page.getByRole('main', { name: 'Salons' })).toBeVisible();
});

for (const [reason, fail] of [
  ['the first request for each file fails', (route: Route) => route.abort()],
  [
    'each file is first requested from a gateway with another version',
    (route: Route) => route.fulfill({ status: 404 }),
  ],
] as const) {
  test(`the app opens even if ${reason}`, async ({ page }) => {
    const failedOnce = new Set<string>();
    await page.route(/\/bundle\//, (route) => {
      const address = route.request().url();
      // Only the first request for each full address fails. A repeated request for the same
      // address goes through.
      if (failedOnce.has(address)) return route.fallback();
      failedOnce.add(address);
      return fail(route);
    });
    await openHome(page, 'English');
    await expect(page.getByRole('main', { name: 'Rooms' })).toBeVisible();
    // Makes sure that the route really caught requests, for at least five different addresses.
    expect(failedOnce.size).toBeGreaterThan(4);
  });
}

test('the app opens after several failed requests for its main script', async ({ page }) => {
  let tries = 0;
  await page.route('**/bundle/start-*.js', (route) => {
    tries += 1;
    // Requests 1 to 3 are aborted, and the fourth is the first to go through.
    return tries > 3 ? route.fallback() : route.abort();
  });
  await openHome(page, 'English');
  await expect(page.getByRole('main', { name: 'Rooms' })).toBeVisible();
  expect(tries).toBeGreaterThan(3);
});
