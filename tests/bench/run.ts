import { readdir } from 'node:fs/promises';
import { register } from 'node:module';

register('./asset_loader.mjs', import.meta.url);

// Runs all benchmarks in this folder, or only those whose file name contains one of the arguments.
const wanted = process.argv.slice(2);
const files = (await readdir(import.meta.dirname)).filter(
  (file) =>
    file.endsWith('.bench.ts') &&
    (wanted.length === 0 || wanted.some((name) => file.includes(name))),
);
for (const file of files.sort()) {
  const { run }: { run: () => Promise<void> } = await import(`./${file}`);
  await run();
}
