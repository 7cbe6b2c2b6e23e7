import { readFile } from 'node:fs/promises';
import type { Plugin } from 'vite';

/** Adds the service worker to the build and tells it the names of the scripts and styles. */
export function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: 'build',
    async generateBundle(_options, bundle) {
      const files = Object.keys(bundle).filter((name) => /\.(js|css)$/.test(name));
      const source = await readFile(new URL('service_worker.js', import.meta.url), 'utf8');
      const list = JSON.stringify(files.map((name) => `/${name}`));
      this.emitFile({
        type: 'asset',
        fileName: 'service_worker.js',
        source: source.replace('const FILES = [];', () => `const FILES = ${list};`),
      });
    },
  };
}
