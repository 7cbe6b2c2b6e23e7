import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { root, stop } from './install.mjs';

/** Runs a command. If the command fails, exits this process. */
export function run(command, env) {
  if (!runSucceeds(command, env)) stop(`\nFailed: ${command}`);
}

export function runSucceeds(command, env = {}) {
  const options = { cwd: root, shell: true, stdio: 'inherit', env: { ...process.env, ...env } };
  return spawnSync(command, options).status === 0;
}

/** The paths where a program with one of these names could be installed. */
export function candidatePaths(...names) {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return folders.flatMap((folder) => names.map((name) => join(folder, name)));
}

/** The path of an installed program; undefined if it is missing. */
export const findProgram = (name) => candidatePaths(name).find(existsSync);

export const isRoot = process.getuid?.() === 0;

/** Whether `debianInstall` works on this system. */
export function hasDebianPackages() {
  const release = '/etc/os-release';
  return isRoot && existsSync(release) && /^ID="?debian"?$/m.test(readFileSync(release, 'utf8'));
}

export const debianInstall = (packages) =>
  `apt-get update -qq && apt-get install -y -qq ${packages}`;
