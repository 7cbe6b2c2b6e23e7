import type { Plugin } from 'vite';

/**
 * Puts the style of the opening into the page itself: its first picture waits for no other file. The file stays,
 * since other parts name it.
 */
export function inlineStyle(): Plugin {
  return {
    name: 'inline-style',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(page, { bundle = {} }) {
        return page.replace(/<link rel="stylesheet"[^>]* href="\/([^"]+)">/g, (_link, name) => {
          const file = bundle[name];
          if (file?.type !== 'asset') throw new Error(`The page has no style ${name}`);
          return `<style data-file="/${name}">${file.source}</style>`;
        });
      },
    },
  };
}
