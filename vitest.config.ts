import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['{src,gateway,service}/**/*.test.ts', 'tests/*.test.ts'],
    setupFiles: 'src/i18n/testing.ts',
  },
});
