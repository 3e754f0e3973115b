import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { limits } from '../scripts/lib/patience.ts';

export default defineConfig({
  plugins: [react()],
  test: {
    name: 'morvela-ui',
    environment: 'happy-dom',
    // The testing library clears the page after each test only when it finds `afterEach` here.
    globals: true,
    include: ['src/**/*.test.{ts,tsx}'],
    setupFiles: ['src/testing/refuseOldInputs.ts', '../scripts/lib/screenTests.ts'],
    ...limits,
  },
});
