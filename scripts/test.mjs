// Runs all checks, and stops at the first one that fails.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { withBuildLock } from './build_lock.mjs';
import {
  candidatePaths,
  debianInstall,
  findProgram,
  hasDebianPackages,
  isRoot,
  run,
  runSucceeds,
} from './commands.mjs';
import { install, stop } from './install.mjs';

/** The names of the browsers for the tests, on Debian and other systems. */
const BROWSERS = ['chromium', 'chromium-headless-shell'];

await withBuildLock(install);
for (const check of ['lint', 'types', 'unit']) run(`npm run ${check}`);
run('npm run browser', { CHROMIUM: await chooseBrowser(), PATIENT: 'on' });
console.log('\nAll checks passed.');

/**
 * Installs missing browsers. Returns "" if that succeeds, so that each test can run in the lightest browser
 * that supports it. Otherwise returns the path of a single browser for all tests.
 */
async function chooseBrowser() {
  const { CHROMIUM = '' } = process.env;
  const { chromium } = await import('@playwright/test');
  // Playwright always installs its own browsers together, so checking one is enough.
  if (CHROMIUM || BROWSERS.every(findProgram) || existsSync(chromium.executablePath()))
    return CHROMIUM;

  console.log('\nThe browser tests need Chromium and its headless shell: installing them...');
  const command = hasDebianPackages()
    ? debianInstall(BROWSERS.join(' '))
    : `npx playwright install ${isRoot ? '--with-deps ' : ''}chromium`;
  if (runSucceeds(command)) return '';
  const found = [...installedBrowsers(), chromium.executablePath()].find(existsSync);
  if (!found) stop('Chromium could not be installed. Set CHROMIUM to the path of a browser.');
  console.log(`All browser tests run in ${found}.`);
  return found;
}

function installedBrowsers() {
  const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome'];
  const { LOCALAPPDATA, PROGRAMFILES, 'PROGRAMFILES(X86)': PROGRAMFILES_X86 } = process.env;
  return [
    ...candidatePaths(...names),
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
