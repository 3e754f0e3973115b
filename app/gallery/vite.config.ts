import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { screenSettings } from '../buildSettings.ts';

export default defineConfig({
  define: { SCREEN_SETTINGS: JSON.stringify(screenSettings) },
  plugins: [react(), tailwind()],
});
