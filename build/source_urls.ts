import { relative } from 'node:path';
import type { Plugin } from 'vite';

/**
 * Keeps `import.meta.url` pointing at the source file after the build. The code in `target` thus
 * still finds the files beside its sources.
 */
export function sourceUrls(target: string): Plugin {
  return {
    name: 'source-urls',
    transform(code, id) {
      if (id.includes('node_modules') || !code.includes('import.meta.url')) return;
      const sourcePath = JSON.stringify(relative(target, id));
      return code.replaceAll('import.meta.url', `new URL(${sourcePath}, import.meta.url).href`);
    },
  };
}
