/*
 * Takes two users through a private conversation with a reload, a spell offline and a tab opened
 * from a notification address, and saves screenshots along the way. Only two results are asserted:
 * a half-written message survives a reload, and a message sent offline arrives once the network is
 * back. The rest relies on fixed waits and on looking at the pictures in /tmp.
 */
import type { Page } from '@playwright/test';
import { enterRoom, expect, memberOf, openHome, openMenuOf, test } from './app';

test.use({ serviceWorkers: 'allow' });
const shot = (p: Page, n: string) => p.screenshot({ path: `/tmp/stay_${n}.png` });
test('by hand', async ({ browser, baseURL, service }) => {
  const open = async (nick: string) => {
    const page = await (
      await browser.newContext({ baseURL, permissions: ['microphone', 'camera', 'notifications'] })
    ).newPage();
    page.on('pageerror', (e) => console.log(nick, 'PAGEERROR', e.message));
    await openHome(page, 'English');
    await enterRoom(page, 'Poetry Night', nick);
    return page;
  };
  const a = await open('Aida');
  const b = await open('Basil');
  const say = async (p: Page, t: string) => {
    await p.getByRole('textbox').fill(t);
    await p.getByRole('button', { name: 'Send' }).click();
  };
  const m = await openMenuOf(a, 'Basil');
  await m.getByRole('button', { name: 'New private message' }).tap();
  await say(a, 'one :12. smile');
  await b
    .getByRole('button', { name: /^1 unread/ })
    .first()
    .tap();
  await b.getByRole('main').getByRole('button', { name: /Aida/ }).first().tap();
  await say(b, 'two');
  await say(a, 'three');
  await say(b, 'four');
  await a.getByRole('textbox').fill('half of fi');
  await a.waitForTimeout(500);
  await shot(a, '1before');
  await a.reload();
  await a.waitForTimeout(300);
  await expect(a.getByRole('textbox')).toHaveValue('half of fi');
  await a.waitForTimeout(1500);
  await shot(a, '2after');
  // Does nothing in the service worker but wait for its answer, and is skipped if there is no
  // worker.
  await a
    .context()
    .serviceWorkers()[0]
    ?.evaluate(() => 1);
  await a.waitForTimeout(3000);
  await a.context().setOffline(true);
  // Offline, the page can't come from the network, so something in the browser has to supply it.
  await a.reload();
  await a.waitForTimeout(6000);
  await shot(a, '3offline');
  await say(a, 'five, offline');
  await a.waitForTimeout(600);
  await shot(a, '4offline');
  await a.reload();
  await a.waitForTimeout(6000);
  await shot(a, '5offline');
  await a.context().setOffline(false);
  await expect(b.getByText('five, offline')).toBeVisible();
  await a.waitForTimeout(3000);
  await shot(a, '6online');
  await shot(b, '6b');
  // Kept because the new tab has to open in the same context, with the same stored data, after
  // Aida's page is closed.
  const ctx = a.context();
  await a.close();
  await b.waitForTimeout(500);
  await say(b, 'six, while away');
  await b.waitForTimeout(500);
  const t = await ctx.newPage();
  t.on('pageerror', (e) => console.log('T PAGEERROR', e.message));
  const payload = JSON.stringify({
    type: 'dm',
    roomNo: '1003',
    peer: 'Basil',
    fromNameId: memberOf(service, '1003', 'Basil')!.nameId,
  });
  // Encoding keeps the quotes and braces of the JSON intact in the query.
  await t.goto(`/?notification=${encodeURIComponent(payload)}`);
  await t.getByRole('dialog').getByRole('textbox').first().press('Enter');
  await t.waitForTimeout(4000);
  await shot(t, '7tab');
});
