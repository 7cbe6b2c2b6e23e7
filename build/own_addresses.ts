import { relative } from 'node:path';
import type { Plugin } from 'vite';

/** Code that looks for files beside itself finds them from the built file too, which lies in `target`. */
export function ownAddresses(target: string): Plugin {
  return {
    name: 'own-addresses',
    transform(code, id) {
      if (id.includes('node_modules') || !code.includes('import.meta.url')) return;
      const source = JSON.stringify(relative(target, id));
      return code.replaceAll('import.meta.url', `new URL(${source}, import.meta.url).href`);
    },
  };
}
