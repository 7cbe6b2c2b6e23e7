/*
 * Checks the member list of a room in a phone layout and in a wide window: opening and closing it,
 * searching, starting a private conversation, and fitting large text. The page is one user, while
 * TestClient connections supply other members whose arrival and departure the list must follow.
 * Some steps wait for the page to show a new state before the next gesture, because the service
 * reports changes with a delay.
 */
import { TestClient } from '../../service/test_client';
import { enterAs, enterRoom, expect, openHome, swipe, test } from './app';

test('the member list opens with a tap or a swipe, and private conversations can be started there', async ({
  page,
  service,
}) => {
  // Both clients enter before the page does, which gives the order expected below: Omar, Sara,
  // Falcon.
  const omar = await TestClient.enter(service, 'Omar', '1003');
  const sara = await TestClient.enter(service, 'Sara', '1003');
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Falcon');
  const members = page.getByRole('complementary', { name: 'Users' });
  const names = members.getByRole('listitem');

  await page.getByRole('button', { name: /^Users/ }).click();
  await expect(names).toHaveText(['Omar', 'Sara', 'Falcon']);
  await members.getByRole('searchbox').fill('nobody');
  await expect(members).toContainText('No matching users');
  await members.getByRole('button', { name: 'Clear' }).click();
  await expect(names).toHaveCount(3);

  // Points are given as x and y. This swipe goes 160 px to the left and only 10 px down, and
  // closes the list. The one that opens it again starts near the left edge.
  await swipe(page, [200, 500], [40, 510]);
  await expect(names.first()).toBeHidden();
  // The first member leaves while the list is closed.
  await omar.disconnect();
  // The number on the button shows that the page knows of the departure before the list is opened
  // again.
  await expect(page.getByRole('button', { name: 'Users 2' })).toBeVisible();
  await swipe(page, [30, 400], [260, 410]);
  await expect(names).toHaveText(['Sara', 'Falcon']);
  // A ratio of 1 requires the whole row to be on the screen, so the list must have finished
  // sliding in.
  await expect(names.first()).toBeInViewport({ ratio: 1 });

  // Part of the name in lower case must be enough to find Sara.
  await members.getByRole('searchbox').fill('sar');
  await members.getByRole('button', { name: 'Sara' }).tap();
  await page.getByRole('button', { name: 'New private message' }).tap();
  await expect(names.first()).toBeHidden();
  await page.getByRole('textbox', { name: /^Message .Sara/ }).fill('Hello Sara');
  await page.getByRole('button', { name: 'Send' }).click();
  // Reads the message from Sara's own connection, which proves its delivery and not only its
  // display on the page.
  expect((await sara.nextPush('DM_MSG')).data.text).toBe('Hello Sara');
  await sara.disconnect();
});

test('in Arabic, the member list opens only with a swipe from the right edge', async ({ page }) => {
  await openHome(page, 'العربية');
  await enterRoom(page, 'شعر ونبط', 'صقر');
  // Checks only this user, since other members may still be listed until they have left the room.
  const members = page.getByRole('complementary').getByRole('listitem').filter({ hasText: 'صقر' });
  await expect(page.getByRole('button', { name: /^المستخدمون/ })).toBeVisible();
  // None of these three may open the list: the first moves 30 px sideways but 200 px down, the
  // second starts away from the edge, and the third starts at the left edge, which is the right
  // place only in English.
  await swipe(page, [370, 400], [340, 600]);
  await swipe(page, [200, 400], [20, 400]);
  await swipe(page, [20, 400], [250, 400]);
  await expect(members).toBeHidden();
  await swipe(page, [370, 400], [130, 400]);
  await expect(members).toBeInViewport({ ratio: 1 });
  await page.goBack();
  await expect(members).toBeHidden();
});

test('names and ranks fit into their rows even if the phone enlarges text', async ({
  page,
  service,
}) => {
  const roomPassword = 'jasmine-admin';
  const admin = await TestClient.enter(service, 'أم خالد', '2002', { roomPassword });
  await openHome(page, 'English');
  await enterAs(page, 'Jasmine Family', 'سلطان', 'owner');
  await page.evaluate(() =>
    document.documentElement.style.setProperty('-webkit-text-size-adjust', '130%'),
  );
  await page.getByRole('button', { name: /^Users/ }).tap();
  const rows = page.getByRole('complementary').getByRole('listitem').getByRole('button');
  // Name and rank are joined without a space. This also waits for both rows, which is needed
  // because all() below takes the rows present at that moment.
  await expect(rows).toHaveText(['أم خالدAdmin', 'سلطانOwner']);
  // The result is the height of the content that doesn't fit into the row, so 0 means that nothing
  // is cut off.
  const hidden = (row: Element) => row.scrollHeight - row.clientHeight;
  for (const row of await rows.all()) await expect.poll(() => row.evaluate(hidden)).toBe(0);
  await admin.disconnect();
});

test.describe('in a wide window', () => {
  test.use({ viewport: { width: 1100, height: 640 } });

  test('the member list is shown next to the chat until it is closed', async ({ page }) => {
    await openHome(page, 'English');
    await enterRoom(page, 'Poetry Night', 'Falcon');
    const members = page.getByRole('complementary', { name: 'Users' });
    const chat = page.getByRole('log', { name: 'Room chat' });
    await expect(members.getByText('Falcon')).toBeVisible();
    await members.getByRole('button', { name: 'Close' }).click();
    await expect(members).toBeHidden();
    // The chat must take over the freed space: more than 1000 of the window's 1100 px.
    expect((await chat.boundingBox())?.width).toBeGreaterThan(1000);
    await page.getByRole('button', { name: /^Users/ }).click();
    await expect(members.getByText('Falcon')).toBeVisible();
  });
});
