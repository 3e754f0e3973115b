import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';

/** Vite's own part of the screens: every `import()` goes through a function in there. */
const HELPER = '\0vite/preload-helper.js';
const FUNCTION = 'export const __vitePreload = ';
const fetchingFirst = fileURLToPath(new URL('src/renderer/src/loading/fetchingFirst.ts', import.meta.url));

/** Lets `fetchingFirst.ts` have its say in every `import()` of the built screens. */
export const codeImportsPlugin = (): Plugin => {
  let isInPlace = false;
  return {
    name: 'morvela-code-imports',
    apply: 'build',
    transform: {
      filter: { id: /preload-helper\.js$/ },
      handler(code, id) {
        if (id !== HELPER || !code.includes(FUNCTION)) return null;
        isInPlace = true;
        return [
          `import { fetchingFirst } from ${JSON.stringify(fetchingFirst)};`,
          code.replace(FUNCTION, 'const importByVite = '),
          `${FUNCTION}fetchingFirst(importByVite);`,
        ].join('\n');
      },
    },
    buildEnd(error) {
      if (!error && !isInPlace) this.error('Vite imports code in another way now: see codeImports.ts');
    },
  };
};
