import { defineProject } from 'vitest/config';
import { limits } from '../scripts/lib/patience.ts';

export default defineProject({
  test: {
    name: 'backend',
    include: ['src/**/*.test.ts'],
    globalSetup: './src/testing/testDatabase.ts',
    setupFiles: ['./src/database/fasterImports.ts', './src/testing/oneDay.ts'],
    // Every test makes its own firm, so the files of a worker can share one running backend.
    isolate: false,
    ...limits,
  },
});
