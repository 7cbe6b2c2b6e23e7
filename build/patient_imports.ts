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
    config: () => ({
      build: {
        modulePreload: {
          // A part of a single file is not listed by itself.
          resolveDependencies: (file, others, { hostType }) =>
            hostType === 'js' ? [...new Set([file, ...others])] : others,
        },
      },
    }),
    transform: {
      filter: { id: /vite\/preload-helper\.js$/ },
      handler: () => ({
        code: `export { importPatiently as __vitePreload } from ${JSON.stringify(LOADER)};`,
        map: null,
      }),
    },
    generateBundle(_options, bundle) {
      const files = Object.values(bundle);
      if (!files.some((file) => file.type === 'chunk' && file.moduleIds.includes(LOADER))) {
        this.error('The build tool imports in another way: adapt this plugin to it.');
      }
    },
  };
}
