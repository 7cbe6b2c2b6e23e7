/*
 * Once the bundle is on disk, picks files by extension, reads them back in parallel and writes a
 * brotli and a gzip copy of each beside it. A failed read or write rejects the hook and so fails
 * the build.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import type { Plugin } from 'vite';

const compressions = { '.br': promisify(brotliCompress), '.gz': promisify<Buffer, Buffer>(gzip) };

/** Writes compressed copies of the built scripts and styles, which the gateway sends. */
export function precompress(): Plugin {
  return {
    name: 'precompress',
    apply: 'build',
    async writeBundle({ dir = '' }, bundle) {
      const names = Object.keys(bundle).filter((name) => /\.(js|css|svg|json|wasm)$/.test(name));
      await Promise.all(
        names.map(async (name) => {
          const content = await readFile(join(dir, name));
          for (const [extension, compress] of Object.entries(compressions)) {
            // `a.js` gets `a.js.br` and `a.js.gz`.
            await writeFile(join(dir, name + extension), await compress(content));
          }
        }),
      );
    },
  };
}
