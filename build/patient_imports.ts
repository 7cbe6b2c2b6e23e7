import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';

const LOADER = fileURLToPath(new URL('../src/app/import_patiently.ts', import.meta.url));

/**
 * Has the app's own loader bring the files of a part before they are imported, in place of the build
 * tool's, which a lost file stops for good.
 */
export function patientImports(): Plugin {
  return {
    name: 'patient-imports',
    apply: 'build',
    transform: {
      filter: { id: /vite\/preload-helper\.js$/ },
      handler: () => ({
        code: `export { importPatiently as __vitePreload } from ${JSON.stringify(LOADER)};`,
        map: null,
      }),
    },
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
        let named = 0;
        for (const chunk of chunks) {
          // A part of a single file is not listed by itself.
          chunk.code = chunk.code.replace(
            /(import\(`\.\/([^`]+)`\)(?:(?!import\().)*?,)\[\]\)/g,
            (_call, call, name) => {
              named += 1;
              return `${call}["bundle/${name}"])`;
            },
          );
        }
        const isLoaderThere = chunks.some(({ moduleIds }) => moduleIds.includes(LOADER));
        if (named === 0 || !isLoaderThere) {
          this.error('The build tool writes its imports in another way: adapt this plugin to it.');
        }
      },
    },
  };
}
