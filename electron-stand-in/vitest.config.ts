import { defineConfig } from 'vitest/config';
import { limits } from '../scripts/lib/patience.ts';

export default defineConfig({
  test: { name: 'electron-stand-in', include: ['src/**/*.test.ts'], ...limits },
});
