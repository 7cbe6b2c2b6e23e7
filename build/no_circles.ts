import type { Plugin } from 'vite';

/** Refuses a build whose files import each other: one of them would run before what it reads is there. */
export function noCircles(): Plugin {
  return {
    name: 'no-circles',
    apply: 'build',
    generateBundle(_options, bundle) {
      const importsOf = (name: string) => {
        const file = bundle[name];
        return file?.type === 'chunk' ? file.imports : [];
      };
      for (const name of Object.keys(bundle)) {
        const needed = new Set(importsOf(name));
        for (const other of needed) for (const next of importsOf(other)) needed.add(next);
        if (needed.has(name)) this.error(`${name} imports itself: merge fewer shared files.`);
      }
    },
  };
}
