import { defineConfig } from 'vitest/config';

export default defineConfig({ test: { name: 'electron-stand-in', include: ['src/**/*.test.ts'] } });
