import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: ['app', 'backend', 'contract', 'morvela-ui', 'electron-stand-in'],
    // React may still have a turn to take when a file is through and its imitated browser is gone.
    onUnhandledError: ({ message, stack }) =>
      !(message === 'window is not defined' && stack?.includes('performWorkUntilDeadline')),
  },
});
