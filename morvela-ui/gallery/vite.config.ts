import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { readyStyles } from '../vite/readyStyles.ts';

export default defineConfig({
  plugins: [react(), tailwind(), readyStyles()],
  build: { outDir: '../dist/gallery' },
});
