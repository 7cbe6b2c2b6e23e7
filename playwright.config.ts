import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { defineConfig } from '@playwright/test';

const folders = (process.env.PATH ?? '').split(delimiter);
const installed = folders.map((folder) => join(folder, 'chromium')).find(existsSync);

export default defineConfig({
  testDir: 'tests/browser',
  outputDir: 'test-results',
  fullyParallel: true,
  workers: '50%',
  forbidOnly: !!process.env.CI,
  // Tests ask what happens, not how fast: two or three phones on a busy machine take their time.
  timeout: 300_000,
  expect: { timeout: 60_000 },
  // A busy machine can make one phone late; a fault fails twice.
  retries: 1,
  reporter: 'list',
  use: {
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'en-GB',
    serviceWorkers: 'block',
    trace: 'retain-on-failure',
    launchOptions: {
      executablePath: process.env.CHROMIUM || installed,
      args: [
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        // To browsers, this machine under another name is a page without HTTPS.
        '--host-resolver-rules=MAP plain.test 127.0.0.1',
      ],
    },
  },
});
