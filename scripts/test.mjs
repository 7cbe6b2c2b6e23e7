// Runs every check, and stops at the first one that fails.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { install, root, stop } from './install.mjs';
import { inTurn } from './turns.mjs';

await inTurn(install);
for (const check of ['lint', 'types', 'unit']) run(`npm run ${check}`);
run('npm run browser', { CHROMIUM: await findChromium() });
console.log('\nAll checks passed.');

function run(command, env = {}) {
  const { status } = spawnSync(command, {
    cwd: root,
    shell: true,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  });
  if (status !== 0) stop(`\nFailed: ${command}`);
}

async function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const { chromium } = await import('@playwright/test');
  const find = () => [...installedBrowsers(), chromium.executablePath()].find(existsSync);
  const found = find();
  if (found) return found;

  console.log('\nThe browser tests need Chromium: installing it...');
  const isRoot = process.getuid?.() === 0;
  if (isRoot && isDebian()) run('apt-get update -qq && apt-get install -y -qq chromium');
  else run(`npx playwright install ${isRoot ? '--with-deps ' : ''}chromium`);
  return find() ?? stop('Chromium could not be installed. Set CHROMIUM to the path of a browser.');
}

function installedBrowsers() {
  const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome'];
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const { LOCALAPPDATA, PROGRAMFILES, 'PROGRAMFILES(X86)': PROGRAMFILES_X86 } = process.env;
  return [
    ...folders.flatMap((folder) => names.map((name) => join(folder, name))),
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    ...[LOCALAPPDATA, PROGRAMFILES, PROGRAMFILES_X86]
      .filter(Boolean)
      .flatMap((folder) => [
        join(folder, 'Chromium', 'Application', 'chrome.exe'),
        join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe'),
      ]),
  ];
}

function isDebian() {
  const release = '/etc/os-release';
  return existsSync(release) && /^ID="?debian"?$/m.test(readFileSync(release, 'utf8'));
}
