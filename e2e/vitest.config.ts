import { defineConfig } from 'vitest/config';
import { limits } from '../scripts/lib/patience.ts';

export default defineConfig({
  test: {
    name: 'e2e',
    root: import.meta.dirname,
    include: ['**/*.e2e.ts'],
    // Each file starts the application anew, on the one port that its build knows.
    fileParallelism: false,
    ...limits,
  },
});
