/*
 * Opens room links of the form `/?room=<number>` in a browser and checks when such a link opens a
 * room's dialog, asks first, waits for the room list or is dropped. The tests start from the home
 * page in English. The first one also compares what the page shows with the member sets held by
 * the service.
 */
import { enterRoom, expect, openHome, openLink, reload, test, tr } from './app';

test('a link asks before leaving another room, and does not open again after a reload', async ({
  page,
  service,
}) => {
  const chat = page.getByRole('log', { name: 'Room chat' });
  const question = page.getByRole('dialog', { name: tr('confirm_exit_title') });
  const login = page.getByRole('dialog', { name: 'Damascus Café' });
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Salem');

  await openLink(page, '/?room=1003');
  await expect(chat).toBeVisible();
  // Salem is still in room 1003, so this link must raise the question. Staying has to use the link
  // up, or the reload would raise it again.
  await openLink(page, '/?room=2001');
  await question.getByRole('button', { name: tr('stay_in_room') }).click();
  await reload(page);
  await expect(chat).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // Still one member: the reload neither lost Salem nor left a second entry behind.
  expect(service.state.room('1003').members.size).toBe(1);

  await openLink(page, '/?room=2001');
  await expect(question).toContainText(tr('confirm_exit_message'));
  await question.getByRole('button', { name: tr('leave_room') }).click();
  // Enter is pressed without typing, so the nickname field must already be filled.
  await login.getByRole('textbox', { name: 'Nickname' }).press('Enter');
  await expect(chat).toBeVisible();
  expect(service.state.room('1003').members.size).toBe(0);
  expect(service.state.room('2001').members.size).toBe(1);
});

test('a link still opens if the user cancels the return to another room before the list has loaded', async ({
  page,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Salem');
  await page.route('**/tunnel/http?*', (route) => route.abort());
  // A routed socket that isn't connected to the server opens but stays silent. With HTTP aborted
  // as well, the list can't arrive.
  await page.routeWebSocket('**/tunnel/**', () => {});
  await openLink(page, '/?room=2001');
  await page.getByRole('button', { name: 'Cancel connection' }).click();
  await expect(page.getByText('No rooms data')).toBeVisible();
  await page.unrouteAll();
  await expect(page.getByRole('dialog', { name: 'Damascus Café' })).toBeVisible();
});

test('a link to a missing room is reported once the list has loaded, and an invalid link is ignored', async ({
  page,
  baseURL,
}) => {
  const notice = page.getByText('The link leads to room');
  await openHome(page, 'English');
  await page.route('**/tunnel/http?*', (route) => route.abort());
  await openLink(page, '/?room=99');
  await expect(page.getByText('No rooms data')).toBeVisible();
  // Without the list, a missing room can't be told from one not loaded yet.
  await expect(notice).toBeHidden();
  await page.unrouteAll();
  await expect(notice).toContainText('99');

  // The parameter decodes to `99 Visit evil.test`. It must not pass as room 99, nor may its text
  // reach the notice.
  await openLink(page, '/?room=99%20Visit%20evil.test');
  await expect(page.getByRole('article').first()).toBeVisible();
  // A hidden notice passes the next check immediately, so a late one needs time to appear first.
  await page.waitForTimeout(1000);
  await expect(notice).toBeHidden();
  await expect(page).toHaveURL(`${baseURL}/`);
});
