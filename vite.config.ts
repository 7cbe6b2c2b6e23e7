import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { precompress } from './gateway/precompress.ts';
import { serviceWorker } from './src/app/service_worker_plugin.ts';

export default defineConfig({
  plugins: [react(), serviceWorker(), precompress()],
  build: {
    target: 'es2022',
    outDir: 'dist',
    assetsDir: 'bundle',
    chunkSizeWarningLimit: 700,
    // All that the first list of rooms needs comes at once: on a bad network each request is a wait.
    rolldownOptions: {
      output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } },
    },
  },
  worker: { format: 'es' },
});
