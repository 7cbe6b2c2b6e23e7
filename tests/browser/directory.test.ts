/*
 * Tests the list of rooms on the home page: searching, favorites, scrolling, and recovery when the
 * service cannot be reached. Failures are simulated by aborting the tunnel requests in the
 * browser, and end when the routes are removed. The last test instead adds rooms to the state of
 * the service before the page loads them.
 */
import { Room } from '../../service/rooms/room';
import { expect, openHome, openPage, reload, scrollableListOf, signIn, test } from './app';

test('a room can be found by searching and added to the favorites, and stays listed after a failed refresh', async ({
  page,
}) => {
  await openHome(page, 'English');
  const rooms = page.getByRole('article');
  const poetry = page.getByRole('article', { name: 'Poetry Night' });
  await expect(rooms).toHaveCount(4);

  // An Arabic search word finds the room although the page is in English.
  await page.getByRole('searchbox').fill('شعر');
  await expect(rooms).toHaveCount(1);
  await poetry.getByRole('button', { name: 'Add to favorites' }).click();
  await page.getByRole('button', { name: 'Clear' }).click();

  await page.getByRole('button', { name: /^Favorites only/ }).click();
  await expect(rooms).toHaveCount(1);
  await page.route('**/tunnel/http?*', (route) => route.abort());
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(page.getByText('The list could not be refreshed.')).toBeVisible();
  // The failed refresh shows a message but keeps the rooms that were loaded earlier.
  await expect(poetry).toBeVisible();

  await page.unrouteAll();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(page.getByText('The list could not be refreshed.')).toBeHidden();

  // A reload discards the memory of the page, so the favorite must have been stored to survive it.
  await reload(page);
  await page.getByRole('button', { name: /^Favorites only/ }).click();
  await page.getByRole('button', { name: /^All/ }).click();
  await expect(poetry.getByRole('button', { name: 'Remove from favorites' })).toBeVisible();
});

test('the rooms and the store load automatically if the service was down at the start', async ({
  page,
}) => {
  await page.route('**/tunnel/http?*', (route) => route.abort());
  await openHome(page, 'English');
  await expect(page.getByText('No rooms data')).toBeVisible();
  // Nothing is tapped after this, so the rooms can only appear through an attempt that the page
  // makes itself.
  await page.unrouteAll();
  await expect(page.getByRole('article', { name: 'Friends Majlis' })).toBeVisible();

  await signIn(page);
  // Blocked after signing in, because that needs the service.
  await page.route('**/tunnel/http?*', (route) => route.abort());
  await openPage(page, 'Store');
  const failure = page.getByText('The store could not be loaded');
  await expect(failure).toBeVisible();
  await page.unrouteAll();
  // The longer limit leaves time for the next automatic attempt.
  await expect(failure).toBeHidden({ timeout: 10_000 });
});

test('the side menu opens a search across all rooms', async ({ page }) => {
  await openHome(page, 'English');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Search for a room' }).click();
  const search = page.getByRole('main', { name: 'Search' });
  // Upper case finds the rooms regardless of how their names are written, and the number below
  // works as a search word, too.
  await search.getByRole('searchbox').fill('NILE');
  await expect(search.getByRole('article')).toHaveCount(3);
  await search.getByRole('searchbox').fill('3001');
  await expect(search.getByRole('article', { name: 'Nile Terrace' })).toBeVisible();
  await search.getByRole('button', { name: 'Back' }).click();
  await expect(search).toBeHidden();
});

test('a tap works right after scrolling the list', async ({ page }) => {
  await openHome(page, 'English');
  await page.getByRole('button', { name: /^All/ }).click();
  const card = page.getByRole('article', { name: 'Poetry Night' }).getByRole('button').first();
  await card.scrollIntoViewIfNeeded();
  // Measured before the list moves, because the tap below uses plain coordinates.
  const { x, y } = (await card.boundingBox())!;
  const list = await scrollableListOf(card);
  await list.evaluate((element) => {
    element.scrollTop += 1;
  });
  // Taps at once. A tap through the locator would first wait until the card stands still, and so
  // hide the problem. The 20 pixels keep the point inside the card in spite of the small scroll.
  await page.touchscreen.tap(x + 20, y + 20);
  await expect(page.getByRole('dialog', { name: 'Poetry Night' })).toBeVisible();
});

test('rooms above the visible part of the list are rendered, too, so that screen readers can reach them', async ({
  page,
  service,
}) => {
  const { rooms } = service.state;
  // An existing room serves as the template; the copies differ from it in number, English name and
  // being featured.
  const { init } = rooms.get('2003')!;
  for (let i = 1; i <= 30; i++) {
    const number = String(3000 + i);
    // A room that already has one of the numbers 3001 to 3030 is replaced.
    rooms.set(number, new Room({ ...init, number, nameEn: `Room ${i}`, isFeatured: true }));
  }
  await openHome(page, 'English');
  const first = page.getByRole('article').first();
  const list = await scrollableListOf(first);
  await list.evaluate((element) => {
    element.scrollTop = 1500;
  });
  const top = () => first.evaluate((element) => element.getBoundingClientRect().top);
  // A negative position means that the first room still exists in the page, above the visible
  // part.
  await expect.poll(top).toBeLessThan(0);
});
