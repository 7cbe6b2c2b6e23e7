import type { Browser, Page } from '@playwright/test';
import { enterAs, enterRoom, expect, openHome, test } from './app';

test.use({ actionTimeout: 15_000 });

const ROOM = 'Damascus Café';

async function newPhone(browser: Browser, baseURL: string | undefined) {
  const page = await browser.newPage({ baseURL, viewport: { width: 390, height: 844 } });
  page.setDefaultTimeout(15_000);
  return page;
}

async function openGames(page: Page, ...path: RegExp[]) {
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('button', { name: 'Games' }).click();
  for (const name of path) await page.getByRole('button', { name }).click();
}

const openLudo = (page: Page) => openGames(page, /^Ludo V2/, /^Online V2/);
const tap = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).click();

test('two friends and a bot finish a game of Ludo; one is invited, one loses the connection', async ({
  page,
  browser,
  baseURL,
  service,
}) => {
  test.setTimeout(150_000);
  const [friend, watcher] = [await newPhone(browser, baseURL), await newPhone(browser, baseURL)];
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'Karim', 'admin');
  await openHome(friend, 'English');
  await enterAs(friend, ROOM, 'نورة', 'member');
  await openHome(watcher, 'English');
  await enterRoom(watcher, ROOM, 'Watcher');

  await openLudo(friend);
  await openLudo(page);
  await tap(page, '3 players');
  await tap(page, '1 bot');
  await tap(page, '50');
  await tap(page, /^Create a Ludo table/);
  await tap(page, 'Invite');
  await page.getByRole('dialog').getByRole('button', { name: 'نورة' }).click();
  await friend.getByRole('dialog', { name: 'Ludo invitation' }).getByText('Enter').click();
  await openLudo(watcher);
  await tap(watcher, 'Watch');
  await expect(watcher.getByRole('button', { name: 'Only watching' })).toBeDisabled();

  await tap(friend, 'Ready');
  await tap(page, 'Ready');
  await tap(page, 'Roll the dice');
  await expect(watcher.getByText(/Dice [1-6]/)).toBeVisible();

  // The friend's phone starts anew: the seat has been kept, and the table opens by itself.
  await friend.reload();
  await expect(page.getByText('Offline')).toBeVisible();
  await openHome(friend, 'English').catch(() => {});
  await enterAs(friend, ROOM, 'نورة', 'member');
  await openLudo(friend);
  await expect(friend.getByText('You are back at the Ludo table after')).toBeVisible();

  await tap(page, 'Auto');
  await tap(friend, 'Auto');
  const over = page.getByText(/^Winner: /);
  for (let beats = 0; beats < 5000; beats += 1) service.state.games.beat(Date.now());
  await expect(over).toBeVisible();
  await expect(watcher.getByText(/^Winner: /)).toBeVisible();
  const coins = [103, 104].map((nameId) => service.state.wallets.balanceOf(nameId));
  expect(coins[0]! + coins[1]!).toBe(1100);
  await Promise.all([friend.close(), watcher.close()]);
});

test('two play backgammon to the last checker', async ({ page, browser, baseURL }) => {
  test.setTimeout(240_000);
  const friend = await newPhone(browser, baseURL);
  const phones = [page, friend];
  for (const [index, phone] of phones.entries()) {
    await openHome(phone, 'English');
    await enterRoom(phone, ROOM, `Player ${index}`);
    await openGames(phone, /^Kestro Online/);
  }
  await tap(page, /^Backgammon/);
  await expect(page.getByText('Turn: A • You: A')).toBeVisible();
  await tap(friend, 'Enter');
  await expect(friend.getByText('Turn: A • You: B')).toBeVisible();

  const winner = page.getByText(/^Winner: Player/);
  // Each phone does whatever its board offers it.
  const playOn = (phone: Page) =>
    phone.evaluate(() => {
      const offered = [...document.querySelectorAll<HTMLButtonElement>('main button:enabled')];
      const isMove = ({ textContent: text }: HTMLButtonElement) =>
        text === 'Roll' || text === 'Pass' || text?.includes(' → ');
      offered.find(isMove)?.click();
    });
  await expect(async () => {
    for (const phone of phones) await playOn(phone);
    expect(await winner.count()).toBe(1);
  }).toPass({ intervals: [10], timeout: 200_000 });
  await expect(friend.getByText(/^Winner: Player/)).toBeVisible();
  await friend.close();
});
