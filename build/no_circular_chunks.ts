import type { Plugin } from 'vite';

/**
 * Fails the build if chunks import each other in a circle, since one of them
 * would run before its imports are initialized.
 */
export function noCircularChunks(): Plugin {
  return {
    name: 'no-circular-chunks',
    apply: 'build',
    generateBundle(_options, bundle) {
      const importsOf = (name: string) => {
        const file = bundle[name];
        return file?.type === 'chunk' ? file.imports : [];
      };
      for (const name of Object.keys(bundle)) {
        const reachable = new Set(importsOf(name));
        for (const other of reachable) for (const next of importsOf(other)) reachable.add(next);
        if (reachable.has(name))
          this.error(`${name} imports itself over other chunks: merge fewer shared chunks.`);
      }
    },
  };
}
