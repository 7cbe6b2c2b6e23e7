import { relative } from 'node:path';
import type { Plugin } from 'vite';

/**
 * Keeps `import.meta.url` pointing to the source file after the build, so that the code in `target` still
 * finds the files next to its sources.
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
