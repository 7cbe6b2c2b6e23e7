import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['{src,gateway,service}/**/*.test.ts', 'tests/*.test.ts'],
    setupFiles: ['src/i18n/testing.ts', 'tests/patience.ts'],
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 30_000 } },
    // Many tests provoke errors that the code logs, so only the logs of failed tests are shown.
    silent: 'passed-only',
  },
});
