import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { limits } from '../scripts/lib/patience.ts';
import { hostSettings, screenSettings } from './buildSettings.ts';

export default defineConfig({
  plugins: [react()],
  define: {
    SCREEN_SETTINGS: JSON.stringify(screenSettings),
    HOST_SETTINGS: JSON.stringify(hostSettings),
  },
  resolve: {
    alias: { electron: fileURLToPath(new URL('../electron-stand-in/src/recording.ts', import.meta.url)) },
  },
  test: {
    name: 'app',
    // Tests of the host begin with the line `// @vitest-environment node`.
    environment: 'happy-dom',
    include: ['{src,packaging}/**/*.test.{ts,tsx}'],
    setupFiles: ['src/renderer/src/testing/imitatedBrowser.ts', '../scripts/lib/screenTests.ts'],
    ...limits,
    // Libraries get the same recording, which `startHost.ts` sees to.
    server: { deps: { external: [/electron-stand-in\/src\/recording\.ts/] } },
  },
});
