import { readFile } from 'node:fs/promises';
import type { Plugin } from 'vite';

/**
 * Imports only the path data of a symbol. Loaded as separate images, even the smallest symbols would each
 * cost several milliseconds on a cheap phone.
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
