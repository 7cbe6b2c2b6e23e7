import { defineConfig } from '@playwright/test';
import { browsers } from './browsers';

export default defineConfig({
  projects: Object.keys(browsers).map((name) => ({ name })),
  outputDir: '../../test-results',
  fullyParallel: true,
  forbidOnly: !!process.env.CI,
  // A busy machine can cause a single timeout. A real fault also fails the retry.
  retries: 1,
  timeout: 300_000,
  expect: { timeout: 60_000 },
  reporter: 'list',
});
