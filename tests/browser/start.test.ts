import { expect, openHome, test } from './app';

test('the first start asks for the language and opens the rooms in it', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByRole('progressbar', { name: 'Preparing' })).toBeVisible();

  const question = page.getByRole('dialog', { name: 'Choose' });
  await expect(question.getByRole('button', { name: 'Cancel' })).toBeDisabled();
  await question.getByRole('button', { name: 'العربية' }).click();

  await expect(page.getByRole('main', { name: 'الغرف' })).toBeVisible();
  await expect(page.locator('html[lang=ar][dir=rtl]')).toBeVisible();
});

test('a later start opens the rooms without a question', async ({ page }) => {
  await openHome(page, 'Français');
  await page.reload();
  await expect(page.getByRole('progressbar', { name: 'Préparation' })).toBeVisible();
  await expect(page.getByRole('main', { name: 'Salons' })).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('the app opens in a browser whose storage never answers', async ({ page }) => {
  await page.addInitScript(() => {
    const silence = { addEventListener: () => {} };
    IDBFactory.prototype.open = () => Object.assign(new Promise<never>(() => {}), silence) as never;
  });
  await openHome(page, 'Français');
  await expect(page.getByRole('main', { name: 'Salons' })).toBeVisible();
});
