import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { root, stop } from './install.mjs';

/** Ends this process, too, when the command fails. */
export function run(command, env = {}) {
  const { status } = spawnSync(command, {
    cwd: root,
    shell: true,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  });
  if (status !== 0) stop(`\nFailed: ${command}`);
}

/** Where a program with one of these names may be. */
export function pathsOf(...names) {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return folders.flatMap((folder) => names.map((name) => join(folder, name)));
}

export const isRoot = process.getuid?.() === 0;

/** Whether `installPackages` can do anything here. */
export function hasDebianPackages() {
  const release = '/etc/os-release';
  return isRoot && existsSync(release) && /^ID="?debian"?$/m.test(readFileSync(release, 'utf8'));
}

export function installPackages(names) {
  run(`apt-get update -qq && apt-get install -y -qq ${names}`);
}
