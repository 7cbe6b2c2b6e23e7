/*
 * Interrupts the connection of a page in three ways: by going offline, by entering with the same
 * nickname in a second tab, and by replacing the gateway and its service. Each test then checks
 * that the user gets back into the room. The page shows what the user sees, while `memberOf` and
 * the `TestClient` show what has reached the service.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, memberOf, openHome, openLogin, test, tr, waitUntilBack } from './app';
import { startGateway, startService } from './built_gateway';

const ROOM = '1003';

const chat = (page: Page) => page.getByRole('log', { name: 'Room chat' });

test('messages that are written offline are sent after the reconnect', async ({
  page,
  service,
}) => {
  // Omar enters before the list of rooms loads, so that the refresh after leaving doesn't reorder it.
  // Otherwise the tap for entering again could open another room.
  const omar = await TestClient.enter(service, 'Omar', ROOM);
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Heron');
  await page.getByRole('button', { name: /^Users/ }).click();
  await page.getByRole('complementary').getByRole('button', { name: 'Omar' }).click();
  await page.getByRole('button', { name: 'New private message' }).click();

  await page.context().setOffline(true);
  // The service also drops the connection, so the app notices the loss without having to wait for
  // a timeout. The page is already offline at this point, or it could reconnect at once.
  memberOf(service, ROOM, 'Heron')?.disconnect?.();
  await expect(page.getByRole('region', { name: 'Connection lost' })).toBeVisible();
  for (const text of ['Are you', 'still there?']) {
    await page.getByRole('textbox').fill(text);
    await page.getByRole('button', { name: 'Send' }).click();
  }
  const waiting = page.getByText(tr('message_waiting'));
  // Both messages have to be waiting before the conversation is closed, because the question warns
  // about unsent ones.
  await expect(waiting).toHaveCount(2);
  await page.getByRole('button', { name: 'Close this private conversation' }).last().click();
  const question = page.getByRole('dialog', { name: 'Close this private conversation' });
  await expect(question).toContainText('Unsent messages will be lost.');
  await question.getByRole('button', { name: 'Cancel' }).click();
  // Canceling the reconnect doesn't delete the messages.
  await page.getByRole('button', { name: 'Cancel connection' }).click();
  await page.context().setOffline(false);
  await enterRoom(page, 'Poetry Night', 'Heron');
  for (const text of ['Are you', 'still there?']) {
    // The pushes are read one after the other, so the test fails if 'still there?' arrives before
    // 'Are you'.
    expect((await omar.nextPush('DM_MSG')).data.text).toBe(text);
  }
  await omar.disconnect();
});

test('a nickname can be in a room in only one tab at a time, and the user can switch between tabs', async ({
  page,
  context,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Egret');
  // A page of the same context shares its storage with the first one, like a second tab of the
  // same browser.
  const other = await context.newPage();
  await other.goto('/');
  const login = await openLogin(other, 'Poetry Night', 'Egret');
  await login.getByRole('button', { name: 'Enter' }).click();
  const elsewhere = (window: Page) => window.getByText(tr('room_elsewhere_title'));
  const takeOver = (window: Page) => window.getByRole('button', { name: 'Continue here' }).click();
  await expect(elsewhere(other)).toBeVisible();
  // Trying to enter isn't enough to push out the first tab. It keeps its place until the user
  // chooses to continue in the other one.
  await expect(elsewhere(page)).toBeHidden();

  await takeOver(other);
  await expect(chat(other)).toBeVisible();
  await expect(elsewhere(page)).toBeVisible();
  await takeOver(page);
  await expect(elsewhere(page)).toBeHidden();
  await expect(elsewhere(other)).toBeVisible();
  await waitUntilBack(page);
  // A message that arrives in the chat proves that this tab has a working connection again, and
  // not just that the notice is gone.
  await page.getByRole('textbox').fill('here again');
  await page.getByRole('button', { name: 'Send' }).click();
  await expect(chat(page)).toContainText('here again');
});

test('an open page reconnects when its service moves to another address', async ({
  page,
  gateway,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Lina');
  // Frees the port. The open page knows only this address, so the new gateway has to listen on the
  // same port, while the service behind it has a new address.
  await gateway.close();
  const newService = await startService();
  const newGateway = await startGateway({
    serviceUrl: newService.url,
    port: Number(new URL(gateway.url).port),
  });
  // The first attempt only finds the new address. The app tries again after up to 15 s.
  const hasReturned = () => memberOf(newService, '1003', 'Lina') !== undefined;
  // Asks the new service, where Lina can appear only by reconnecting. With up to 15 s between
  // attempts, 60 s leave time for about four.
  await expect.poll(hasReturned, { timeout: 60_000 }).toBe(true);
  // Closes in the order of dependence: the page uses the gateway, and the gateway uses the
  // service.
  await page.close();
  await newGateway.close();
  await newService.close();
});
