import { expect, openHome, test } from './app';

test('the back key closes what was opened last, and asks before it leaves the app', async ({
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

  await page.goBack();
  await exitQuestion.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByRole('main', { name: 'Rooms' })).toBeVisible();

  await page.goBack();
  await exitQuestion.getByRole('button', { name: 'Yes, exit' }).click();
  await expect(page).toHaveURL('about:blank');
});

test('the bottom bar switches the pages', async ({ page }) => {
  await openHome(page, 'English');
  const bar = page.getByRole('navigation');
  for (const name of ['Store', 'Dashboard', 'Rooms']) {
    await bar.getByRole('button', { name }).click();
    await expect(page.getByRole('main', { name })).toBeVisible();
    await expect(bar.getByRole('button', { name })).toHaveAttribute('aria-current', 'page');
  }
});
