// Starts everything, even on a fresh clone: installs the packages, builds what has changed, and serves it.
import { build } from './build.mjs';
import { withBuildLock } from './build_lock.mjs';
import { install } from './install.mjs';

await withBuildLock(() => {
  install();
  build();
});

await import('../gateway/dist/main.js');
