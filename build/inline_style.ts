import type { Plugin } from 'vite';

/**
 * Inlines the splash screen's styles into the page, so that the first frame doesn't wait for another file.
 * The stylesheet also stays in the build, since other chunks refer to it.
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
          if (file?.type !== 'asset') throw new Error(`The build has no style sheet ${name}`);
          return `<style data-file="/${name}">${file.source}</style>`;
        });
      },
    },
  };
}
