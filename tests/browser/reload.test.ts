import { enterRoom, expect, memberOf, openHome, test } from './app';

test('a reload leads back into the room and to what was typed, until the user leaves', async ({
  page,
  context,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Maha');
  const field = page.getByRole('textbox', { name: 'Write a room message…' });
  await field.fill('half a sentence');
  // Not every letter is written down by itself.
  await page.waitForTimeout(400);
  expect(await page.evaluate(() => JSON.stringify({ ...sessionStorage }))).not.toContain('Maha');

  await page.reload();
  await expect(field).toHaveValue('half a sentence');
  await expect.poll(() => memberOf(service, '1003', 'Maha')).toBeTruthy();
  await field.press('End');
  await page.getByRole('button', { name: 'Send' }).click();
  await expect(page.getByRole('log').getByText('half a sentence')).toBeVisible();

  const otherTab = await context.newPage();
  await otherTab.goto('/');
  await expect(otherTab.getByRole('navigation')).toBeVisible();
  await otherTab.close();

  await page.goBack();
  await page.getByRole('button', { name: 'Leave' }).click();
  await expect(page.getByRole('navigation')).toBeVisible();
  await page.reload();
  await expect(page.getByRole('navigation')).toBeVisible();
  await expect(page.getByRole('log')).toHaveCount(0);
});
