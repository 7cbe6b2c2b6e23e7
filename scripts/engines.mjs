// Runs the main scenario of the app in three browser engines.
import { build } from './build.mjs';
import { withBuildLock } from './build_lock.mjs';
import { debianInstall, findProgram, hasDebianPackages, run } from './commands.mjs';
import { install, stop } from './install.mjs';

/** The programs that are needed, with the Debian package of each. */
const PROGRAMS = {
  chromedriver: 'chromium-driver',
  WebKitWebDriver: 'webkit2gtk-driver',
  'firefox-esr': 'firefox-esr',
  Xvfb: 'xvfb',
  pulseaudio: 'pulseaudio',
};

const missing = Object.entries(PROGRAMS).filter(([name]) => !findProgram(name));
if (missing.length) {
  const packages = missing.map(([, name]) => name).join(' ');
  if (!hasDebianPackages()) {
    const programs = missing.map(([name]) => name).join(', ');
    stop(`This needs ${programs}. On Debian: apt-get install ${packages}`);
  }
  console.log('\nInstalling the browsers...');
  run(debianInstall(`--no-install-recommends ${packages}`));
}
await withBuildLock(() => {
  install();
  build();
});
run('npx playwright test --config tests/engines');
