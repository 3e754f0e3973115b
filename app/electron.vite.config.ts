import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'electron-vite';
import { hostSettings, screenSettings } from './buildSettings.ts';
import { codeImportsPlugin } from './codeImports.ts';
import { contentPolicyPlugin } from './contentPolicy.ts';
import { screenFiles } from './screenFiles.ts';
import { scriptBudgetPlugin } from './scriptBudget.ts';

const outFolder = process.env.MORVELA_OUT ?? 'out';

export default defineConfig(({ command }) => {
  const isDevelopmentRun = JSON.stringify(command === 'serve');
  return {
    main: {
      define: { HOST_SETTINGS: JSON.stringify(hostSettings), IS_DEVELOPMENT_RUN: isDevelopmentRun },
      build: { outDir: `${outFolder}/main`, minify: true, rollupOptions: { input: 'src/main/index.ts' } },
    },
    preload: {
      define: { HAS_SCREEN_REPORTS: JSON.stringify(screenSettings.sentryDsn !== '') },
      build: {
        outDir: `${outFolder}/bridge`,
        // A sandboxed page's bridge must be one CommonJS file.
        rollupOptions: {
          input: 'src/bridge/index.ts',
          output: { format: 'cjs', entryFileNames: 'index.cjs' },
        },
      },
    },
    renderer: {
      root: 'src/renderer',
      define: { SCREEN_SETTINGS: JSON.stringify(screenSettings), IS_DEVELOPMENT_RUN: isDevelopmentRun },
      plugins: [
        codeImportsPlugin(),
        react(),
        tailwind(),
        contentPolicyPlugin(screenSettings),
        scriptBudgetPlugin(),
      ],
      build: {
        outDir: `${outFolder}/renderer`,
        target: 'chrome140',
        minify: true,
        // `scriptBudget.ts` watches the sizes that matter.
        chunkSizeWarningLimit: 2000,
        modulePreload: {
          polyfill: false,
          // A file without imports is named too.
          resolveDependencies: (file, imports, { hostType }) =>
            hostType === 'js' ? [...new Set([file, ...imports])] : imports,
        },
        rollupOptions: {
          input: 'src/renderer/index.html',
          output: { codeSplitting: screenFiles },
          // What the start fetches when it needs it may well be part of the frame already.
          checks: { ineffectiveDynamicImport: false },
        },
      },
    },
  };
});
