import type { Browser, Page } from '@playwright/test';
import { enterRoom, expect, openHome, test } from './app';

async function openPhone(browser: Browser, url: string, room: string, nickname: string) {
  const context = await browser.newContext({ baseURL: url, permissions: ['microphone'] });
  const phone = await context.newPage();
  await openHome(phone, 'English');
  await enterRoom(phone, room, nickname);
  return phone;
}

const speaker = (phone: Page) => phone.getByRole('banner').getByRole('status');
const ownMic = (phone: Page) => phone.getByRole('region', { name: 'Your mic' });
const tap = (phone: Page, name: string) => phone.getByRole('button', { name, exact: true }).tap();

test('two phones take the mic in turn, and each sees who speaks', async ({ browser, baseURL }) => {
  const omar = await openPhone(browser, baseURL!, 'Damascus Café', 'Omar');
  const mona = await openPhone(browser, baseURL!, 'Damascus Café', 'Mona');
  await expect(speaker(mona)).toHaveText('Mic available');

  await tap(omar, 'Request mic');
  await expect(speaker(mona)).toHaveText('Omar');
  await expect(mona.getByRole('banner')).toContainText(/06:3\d/);
  await expect(ownMic(omar)).toContainText('You are on mic now');
  await tap(omar, 'Mute');
  await expect(ownMic(omar)).toContainText('Mic muted');

  await tap(mona, 'Request mic');
  await expect(mona.getByRole('banner')).toContainText('Position 1 in queue');
  await expect(ownMic(mona)).toBeHidden();
  await tap(omar, 'Lower mic');
  for (const phone of [omar, mona]) await expect(speaker(phone)).toHaveText('Mona');
  await expect(ownMic(omar)).toBeHidden();
  await expect(ownMic(mona)).toContainText('You are on mic now');
});

test('four seats show who sits where, and one tap changes it', async ({ browser, baseURL }) => {
  const omar = await openPhone(browser, baseURL!, 'Gulf Diwan', 'Omar');
  const mona = await openPhone(browser, baseURL!, 'Gulf Diwan', 'Mona');
  const seats = (phone: Page) => phone.getByRole('list', { name: 'Mic slots' }).getByRole('button');
  await seats(omar).nth(1).tap();
  await expect(seats(mona).nth(1)).toHaveAccessibleName('Omar, Slot 2 of 4');
  await seats(mona).nth(1).tap();
  await expect(mona.getByText('This seat is taken')).toBeVisible();
  await seats(mona).nth(3).tap();
  await expect(seats(omar)).toContainText(['Available', 'You', 'Available', 'Mona']);
  await seats(omar).nth(1).tap();
  await expect(seats(mona)).toContainText(['Available', 'Available', 'Available', 'You']);
});

test('the controls can be dragged away and stay on the screen', async ({ browser, baseURL }) => {
  const omar = await openPhone(browser, baseURL!, 'Poetry Night', 'Omar');
  await tap(omar, 'Request mic');
  const title = ownMic(omar).getByRole('status');
  await title.hover();
  await omar.mouse.down();
  await omar.mouse.move(380, 200, { steps: 5 });
  await omar.mouse.up();
  await expect(ownMic(omar)).toBeInViewport({ ratio: 1 });
  expect((await ownMic(omar).boundingBox())?.y).toBeLessThan(250);
  await tap(omar, 'Close');
  await expect(ownMic(omar)).toBeHidden();
  await tap(omar, 'Audio controls');
  await expect(ownMic(omar)).toBeVisible();
});
