// Runs every check, and stops at the first one that fails.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { hasDebianPackages, installPackages, isRoot, pathsOf, run } from './commands.mjs';
import { install, stop } from './install.mjs';
import { inTurn } from './turns.mjs';

await inTurn(install);
for (const check of ['lint', 'types', 'unit']) run(`npm run ${check}`);
run('npm run browser', { CHROMIUM: await findChromium() });
console.log('\nAll checks passed.');

async function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const { chromium } = await import('@playwright/test');
  const find = () => [...installedBrowsers(), chromium.executablePath()].find(existsSync);
  const found = find();
  if (found) return found;

  console.log('\nThe browser tests need Chromium: installing it...');
  if (hasDebianPackages()) installPackages('chromium');
  else run(`npx playwright install ${isRoot ? '--with-deps ' : ''}chromium`);
  return find() ?? stop('Chromium could not be installed. Set CHROMIUM to the path of a browser.');
}

function installedBrowsers() {
  const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome'];
  const { LOCALAPPDATA, PROGRAMFILES, 'PROGRAMFILES(X86)': PROGRAMFILES_X86 } = process.env;
  return [
    ...pathsOf(...names),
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
