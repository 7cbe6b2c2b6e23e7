import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import { sourceUrls } from '../build/source_urls.ts';

const target = fileURLToPath(new URL('dist', import.meta.url));

/**
 * Bundles the gateway, the example service and their packages into a few files, which start
 * faster and take less memory.
 */
export default defineConfig({
  publicDir: false,
  plugins: [sourceUrls(target)],
  ssr: { noExternal: true },
  build: {
    ssr: true,
    outDir: target,
    target: 'node20',
    rolldownOptions: {
      // The browser tests import the same server and service that `npm start` runs.
      input: ['gateway/main.ts', 'gateway/server.ts', 'gateway/targets.ts', 'service/service.ts'],
      output: {
        // Puts all files into one folder, as `sourceUrls` expects.
        chunkFileNames: '[name].js',
        // Removes only whitespace and comments: names stay readable in stack traces.
        minify: { compress: false, mangle: false, codegen: true },
      },
    },
  },
});
