import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

export default defineConfig({
  plugins: [react()],
  build: { target: 'es2022', outDir: 'dist', assetsDir: 'bundle', chunkSizeWarningLimit: 700 },
  worker: { format: 'es' },
});
