/*
 * Takes users through the login dialog of a room and checks that they get in, or what stops them.
 * The tests open the dialog from the home page and act on it as a user would; success is read from
 * the service's member list rather than from the page alone. Where a room needs approval, a
 * `TestClient` plays the moderator on the same service, so page and moderator take turns.
 */
import { TestClient } from '../../service/test_client';
import { expect, memberOf, openHome, openLogin, test } from './app';

test('a new user only needs a nickname and one tap to enter', async ({ page, service }) => {
  await openHome(page, 'English');
  const login = await openLogin(page, 'Poetry Night', 'Falcon');
  await login.getByRole('button', { name: 'Enter' }).click();
  // Membership changes on the service some time after the click, so it is polled instead of read
  // once.
  await expect.poll(() => memberOf(service, '1003', 'Falcon')).toBeDefined();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('if a script fails to load, the user can retry entering with the same nickname', async ({
  page,
  service,
}) => {
  // The route has to be in place before the page opens, or the script might already be loaded when
  // Enter is clicked.
  await page.route('**/bundle/room_entry*', (route) => route.abort());
  await openHome(page, 'English');
  const login = await openLogin(page, 'Poetry Night', 'Kestrel');
  await login.getByRole('button', { name: 'Enter' }).click();
  const failure = page.getByRole('dialog', { name: 'Network' });
  await expect(failure).toContainText('Unable to enter the room right now');

  await page.unrouteAll();
  await failure.getByRole('button', { name: 'Restart the app' }).click();
  await page.getByRole('button', { name: /^All/ }).click();
  // Opened by hand and not with `openLogin`, which takes a nickname: Kestrel must still be there
  // without being given again.
  await page.getByRole('article', { name: 'Poetry Night' }).getByRole('button').first().click();
  // Locators are resolved on each use, so `login` finds the new dialog after the restart.
  await login.getByRole('button', { name: 'Enter' }).click();
  await expect.poll(() => memberOf(service, '1003', 'Kestrel')).toBeDefined();
});

test('a wrong room password is rejected, and can be corrected', async ({ page, service }) => {
  await openHome(page, 'English');
  const login = await openLogin(page, 'Jasmine Family', 'Sparrow');
  await login.getByRole('button', { name: 'Member' }).click();
  const password = login.getByRole('textbox', { name: 'Password (room)' });
  await expect(password).toBeFocused();
  await password.fill('wrong');
  await password.press('Enter');
  const refusal = page.getByRole('dialog', { name: 'Server reply' });
  await expect(refusal).toContainText('The room password is incorrect');
  await refusal.getByRole('button', { name: 'OK' }).click();

  // `fill` replaces the wrong password. The dialog has stayed open behind the refusal, so nothing
  // else needs to be entered again.
  await password.fill('jasmine');
  await login.getByRole('button', { name: 'Enter' }).click();
  await expect.poll(() => memberOf(service, '2002', 'Sparrow')).toBeDefined();
});

test('a revealed password is hidden again when the dialog is reopened', async ({ page }) => {
  await openHome(page, 'English');
  const login = await openLogin(page, 'Poetry Night', 'Sparrow');
  const password = login.getByRole('textbox', { name: 'Password (room)' });
  await login.getByRole('button', { name: 'Member' }).click();
  await expect(password).toHaveAttribute('type', 'password');
  await login.getByRole('button', { name: 'Show password' }).click();
  await expect(password).toHaveAttribute('type', 'text');
  await login.getByRole('button', { name: 'Cancel' }).click();
  await openLogin(page, 'Poetry Night', 'Sparrow');
  await expect(password).toHaveAttribute('type', 'password');
});

test('a guest who cancels at the door can knock again right away and be admitted', async ({
  page,
  service,
}) => {
  // The moderator enters before the guest knocks, to be there for the gate pushes.
  const moderator = await TestClient.enter(service, 'Karim', '3001', { namePassword: 'admin' });
  await openHome(page, 'English');
  const login = await openLogin(page, 'Nile Terrace', 'Heron');
  const enter = login.getByRole('button', { name: 'Enter' });
  await enter.click();
  const progress = page.getByRole('dialog', { name: 'Entering room' });
  await expect(progress).toContainText('Waiting for approval');
  await expect(progress).toContainText('سنفتح لك الباب');
  // Going back in the browser must not end the wait; the cancel button does that.
  await page.goBack();
  await expect(progress).toBeVisible();
  await progress.getByRole('button', { name: 'Cancel entry' }).click();
  await expect(progress).toBeHidden();
  const first = await moderator.nextPush('ROOM_GATE_REQUEST');
  // Once this event arrives, the service has handled the cancellation, so the second knock can't
  // overlap with the first.
  await moderator.nextPush('ROOM_GATE_EVENT', ({ status }) => status === 'cancelled');

  await enter.click();
  await expect(progress).toContainText('Waiting for approval');
  const { data } = await moderator.nextPush('ROOM_GATE_REQUEST');
  // A different ID proves that the second knock is a new request. The decision below must carry
  // this ID, not the cancelled one.
  expect(data.requestId).not.toBe(first.data.requestId);
  await moderator.request('ROOM_GATE_DECIDE', { requestId: data.requestId, action: 'accept' });
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(memberOf(service, '3001', 'Heron')).toBeDefined();
  await moderator.disconnect();
});

test('the enter button stays visible above the keyboard', async ({ page }) => {
  await openHome(page, 'English');
  const login = await openLogin(page, 'Poetry Night', 'Falcon');
  await login.getByRole('button', { name: 'Registered' }).click();
  // The low viewport stands in for the space that an open keyboard leaves.
  await page.setViewportSize({ width: 360, height: 300 });
  const password = login.getByRole('textbox', { name: 'Password (name)' });
  await password.tap();
  await expect(password).toBeInViewport({ ratio: 1 });
  await expect(login.getByRole('button', { name: 'Enter' })).toBeInViewport({ ratio: 1 });
  // A trial tap checks that the button could be tapped, without tapping it. It fails if something
  // covers the button, which the viewport check wouldn't notice.
  await login.getByRole('button', { name: 'Enter' }).tap({ trial: true });
});
