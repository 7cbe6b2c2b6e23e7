import { readFile } from 'node:fs/promises';
import type { Plugin, Rollup } from 'vite';

/** Adds the service worker to the build and tells it the names of the scripts and styles. */
export function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: 'build',
    generateBundle: {
      // After the scripts are gone that held nothing but a style.
      order: 'post',
      async handler(_options, bundle) {
        const files = Object.values(bundle)
          .filter((file) => /\.(js|css)$/.test(file.fileName) && !isSpare(file))
          .map(({ fileName }) => `/${fileName}`);
        const source = await readFile(
          new URL('../src/app/service_worker.js', import.meta.url),
          'utf8',
        );
        this.emitFile({
          type: 'asset',
          fileName: 'service_worker.js',
          source: source.replace(
            'const FILES = [];',
            () => `const FILES = ${JSON.stringify(files)};`,
          ),
        });
      },
    },
  };
}

/** Texts that hardly anybody ever needs. */
function isSpare(file: Rollup.OutputAsset | Rollup.OutputChunk): boolean {
  return file.type === 'chunk' && file.moduleIds.some((id) => id.includes('/i18n/spare/'));
}
