import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';

const LOADER = fileURLToPath(new URL('../src/app/import_with_retry.ts', import.meta.url));

/**
 * Has the app's own loader bring the files of a part before they are imported, in place of the build
 * tool's, which a lost file stops for good.
 */
export function patientImports(): Plugin {
  /** The scripts of parts that are style only: the build tool takes them out in the end. */
  const emptied = new Set<string>();
  return {
    name: 'patient-imports',
    apply: 'build',
    config: () => ({
      build: {
        modulePreload: {
          // A part of a single file is not listed by itself.
          resolveDependencies: (file, others, { hostType }) =>
            hostType === 'js' && !emptied.has(file) ? [...new Set([file, ...others])] : others,
        },
      },
    }),
    transform: {
      filter: { id: /vite\/preload-helper\.js$/ },
      handler: () => ({
        code: `export { importWithRetry as __vitePreload } from ${JSON.stringify(LOADER)};`,
        map: null,
      }),
    },
    generateBundle: {
      order: 'pre',
      handler(_options, bundle) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
        for (const { fileName, moduleIds } of chunks) {
          if (moduleIds.every((id) => id.endsWith('.css'))) emptied.add(fileName);
        }
        if (!chunks.some(({ moduleIds }) => moduleIds.includes(LOADER))) {
          this.error('The build tool imports in another way: adapt this plugin to it.');
        }
      },
    },
  };
}
