import { existsSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { chromium, defineConfig } from '@playwright/test';
import { findProgram } from './scripts/commands.mjs';

// If no path is set, Playwright starts its own browsers, which are always installed together.
const hasPlaywrightBrowsers = existsSync(chromium.executablePath());
const chromiumPath = process.env.CHROMIUM || findProgram('chromium');
const shellPath =
  process.env.CHROMIUM ||
  findProgram('chromium-headless-shell') ||
  (hasPlaywrightBrowsers ? undefined : chromiumPath);

const launchOptionsFor = (executablePath: string | undefined) => ({
  executablePath,
  args: [
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    // A host name for this machine that browsers don't trust without HTTPS, unlike localhost.
    '--host-resolver-rules=MAP plain.test 127.0.0.1',
  ],
});

// Set by `npm test`. During development, a wrong assertion should fail quickly instead.
const isPatient = !!process.env.PATIENT;

export default defineConfig({
  testDir: 'tests/browser',
  outputDir: 'test-results',
  fullyParallel: true,
  workers: Math.ceil(availableParallelism() * 0.75),
  forbidOnly: !!process.env.CI,
  // Generous, since tests check behavior, not speed: two or three phones on a busy machine can be slow.
  timeout: 300_000,
  expect: { timeout: isPatient ? 60_000 : 10_000 },
  // A busy machine can cause a single failure. A test that passes only on the retry may also have found a race.
  retries: isPatient ? 1 : 0,
  reporter: 'list',
  use: {
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'en-GB',
    serviceWorkers: 'block',
    // Recording every run would make the tests take 50% longer.
    trace: 'on-first-retry',
    // An element that doesn't appear in this time never will. Without this limit, the action
    // would wait until the whole test times out.
    actionTimeout: 60_000,
    navigationTimeout: 60_000,
    launchOptions: launchOptionsFor(chromiumPath),
  },
  projects: [
    // Notifications, media controls, swipe navigation and the clipboard need the full browser.
    { name: 'whole', grep: /@whole-browser/, use: { channel: 'chromium' } },
    // The headless shell runs all other tests with half the CPU time.
    {
      name: 'shell',
      grepInvert: /@whole-browser/,
      use: { launchOptions: launchOptionsFor(shellPath) },
    },
  ],
});
