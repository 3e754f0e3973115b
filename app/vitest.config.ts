import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { screenSettings } from './buildSettings.ts';

export default defineConfig({
  plugins: [react()],
  define: { SCREEN_SETTINGS: JSON.stringify(screenSettings) },
  // Tests of the host begin with the line `// @vitest-environment node`.
  test: { name: 'app', environment: 'happy-dom', include: ['src/**/*.test.{ts,tsx}'] },
});
