import { gzipSync } from 'node:zlib';
import type { Plugin, Rollup } from 'vite';

/** The most script, zipped, that may stand between a person and these screens. */
const BUDGETS = [
  { screen: 'Signing in', files: ['LoginPage.tsx'], budgetKb: 300 },
  {
    screen: 'The task list',
    files: ['AppLayout.tsx', 'ScreenInFrame.tsx', 'TaskTriagePage.tsx'],
    budgetKb: 520,
  },
  {
    screen: 'The dashboard',
    files: ['AppLayout.tsx', 'ScreenInFrame.tsx', 'DashboardPage.tsx'],
    budgetKb: 520,
  },
];

/** Fails the build when a screen that people wait for outgrows its budget. */
export const scriptBudgetPlugin = (): Plugin => ({
  name: 'morvela-script-budget',
  apply: 'build',
  generateBundle(_options, bundle) {
    const chunks = Object.values(bundle).filter(output => output.type === 'chunk');
    const entry = chunks.filter(chunk => chunk.isEntry);
    for (const { screen, files, budgetKb } of BUDGETS) {
      const needed = files.map(file => {
        const chunk = chunks.find(({ moduleIds }) => moduleIds.some(id => id.endsWith(`/${file}`)));
        return chunk ?? this.error(`${file} is not part of the build`);
      });
      const chunksToFetch = withImports([...entry, ...needed], bundle);
      const kb = Math.ceil(zippedSize(chunksToFetch) / 1000);
      this.info(`${screen} needs ${kb} kB of script, zipped (budget ${budgetKb} kB)`);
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
