/*
 * Starts the app with `scripts/start.mjs` in a process of its own and looks for failed requests,
 * missing pictures and wrong log messages. The `baseURL` fixture reads the address from the output
 * of the script and keeps the process running while a test uses it. `failuresOn` only hears what
 * happens after its call, so it comes before the first page is opened, and its list is checked at
 * the end. The tests of the log start the script themselves because they need its output.
 */
import { spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { text } from 'node:stream/consumers';
import { test as base, expect, type Page } from '@playwright/test';
import { openHome, openPage, signIn, tr } from './app';

/** Starts everything with the script of `npm start`, and without data from earlier starts. */
const test = base.extend({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixture names from the pattern
  baseURL: async ({}, use) => {
    // A new directory for each start keeps uploaded pictures of one test out of the next. It is
    // removed after the process has been told to stop.
    const pictures = await mkdtemp(join(tmpdir(), 'pictures-'));
    // With port 0 the system picks a free port, so the address is known only once the script
    // prints it.
    const app = spawn(process.execPath, ['scripts/start.mjs'], {
      env: { ...process.env, PORT: '0', PICTURE_DIRECTORY: pictures },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    for await (const line of createInterface(app.stdout)) {
      const url = /is running: (.*)/.exec(line)?.[1];
      if (!url) continue;
      // `use` returns when the test is over. Until then the loop stands still here and the process
      // keeps running.
      await use(url);
      break;
    }
    app.kill();
    await rm(pictures, { recursive: true, force: true });
  },
});

test.use({ serviceWorkers: 'allow' });

/** Collects all errors of the console and the network from now on. */
function failuresOn(page: Page): string[] {
  const failures: string[] = [];
  page.on('console', (message) => {
    if (['error', 'warning'].includes(message.type())) failures.push(message.text());
  });
  // Exceptions that nothing catches arrive here and not as console messages.
  page.on('pageerror', (error) => failures.push(String(error)));
  page.on('response', (response) => {
    // A missing picture, for example, adds '404' and its address, which makes the failed
    // comparison easy to read.
    if (response.status() >= 400) failures.push(`${response.status()} ${response.url()}`);
  });
  return failures;
}

/** The addresses of visible images that could not be loaded. */
const missingPictures = (page: Page) =>
  page.evaluate(() =>
    [...document.images]
      .filter((image) => image.checkVisibility() && !image.naturalWidth)
      .map(({ src }) => src),
  );

test('a new user sees all images, and no request fails', { tag: '@whole-browser' }, async ({
  page,
}) => {
  const failures = failuresOn(page);
  await openHome(page, 'English');
  const rooms = page.getByRole('article');
  await expect(rooms.first().locator('img').first()).toBeVisible();
  // `naturalWidth` is also 0 while an image is loading, so the check repeats until the list is
  // empty.
  await expect.poll(() => missingPictures(page)).toEqual([]);
  expect(failures).toEqual([]);
});

test('the store previews entrances, and sells no products that rooms don’t show', async ({
  page,
}) => {
  const failures = failuresOn(page);
  await openHome(page, 'English');
  await signIn(page, 'dalia');
  await openPage(page, 'Store');
  await page.getByRole('tab', { name: 'Premium entrance' }).click();
  const panel = page.getByRole('tabpanel', { name: 'Premium entrance' });
  await expect(panel.locator('img').first()).toBeVisible();
  await panel
    .getByRole('button', { name: tr('store_try') })
    .first()
    .click();
  const preview = page.getByRole('dialog');
  await expect(preview.locator('img, video').first()).toBeVisible();
  await expect.poll(() => missingPictures(page)).toEqual([]);
  await preview.getByRole('button', { name: 'Close' }).click();
  for (const kind of ['Chat box', 'Entry cover', 'Sound emoji']) {
    await page.getByRole('tab', { name: kind }).click();
    await expect(page.getByRole('tabpanel', { name: kind })).toContainText(
      'No services are available',
    );
  }
  // Comes last, so that it covers the preview and all the tabs opened above.
  expect(failures).toEqual([]);
});

test("the website's address opens the app, and a link to a room also opens its entry dialog", async ({
  page,
  baseURL,
}) => {
  await page.goto('/');
  // The page carries its settings as JSON in an element, and `web` is the address of the website.
  const servers = JSON.parse((await page.locator('#settings').textContent())!);
  await page.goto(servers.web);
  await expect(page).toHaveURL(`${baseURL}/`);
  await page.goto(`${servers.web}/r/1003`);
  // This test doesn't use `openHome`, so it chooses the language itself. The link to the room has
  // to survive that step.
  await page.getByRole('button', { name: 'English' }).click();
  await expect(page.getByRole('dialog', { name: 'Poetry Night' })).toBeVisible();
  // The path of the room is gone from the address once its dialog is open.
  await expect(page).toHaveURL(`${baseURL}/`);
});

for (const address of ['', 'https://chat.example']) {
  test(`the log says that the example service is used, and warns if it is public (address: "${address}")`, async () => {
    const app = spawn(process.execPath, ['scripts/start.mjs'], {
      env: {
        ...process.env,
        PORT: '0',
        PICTURE_DIRECTORY: test.info().outputPath('pictures'),
        PUBLIC_ORIGIN: address,
      },
    });
    // Collecting starts before the output is read, so no early warning is lost. The promise
    // resolves only when the stream ends, so it is awaited after `kill`.
    const errors = text(app.stderr);
    const lines: string[] = [];
    for await (const line of createInterface(app.stdout)) {
      lines.push(line);
      if (line.includes('is running')) break;
    }
    app.kill();
    // `lines` ends with the line that says the app is running, so this message has to be printed
    // before it.
    expect(lines).toContain('SERVICE_URL is not set, so the app uses the example service.');
    const warning = 'the passwords of the example service are public';
    expect((await errors).includes(warning)).toBe(address !== '');
  });
}
