// Starts everything on a fresh clone: installs, builds what changed, serves it.
import { spawnSync } from 'node:child_process';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { install, root, stop } from './install.mjs';

const SOURCES = ['src', 'public', 'index.html', 'vite.config.ts', 'package-lock.json'];

install();
if (SOURCES.some((source) => changedAt(join(root, source)) > builtAt())) build();

const { register } = await import('tsx/esm/api');
register();
await import('../gateway/main.ts');

function build() {
  console.log('Building the app...');
  const { status, stdout, stderr } = spawnSync('npm run build', {
    cwd: root,
    shell: true,
    encoding: 'utf8',
  });
  if (status !== 0) stop(`${stdout}${stderr}\nThe app could not be built.`);
}

function builtAt() {
  return statSync(join(root, 'dist', 'index.html'), { throwIfNoEntry: false })?.mtimeMs ?? 0;
}

/** When a file, or anything inside a folder, last changed; removing a file changes its folder. */
function changedAt(path) {
  const stat = statSync(path);
  if (!stat.isDirectory()) return stat.mtimeMs;
  return Math.max(stat.mtimeMs, ...readdirSync(path).map((name) => changedAt(join(path, name))));
}
