// Builds the app and its gateway, each only if its sources have changed.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { withBuildLock } from './build_lock.mjs';
import { root, stop } from './install.mjs';

/**
 * Part of both targets, so a change in any of these rebuilds the app as well as the gateway.
 */
const SHARED = ['src', 'build', 'package-lock.json'];
const TARGETS = [
  {
    name: 'app',
    command: 'vite build',
    output: 'dist/index.html',
    sources: [...SHARED, 'public', 'index.html', 'vite.config.ts'],
  },
  {
    name: 'gateway',
    command: 'vite build --config gateway/vite.config.ts',
    output: 'gateway/dist/main.js',
    sources: [...SHARED, 'gateway', 'service'],
  },
];

export function build() {
  for (const { name, command, output, sources } of TARGETS) {
    const stampFile = join(root, '.cache/built', name);
    const fingerprint = fingerprintOf(sources);
    // Both conditions are needed: the stamp can outlive an output that somebody has deleted, and
    // an existing output can be older than its sources.
    if (existsSync(join(root, output)) && readIfExists(stampFile) === fingerprint) continue;
    console.log(`Building the ${name}...`);
    // Removed before the build starts, so that a failed or interrupted build leaves no stamp and
    // the next run tries again.
    rmSync(stampFile, { force: true });
    const { status, stdout, stderr } = spawnSync(`npx ${command}`, {
      cwd: root,
      shell: true,
      encoding: 'utf8',
    });
    if (status !== 0) stop(`${stdout}${stderr}\nThe ${name} could not be built.`);
    mkdirSync(join(root, '.cache/built'), { recursive: true });
    // Stores the fingerprint taken before the build. If a source is edited while the build runs,
    // the next fingerprint differs and the target is built again.
    writeFileSync(stampFile, fingerprint);
  }
}

/** Changes whenever a file is written, added or deleted. */
function fingerprintOf(sources) {
  // Sorted so that the hash does not depend on the order in which folders are listed.
  const files = sources.flatMap((source) => filesIn(join(root, source))).sort();
  const lines = files.map((file) => {
    const { mtimeMs, size } = statSync(file);
    return `${file} ${mtimeMs} ${size}`;
  });
  return createHash('sha256').update(lines.join('\n')).digest('hex');
}

function filesIn(path) {
  if (!statSync(path).isDirectory()) return [path];
  // Skips build results: `gateway/dist` lies inside the `gateway` source, so each build would
  // otherwise change the gateway's own fingerprint.
  const names = readdirSync(path).filter((name) => name !== 'dist');
  return names.flatMap((name) => filesIn(join(path, name)));
}

function readIfExists(file) {
  return existsSync(file) ? readFileSync(file, 'utf8') : '';
}

// Builds only when run directly; scripts that import `build` take the lock themselves.
if (process.argv[1] === fileURLToPath(import.meta.url)) await withBuildLock(build);
