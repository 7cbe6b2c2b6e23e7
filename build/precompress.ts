import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import type { Plugin } from 'vite';

const compressions = { '.br': promisify(brotliCompress), '.gz': promisify<Buffer, Buffer>(gzip) };

/** Lays compressed copies beside the built scripts and styles, for the gateway to send. */
export function precompress(): Plugin {
  return {
    name: 'precompress',
    apply: 'build',
    async writeBundle({ dir = '' }, bundle) {
      const names = Object.keys(bundle).filter((name) => /\.(js|css|svg|json|wasm)$/.test(name));
      await Promise.all(
        names.map(async (name) => {
          const content = await readFile(join(dir, name));
          for (const [ending, compress] of Object.entries(compressions)) {
            await writeFile(join(dir, name + ending), await compress(content));
          }
        }),
      );
    },
  };
}
