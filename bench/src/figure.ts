import type { Comparison } from './compare.ts';

export type Figure = {
  /** For `npm run bench -- NAME`. */
  name: string;
  /** What is measured, and beside what. */
  what: string;
  unit: 'ms' | 'MB' | '/s';
  /** The ratio of ours to the reference is to be at most, or at least, this. */
  goal: { atMost: number } | { atLeast: number };
  measure: () => Promise<Comparison>;
};
