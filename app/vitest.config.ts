import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  plugins: [react()],
  // Tests of the host begin with the line `// @vitest-environment node`.
  test: { name: 'app', environment: 'happy-dom', include: ['src/**/*.test.{ts,tsx}'] },
});
