import { defineConfig } from 'vitest/config';

// Apart from the unit tests, since it needs a browser: `npm run gallery:check -w @morvela/ui`.
export default defineConfig({
  test: {
    name: 'gallery',
    root: import.meta.dirname,
    include: ['*.check.ts'],
    env: { NODE_ENV: 'production' },
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
