import { gzipSync } from 'node:zlib';
import type { Plugin, Rollup } from 'vite';

/** The most script, zipped, that may stand between a person and these screens. */
const BUDGETS_KB = { 'LoginPage.tsx': 300, 'AppLayout.tsx': 520 };

/** Fails the build when a screen that people wait for outgrows its budget. */
export const scriptBudgetPlugin = (): Plugin => ({
  name: 'morvela-script-budget',
  apply: 'build',
  generateBundle(_options, bundle) {
    const chunks = Object.values(bundle).filter(output => output.type === 'chunk');
    const entry = chunks.filter(chunk => chunk.isEntry);
    for (const [screen, budgetKb] of Object.entries(BUDGETS_KB)) {
      const page = chunks.filter(chunk => chunk.facadeModuleId?.endsWith(`/${screen}`));
      const size = zippedSize(withImports([...entry, ...page], bundle));
      const kb = Math.ceil(size / 1000);
      this.info(`${screen} needs ${kb} kB of script, zipped (budget ${budgetKb} kB)`);
      if (page.length === 0) this.error(`${screen} has no chunk of its own`);
      if (kb > budgetKb) this.error(`${screen} needs ${kb} kB of script, its budget is ${budgetKb} kB`);
    }
  },
});

const withImports = (chunks: Rollup.OutputChunk[], bundle: Rollup.OutputBundle) => {
  const found = new Set(chunks);
  // The set grows while it is gone through.
  for (const { imports } of found)
    for (const name of imports) {
      const output = bundle[name];
      if (output?.type === 'chunk') found.add(output);
    }
  return found;
};

const zippedSize = (chunks: Iterable<Rollup.OutputChunk>) =>
  [...chunks].reduce((total, { code }) => total + gzipSync(code).length, 0);
