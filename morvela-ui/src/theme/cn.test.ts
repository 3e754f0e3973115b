import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { extendTailwindMerge } from 'tailwind-merge';
import { expect, test } from 'vitest';
import { cn } from './cn.ts';
import { duration, easing, sizing, typeSizes } from './tokens.ts';

type Case = [string, Parameters<typeof cn>, string];

test.each<Case>([
  ['the later of two heights stays', ['h-input-height px-2', 'h-8'], 'px-2 h-8'],
  ['another state or screen width is another matter', ['h-8 hover:h-9', 'sm:h-10'], 'h-8 hover:h-9 sm:h-10'],
  ['what is absent, false or empty leaves no trace', ['a', undefined, null, false, '', 'b'], 'a b'],
  ['a size of the kit is no colour', ['text-neutral-500', 'text-md'], 'text-neutral-500 text-md'],
  ['the sizes of the kit replace each other', ['text-xxs', 'text-md', 'text-sm'], 'text-sm'],
  ['the focus shadow is a shadow', ['shadow-sm', 'shadow-primary'], 'shadow-primary'],
  ['a duration by name is a duration', ['duration-100', 'duration-fast'], 'duration-fast'],
])('%s', (_rule, values, joined) => {
  expect(cn(...values)).toBe(joined);
});

/** Knows all of Tailwind, and the kit's own names. */
const tailwindMerge = extendTailwindMerge({
  extend: {
    theme: {
      text: Object.keys(typeSizes),
      shadow: ['primary'],
      spacing: Object.keys(sizing),
      ease: Object.keys(easing),
    },
    classGroups: { duration: [{ duration: Object.keys(duration) }] },
  },
});

const isTailwind = (piece: string) => tailwindMerge(piece, piece) === piece;

const readSources = (extensions: string) => {
  const root = join(import.meta.dirname, '../../..');
  const files = globSync(`{morvela-ui,app/src/renderer}/src/**/*.${extensions}`, {
    cwd: root,
    exclude: ['**/*.test.*', '**/theme/cn.ts'],
  });
  return files.map(file => readFileSync(join(root, file), 'utf8')).join('\n');
};

/** Every piece of the sources that can be a class. A plain word counts where `cn` knows it: most are just words. */
const classesInUse = () =>
  [...new Set(readSources('{ts,tsx}').match(/[^\s"'`]+/g))].filter(
    piece => isTailwind(piece) && (/\W/.test(piece) || cn(piece, piece) === piece),
  );

test('classes in use replace each other as Tailwind has it', () => {
  const variants = new Set<string>();
  const pairs = new Set<string>();
  // One class for each property: what holds for it holds for the others that it replaces and that replace it.
  const examples: string[] = [];
  for (const className of classesInUse()) {
    const name = className.replace(/^.*:(?![^[(]*[\])])/, '');
    variants.add(className.slice(0, -name.length));
    const isAlike = (other: string) =>
      tailwindMerge(other, name) === name && tailwindMerge(name, other) === other;
    const example = examples.find(isAlike) ?? name;
    if (example === name) examples.push(name);
    pairs.add(`${example} ${name}`).add(`${name} ${example}`);
  }
  for (const one of examples) for (const other of examples) pairs.add(`${one} ${other}`);

  const mistakes = [...pairs]
    .filter(pair => cn(pair) !== tailwindMerge(pair))
    .map(pair => `cn('${pair}') should give '${tailwindMerge(pair)}'`);
  expect(mistakes, 'Add the class, or what it begins with, to the tables in cn.ts').toEqual([]);

  const underEveryCondition = [...variants].map(variant => `${variant}z-1`).join(' ');
  expect(cn(underEveryCondition), 'Write the variants of a class in the same order everywhere').toBe(
    tailwindMerge(underEveryCondition),
  );
});

test('a class of our own stylesheets replaces nothing', () => {
  const ownClasses = new Set(readSources('css').match(/(?<=\.)[a-z][\w-]+/g));
  expect(ownClasses).toContain('morvela-button');
  expect([...ownClasses].filter(name => cn(name, name) === name)).toEqual([]);
});
