import { test as base, expect, type Page } from '@playwright/test';
import { type Gateway, startGateway } from '../../gateway/server';
import { type RunningService, startService } from '../../service/service';

interface Servers {
  /** The room service that the app talks to; tests let others act in it. */
  readonly service: RunningService;
  readonly gateway: Gateway;
}

/** Each worker has its own service and gateway; each test its own browser storage. */
export const test = base.extend<object, Servers>({
  service: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of the fixtures here.
    async ({}, use) => {
      const service = await startService();
      await use(service);
      await service.close();
    },
    { scope: 'worker' },
  ],
  gateway: [
    async ({ service }, use) => {
      const gateway = await startGateway({ serviceUrl: service.url });
      await use(gateway);
      await gateway.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ gateway }, use) => use(gateway.url),
});

export { expect };

/** Starts the app for the first time and answers its question for the language. */
export async function openHome(page: Page, language: 'English' | 'العربية' | 'Français') {
  await page.goto('/');
  await page.getByRole('dialog').getByRole('button', { name: language }).click();
  await expect(page.getByRole('navigation')).toBeVisible();
}
