/*
 * Brings the project's npm packages in line with the lock file, and provides the project root and
 * the fatal exit that other scripts use. Installing first checks the Node version, then compares
 * two package lists, and runs `npm ci` only if they differ.
 */
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** Installs the packages if any from the lock file is missing. */
export function install() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  // 20.18 is refused, while 20.19 and 22.0 pass.
  if (major < 20 || (major === 20 && minor < 19)) {
    stop(`This needs Node 20.19 or later; this is Node ${process.versions.node}.`);
  }
  if (isInstalled()) return;

  console.log('Installing packages (only the first time)...');
  const { status, stdout, stderr } = spawnSync('npm ci --loglevel=error', {
    cwd: root,
    shell: true,
    encoding: 'utf8',
    maxBuffer: 64 * 1024 * 1024,
  });
  if (status !== 0) stop(`${stdout}${stderr}\nThe packages could not be installed.`);
}

/** npm records what it has installed, without the optional packages for other systems. */
function isInstalled() {
  const wanted = readPackages('package-lock.json');
  const present = readPackages('node_modules/.package-lock.json');
  // The entry with the path '' is the project itself, not a package. An optional package may be
  // absent, but if present it must have the wanted version.
  return Object.entries(wanted).every(
    ([path, { version, optional }]) =>
      path === '' || present[path]?.version === version || (optional && !present[path]),
  );
}

function readPackages(file) {
  try {
    return JSON.parse(readFileSync(new URL(`../${file}`, import.meta.url), 'utf8')).packages;
  } catch {
    // Before the first install npm's record does not exist; the empty list then makes the required
    // packages count as missing.
    return {};
  }
}

export function stop(message) {
  console.error(message);
  process.exit(1);
}
