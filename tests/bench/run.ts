import { readdir } from 'node:fs/promises';
import { register } from 'node:module';
import { takeExceeded } from './limits';

register('./asset_loader.mjs', import.meta.url);

// Runs all benchmarks in this folder, or only those whose file name contains one of the arguments.
const wanted = process.argv.slice(2);
const files = (await readdir(import.meta.dirname)).filter(
  (file) =>
    file.endsWith('.bench.ts') &&
    (wanted.length === 0 || wanted.some((name) => file.includes(name))),
);
const tooSlow: string[] = [];
for (const file of files.sort()) {
  const { run }: { run: () => Promise<void> } = await import(`./${file}`);
  await run();
  if (takeExceeded()) tooSlow.push(file.replace('.bench.ts', ''));
}
if (tooSlow.length > 0) {
  console.error(`These benchmarks exceed a limit: ${tooSlow.join(', ')}`);
  process.exitCode = 1;
}
