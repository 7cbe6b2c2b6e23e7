import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';

const LOADER = fileURLToPath(new URL('../src/app/import_with_retry.ts', import.meta.url));

/**
 * Makes dynamic imports use the app's own loader, which retries failed files. With the build tool's loader, a
 * file that failed once could not be imported until the page is reloaded.
 */
export function retryImports(): Plugin {
  /** The scripts of chunks that contain only styles. The build tool removes these scripts at the end. */
  const styleOnlyChunks = new Set<string>();
  return {
    name: 'retry-imports',
    apply: 'build',
    config: () => ({
      build: {
        modulePreload: {
          // If a chunk has no dependencies, its list doesn't even contain its own file.
          resolveDependencies: (file, others, { hostType }) =>
            hostType === 'js' && !styleOnlyChunks.has(file)
              ? [...new Set([file, ...others])]
              : others,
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
          if (moduleIds.every((id) => id.endsWith('.css'))) styleOnlyChunks.add(fileName);
        }
        if (!chunks.some(({ moduleIds }) => moduleIds.includes(LOADER))) {
          this.error('The build tool has changed its dynamic imports: adapt this plugin.');
        }
      },
    },
  };
}
