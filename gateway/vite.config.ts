import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import { ownAddresses } from '../build/own_addresses.ts';

const target = fileURLToPath(new URL('dist', import.meta.url));

/** Makes few files of the gateway, the example service and their packages: they start sooner and take less memory. */
export default defineConfig({
  publicDir: false,
  plugins: [ownAddresses(target)],
  ssr: { noExternal: true },
  build: {
    ssr: true,
    outDir: target,
    target: 'node20',
    rolldownOptions: {
      // The browser tests look into the same server and service that everybody starts.
      input: ['gateway/main.ts', 'gateway/server.ts', 'gateway/targets.ts', 'service/service.ts'],
      output: {
        // Side by side, as `ownAddresses` expects them.
        chunkFileNames: '[name].js',
        // Without blanks and comments; the names stay, for those who read of an error.
        minify: { compress: false, mangle: false, codegen: true },
      },
    },
  },
});
