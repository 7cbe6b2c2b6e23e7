import { defineConfig } from '@playwright/test';

export default defineConfig({
  outputDir: '../../test-results',
  fullyParallel: true,
  forbidOnly: !!process.env.CI,
  timeout: 300_000,
  expect: { timeout: 60_000 },
  reporter: 'list',
});
