import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { iconOutlines } from './build/icon_outlines.ts';
import { inlineStyle } from './build/inline_style.ts';
import { noCircularChunks } from './build/no_circular_chunks.ts';
import { precompress } from './build/precompress.ts';
import { preloadStart } from './build/preload_start.ts';
import { retryImports } from './build/retry_imports.ts';

export default defineConfig({
  plugins: [
    react(),
    iconOutlines(),
    inlineStyle(),
    preloadStart(),
    noCircularChunks(),
    retryImports(),
    precompress(),
  ],
  build: {
    target: 'es2022',
    outDir: 'dist',
    assetsDir: 'bundle',
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      output: {
        codeSplitting: {
          // On a bad network, each request takes a long time, so code that is needed
          // together is in one chunk. Groups are listed in the order in which they are
          // needed, so that shared files go into the earliest one.
          groups: [
            // The splash screen and the first requests. Kept small, so that it loads quickly.
            { name: 'main', tags: ['$initial'], priority: 5 },
            { name: 'start', test: /[\\/]app[\\/]start\.tsx$/, priority: 4 },
            { name: 'home', test: /[\\/](entry_dialog|home_drawer)\.tsx$/, priority: 3 },
            { name: 'room', test: /[\\/]room_(chat_screen\.tsx|connection\.ts)$/, priority: 2 },
            // Without this group, these modules would be spread over several `shared` chunks,
            // which may import each other in a circle.
            { name: 'purchases', test: /[\\/]account[\\/]store[\\/]/, priority: 1 },
            {
              name: 'shared',
              minShareCount: 2,
              entriesAware: true,
              entriesAwareMergeThreshold: 5000,
            },
          ],
        },
      },
    },
  },
  worker: { format: 'es' },
});
