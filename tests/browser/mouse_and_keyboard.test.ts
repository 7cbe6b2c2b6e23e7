import type { Page } from '@playwright/test';
import type { RunningService } from '../../service/service';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, openHome, test } from './app';

// Too narrow to show the member list beside the chat.
test.use({ isMobile: false, hasTouch: false, viewport: { width: 800, height: 700 } });

const members = (page: Page) => page.getByRole('complementary', { name: 'Users' });

/** Enters a room. Returns the connection of Huda, who is already there. */
async function enter(page: Page, service: RunningService): Promise<TestClient> {
  const huda = await TestClient.enter(service, 'Huda', '2003');
  await openHome(page, 'English');
  await enterRoom(page, 'English Practice', 'Finch');
  return huda;
}

test('the mouse selects text in the chat instead of pulling the member list open', async ({
  page,
  service,
}) => {
  const huda = await enter(page, service);
  await huda.request('CHAT_SEND', { text: 'Tea with mint and a little sugar' });
  const text = page.getByRole('log').getByText('Tea with mint');
  // Waits until the chat has scrolled to the new line.
  await text.hover({ position: { x: 1, y: 10 } });
  await page.mouse.down();
  const { x, y, width } = (await text.boundingBox())!;
  await page.mouse.move(x + width - 1, y + 10, { steps: 10 });
  await page.mouse.up();
  expect(await page.evaluate(() => `${getSelection()}`)).toContain('with mint and a little');
  await expect(members(page)).toBeHidden();
});
