import { readFile } from 'node:fs/promises';
import type { Plugin } from 'vite';

/**
 * Imports a symbol as its outline alone. As a picture of its own each one would cost a cheap phone
 * several milliseconds, even the smallest.
 */
export function iconOutlines(): Plugin {
  return {
    name: 'icon-outlines',
    enforce: 'pre',
    async load(id) {
      if (!/@material-symbols.*\.svg$/.test(id)) return null;
      const [, outline] = / d="([^"]+)"/.exec(await readFile(id, 'utf8')) ?? [];
      if (!outline) throw new Error(`${id} has no outline`);
      return `export default ${JSON.stringify(outline)};`;
    },
  };
}
