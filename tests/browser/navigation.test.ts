/*
 * Checks what going back closes, when the app asks first, and how it recovers if one of its files
 * can't be loaded. The tests go back with the browser's history, with the Back button of the app
 * or with the `goBack` helper, and expect the same protection of typed text from them. Failures
 * are staged with routes that abort a request or answer 404, and `unrouteAll` has to lift them
 * before a retry can succeed. For a slow reply, `service.replies.intercept` holds back the answer
 * of the service.
 */
import { enterAs, expect, goBack, openHome, openPage, test, tr } from './app';

test('the back key closes the last opened screen, and asks before it exits the app', async ({
  page,
}) => {
  await openHome(page, 'English');
  const exitQuestion = page.getByRole('dialog', { name: 'Confirm exit' });
  const menu = page.getByRole('dialog', { name: 'Kestro - كيسترو' });

  await page.getByRole('button', { name: 'Menu' }).click();
  await expect(menu).toBeVisible();
  await page.goBack();
  await expect(menu).toBeHidden();

  await page.getByRole('button', { name: 'Menu' }).click();
  await menu.getByRole('button', { name: 'Personal settings' }).click();
  const settings = page.getByRole('heading', { name: 'Personal settings' });
  await expect(settings).toBeVisible();
  await expect(page.locator(':focus')).toContainText('Personal settings');
  await page.goBack();
  await expect(settings).toBeHidden();
  await expect(page.getByRole('main', { name: 'Rooms' })).toBeVisible();

  // The settings were opened from the menu, yet one step back led to the rooms. This second step
  // already brings up the exit question, so the menu has left no step of its own behind.
  await page.goBack();
  await exitQuestion.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByRole('main', { name: 'Rooms' })).toBeVisible();

  // Canceling must leave the app ready to catch the next step back, so the question has to appear
  // a second time.
  await page.goBack();
  await exitQuestion.getByRole('button', { name: 'Yes, exit' }).click();
  // A new tab starts at this address, so exiting has to go back past everything that the app added
  // to the history.
  await expect(page).toHaveURL('about:blank');
});

test('the bottom bar switches between the pages', async ({ page }) => {
  await openHome(page, 'English');
  const bar = page.getByRole('navigation');
  // 'Rooms' comes last because it is the page shown at the start. As the first name, it would pass
  // even if the button did nothing.
  for (const name of ['Store', 'Dashboard', 'Rooms']) {
    await bar.getByRole('button', { name }).click();
    await expect(page.getByRole('main', { name })).toBeVisible();
    await expect(bar.getByRole('button', { name })).toHaveAttribute('aria-current', 'page');
  }
});

test('going back asks before it discards typed text', async ({ page }) => {
  await openHome(page, 'English');
  await enterAs(page, 'English Practice', 'سلطان', 'owner');
  // Inside a room the menu has this name. On the home page the dialog is named after the app.
  const menu = page.getByRole('dialog', { name: 'Menu' });
  const question = page.getByRole('dialog', { name: tr('unsaved_title') });
  // Without `exact`, the name would also match any longer name that contains 'back'.
  const back = page.getByRole('button', { name: 'Back', exact: true });
  const open = async (name: string) => {
    await page.getByRole('button', { name: 'Menu' }).click();
    await menu.getByRole('button', { name }).click();
  };

  await open('Edit profile');
  const about = page.getByRole('textbox', { name: 'About me' });
  await about.fill('A long story');
  await back.click();
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(about).toHaveValue('A long story');
  await goBack(page);
  await question.getByRole('button', { name: 'Discard' }).click();
  await expect(about).toBeHidden();

  // The app also asks before it discards text in a dialog, if the user accidentally taps outside it.
  await open('Room announcement');
  const announcement = page.getByRole('dialog').getByRole('textbox');
  await announcement.fill('Tonight at nine');
  // This point near the top edge has to lie outside the dialog, because a click inside it wouldn't
  // bring up the question.
  await page.mouse.click(195, 20);
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(announcement).toHaveValue('Tonight at nine');
  await goBack(page);
  await question.getByRole('button', { name: 'Discard' }).click();
  await expect(announcement).toBeHidden();

  await open('Room settings');
  await page.getByRole('tab', { name: 'Settings' }).click();
  const welcome = page.getByRole('textbox', { name: 'Welcome' });
  await welcome.fill('Be kind');
  // The typed text is now on a tab that isn't in front. It still counts as unsaved, so going back
  // must ask.
  await page.getByRole('tab', { name: 'Bans' }).click();
  await page.goBack();
  await question.getByRole('button', { name: 'Discard' }).click();
  // If nothing was typed, the app doesn't ask.
  await open('Room settings');
  await back.click();
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('going back does not ask for confirmation if the form has been sent', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await openPage(page, 'Dashboard');
  await page.getByText('Sign in with password').click();
  await page.getByRole('button', { name: 'Create account' }).click();
  const form = page.getByRole('dialog');
  for (const name of ['Name', 'Email', 'Password', 'Confirm password']) {
    // Both password fields get the same text, so the confirmation matches.
    const text = name === 'Email' ? 'zed@example.com' : 'zed-12345';
    await form.getByRole('textbox', { name, exact: true }).fill(text);
  }
  // The executor of a promise runs immediately, so this placeholder is already replaced by the
  // real function when the next statement starts.
  let sendReply = () => {};
  const replyAllowed = new Promise<undefined>((resolve) => {
    sendReply = () => resolve(undefined);
  });
  // Has to be set before the form is sent. The reply then waits until the test calls `sendReply`.
  service.replies.intercept = () => replyAllowed;
  await form.getByRole('button', { name: 'Create' }).click();
  // Shows that the form is being sent. Before that, its text would still be unsaved and going back
  // could ask.
  await expect(form.locator('form')).toHaveAttribute('aria-busy', 'true');
  await page.goBack();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The form is closed by now, but the request goes on, and the user still learns that it
  // succeeded.
  sendReply();
  await expect(page.getByText('Your account was created')).toBeVisible();
});

test('a screen that could not be loaded can be closed, and opens after a retry', async ({
  page,
}) => {
  await openHome(page, 'English');
  await page.getByRole('button', { name: 'Menu' }).click();
  // Aborting the request makes loading the screen fail, as a lost connection would. The route
  // stays active for the second attempt as well.
  await page.route('**/bundle/personal_settings_screen*', (route) => route.abort());
  const open = () =>
    page
      .getByRole('dialog', { name: 'Kestro - كيسترو' })
      .getByRole('button', { name: 'Personal settings' })
      .click();
  await open();
  const failure = page.getByText('This page could not be opened');
  await expect(failure).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Menu' }).click();
  await open();
  await expect(failure).toBeVisible();
  await page.unrouteAll();
  // A reload would create a new `window` without this mark. Finding it at the end proves that the
  // retry loaded the screen within the same page.
  await page.evaluate(() => Object.assign(window, { isSamePage: true }));
  await page.getByRole('button', { name: 'Retry now' }).click();
  await expect(page.getByRole('heading', { name: 'Personal settings' })).toBeVisible();
  expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true);
});

test('the app offers a restart if an update has removed one of its files', async ({ page }) => {
  await openHome(page, 'English');
  // The server does answer here, but without the file. Unlike an aborted request, this leads to
  // the offer to restart.
  await page.route('**/bundle/fr-*', (route) => route.fulfill({ status: 404 }));
  await page.getByRole('button', { name: 'Choose app language' }).click();
  await page.getByRole('button', { name: 'Français' }).click();
  const offer = page.getByRole('dialog', { name: 'Update available' });
  await expect(offer).toContainText('Kestro has been updated');
  await page.unrouteAll();
  await offer.getByRole('button', { name: 'Restart the app' }).click();
  // The French name shows that the language chosen before the restart is kept and that its file
  // now loads.
  await expect(page.getByRole('main', { name: 'Salons' })).toBeVisible();
});
