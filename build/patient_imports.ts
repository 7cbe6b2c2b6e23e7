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
        // A part of a single file is not listed by itself.
        for (const file of Object.values(bundle)) {
          if (file.type !== 'chunk') continue;
          file.code = file.code.replace(
            /(import\(`\.\/([^`]+)`\)(?:(?!import\().)*?,)\[\]\)/g,
            (_call, call, name) => `${call}["bundle/${name}"])`,
          );
        }
      },
    },
  };
}
