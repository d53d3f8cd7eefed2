import { defineConfig } from 'vite';

export default defineConfig({
  cacheDir: '.cache/vite',
  build: { target: 'es2023', outDir: 'dist/client', rolldownOptions: { input: ['portal.html', 'app.html'] } },
});
