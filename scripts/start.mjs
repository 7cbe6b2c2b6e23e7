// Starts everything on a fresh clone: installs, builds what changed, serves it.
import { build } from './build.mjs';
import { install } from './install.mjs';
import { inTurn } from './turns.mjs';

await inTurn(() => {
  install();
  build();
});

await import('../gateway/dist/main.js');
