// Starts everything on a fresh clone: installs, builds what changed, serves it.
import { build } from './build.mjs';
import { withBuildLock } from './build_lock.mjs';
import { install } from './install.mjs';

await withBuildLock(() => {
  install();
  build();
});

await import('../gateway/dist/main.js');
