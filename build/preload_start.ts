/*
 * Looks up one chunk by name in the finished bundle and returns link tags for it, its static
 * imports and its own styles, which Vite adds to the page.
 */
import type { Plugin } from 'vite';

/** Preloads the chunk `start`, which contains the home screen, together with the small script that imports it. */
export function preloadStart(): Plugin {
  return {
    name: 'preload-start',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_page, { bundle = {}, chunk: entryChunk }) {
        const files = Object.values(bundle);
        const start = files.find((file) => file.type === 'chunk' && file.name === 'start');
        if (start?.type !== 'chunk') throw new Error('The app has no main chunk');
        // The page already loads the entry chunk with its own script tag.
        const scripts = [start.fileName, ...start.imports].filter(
          (name) => name !== entryChunk?.fileName,
        );
        const styles = start.viteMetadata?.importedCss ?? [];
        return [
          ...scripts.map((name) => preload(name, { rel: 'modulepreload' })),
          ...[...styles].map((name) => preload(name, { rel: 'preload', as: 'style' })),
        ];
      },
    },
  };
}

function preload(name: string, attrs: Record<string, string>) {
  // Module scripts are fetched in CORS mode, and a preload in another mode would not be reused.
  const link = { ...attrs, crossorigin: true, href: `/${name}` };
  return { tag: 'link', injectTo: 'head' as const, attrs: link };
}
