import type { Locator } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, openHome, openMenuOf, swipe, test } from './app';

// With mobile emulation, the browser has no swipe gesture for going back.
test.use({ isMobile: false });

test('swiping sideways does not navigate the browser', {
  tag: '@whole-browser',
}, async ({ page, service }) => {
  await openHome(page, 'English');
  const expectToStay = async (screen: Locator) => {
    await expect(screen).toBeVisible();
    for (const y of [230, 450]) {
      // The pause prevents momentum. Otherwise the next tap would only stop the scrolling.
      await swipe(page, [90, y], [380, y], 100);
      // Waits as long as the browser's arrow animation, after which it would go back.
      await page.waitForTimeout(500);
      await expect(screen).toBeVisible();
      await expect(page.getByRole('dialog')).toHaveCount(0);
    }
  };
  await expectToStay(page.getByRole('main', { name: 'Rooms' }));
  await page.getByRole('button', { name: 'Store' }).tap();
  await expectToStay(page.getByRole('main', { name: 'Store' }));
  await page.getByRole('button', { name: 'Rooms' }).tap();
  await enterRoom(page, 'Poetry Night', 'Heron');
  await expectToStay(page.getByRole('log', { name: 'Room chat' }));
  const dalia = await TestClient.enterAs('master', service, '1003');
  await (await openMenuOf(page, 'Dalia')).getByRole('button', { name: 'View profile' }).tap();
  await expectToStay(page.getByRole('main', { name: 'Dalia' }));
  await dalia.disconnect();
});
