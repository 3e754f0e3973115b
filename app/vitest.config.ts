import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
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
    setupFiles: ['src/renderer/src/testing/patience.ts', '../morvela-ui/src/testing/shortErrors.ts'],
    testTimeout: 20_000,
    hookTimeout: 20_000,
    expect: { poll: { timeout: 10_000 } },
    // Libraries get the same recording, which `startHost.ts` sees to.
    server: { deps: { external: [/electron-stand-in\/src\/recording\.ts/] } },
  },
});
