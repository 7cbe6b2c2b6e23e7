import { relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';

const target = fileURLToPath(new URL('dist', import.meta.url));

/** Makes few files of the gateway, the example service and their packages: they start sooner and take less memory. */
export default defineConfig({
  publicDir: false,
  plugins: [ownAddresses()],
  ssr: { noExternal: true },
  build: {
    ssr: 'gateway/main.ts',
    outDir: target,
    target: 'node20',
    rolldownOptions: {
      // Without blanks and comments; the names stay, for those who read of an error.
      output: { minify: { compress: false, mangle: false, codegen: true } },
    },
  },
});

/** Code that looks for files beside itself finds them from the built file too. */
function ownAddresses(): Plugin {
  return {
    name: 'own-addresses',
    transform(code, id) {
      if (id.includes('node_modules') || !code.includes('import.meta.url')) return;
      const source = JSON.stringify(relative(target, id));
      return code.replaceAll('import.meta.url', `new URL(${source}, import.meta.url).href`);
    },
  };
}
