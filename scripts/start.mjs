// Starts everything on a fresh clone: installs, builds what changed, serves it.
import { spawnSync } from 'node:child_process';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { install, root, stop } from './install.mjs';

const SOURCES = [
  'build',
  'src',
  'gateway',
  'service',
  'public',
  'index.html',
  'vite.config.ts',
  'package-lock.json',
];
const RESULTS = ['dist/index.html', 'gateway/dist/main.js'];

install();
const builtAt = Math.min(...RESULTS.map((result) => writtenAt(join(root, result))));
if (SOURCES.some((source) => changedAt(join(root, source)) > builtAt)) build();

await import('../gateway/dist/main.js');

function build() {
  console.log('Building the app...');
  const { status, stdout, stderr } = spawnSync('npm run build', {
    cwd: root,
    shell: true,
    encoding: 'utf8',
  });
  if (status !== 0) stop(`${stdout}${stderr}\nThe app could not be built.`);
}

function writtenAt(path) {
  return statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
}

/** When a file, or anything inside a folder, last changed; removing a file changes its folder. */
function changedAt(path) {
  const stat = statSync(path);
  if (!stat.isDirectory()) return stat.mtimeMs;
  const names = readdirSync(path).filter((name) => name !== 'dist');
  return Math.max(stat.mtimeMs, ...names.map((name) => changedAt(join(path, name))));
}
