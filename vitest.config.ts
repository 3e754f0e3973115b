import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: ['app', 'backend', 'contract', 'morvela-ui', 'shell'],
  },
});
