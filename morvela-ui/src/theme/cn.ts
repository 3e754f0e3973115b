import { typeSizes } from './tokens.ts';

// A merger that knows all of Tailwind takes a noticeable part of the start. This one knows what is in use, and its test
// names every class that is missing here.

/** A class sets the property that it begins with: `px` stands for `px-2` and `px-[18px]`, `rounded` also for itself. */
const properties = new Set(
  [
    'container @container sr-only z overflow overflow-x overflow-y inset inset-x inset-y top right bottom left',
    'flex basis shrink gap gap-x gap-y col grid-cols grid-rows grid-flow auto-rows',
    'content items self justify justify-items justify-self place-items',
    'p px py pt pr pb pl m mx my mt mr mb ml space-y',
    'size w min-w max-w h min-h max-h field-sizing resize table',
    'font text leading tracking italic tabular-nums underline-offset list',
    'align whitespace break wrap truncate line-clamp',
    'border border-t border-r border-b border-l border-e border-spacing divide-x divide-y',
    'rounded rounded-t rounded-tl rounded-br outline outline-offset ring shadow',
    'bg bg-linear from to fill stroke opacity brightness',
    'transition duration delay ease animate rotate translate-x translate-y',
    'appearance cursor pointer-events scroll-py select touch',
  ].flatMap(line => line.split(' ')),
);

/** Classes that set something else than they begin with. `#` stands for any number or length. */
const exceptions = new Map(
  Object.entries({
    display: [
      'hidden',
      'block',
      'inline-block',
      'inline',
      'flex',
      'inline-flex',
      'grid',
      'table',
      'contents',
    ],
    position: ['static', 'relative', 'absolute', 'fixed', 'sticky'],
    visibility: ['visible', 'invisible', 'collapse'],
    'flex-direction': ['flex-row', 'flex-col'],
    'flex-wrap': ['flex-wrap', 'flex-nowrap'],
    'font-weight': ['font-normal', 'font-medium', 'font-semibold', 'font-bold'],
    'text-size': ['text-#', ...Object.keys(typeSizes).map(size => `text-${size}`)],
    'text-align': ['text-left', 'text-center', 'text-right'],
    'text-decoration': ['underline', 'overline', 'no-underline'],
    'text-transform': ['uppercase', 'lowercase', 'capitalize'],
    'border-width': ['border', 'border-#'],
    'border-style': ['border-solid', 'border-dashed'],
    'border-collapse': ['border-collapse', 'border-separate'],
    'outline-width': ['outline', 'outline-#'],
    'outline-style': ['outline-none'],
    'ring-width': ['ring', 'ring-#'],
  }).flatMap(([property, names]) => names.map(name => [name, property] as const)),
);

const spacing = ['p', 'px', 'py', 'pt', 'pr', 'pb', 'pl', 'm', 'mx', 'my', 'mt', 'mr', 'mb', 'ml'];

/** The further properties that a class replaces. */
const covered: Partial<Record<string, string[]>> = {
  'sr-only': ['position', 'size', 'w', 'h', ...spacing, 'overflow', 'overflow-x', 'overflow-y', 'whitespace'],
  overflow: ['overflow-x', 'overflow-y'],
  inset: ['inset-x', 'inset-y', 'top', 'right', 'bottom', 'left'],
  'inset-x': ['right', 'left'],
  'inset-y': ['top', 'bottom'],
  flex: ['basis', 'shrink'],
  gap: ['gap-x', 'gap-y'],
  'place-items': ['items', 'justify-items'],
  p: ['px', 'py', 'pt', 'pr', 'pb', 'pl'],
  px: ['pr', 'pl'],
  py: ['pt', 'pb'],
  m: ['mx', 'my', 'mt', 'mr', 'mb', 'ml'],
  mx: ['mr', 'ml'],
  my: ['mt', 'mb'],
  size: ['w', 'h'],
  'text-size': ['leading'],
  'line-clamp': ['display', 'overflow'],
  truncate: ['overflow', 'overflow-x', 'overflow-y', 'whitespace'],
  'border-width': ['border-t', 'border-r', 'border-b', 'border-l', 'border-e'],
  rounded: ['rounded-t', 'rounded-tl', 'rounded-br'],
  'rounded-t': ['rounded-tl'],
};

function propertyOf(name: string) {
  if (name.startsWith('[')) return name.slice(0, name.indexOf(':'));
  const kind = name.replace(/-(\[length:|\[?\d).*/, '-#');
  const exception = exceptions.get(kind);
  if (exception) return exception;
  for (let end = kind.length; end > 0; end = kind.lastIndexOf('-', end - 1)) {
    const beginning = kind.slice(0, end);
    if (properties.has(beginning)) return beginning;
  }
  return null;
}

/** `hover:-mt-2!` has the parts `hover:`, `mt-2` and `!`. A colon inside brackets parts nothing. */
// oxlint-disable-next-line morvela/no-backtracking -- class names stand in the sources
const CLASS_PARTS = /^(.*:)?(?![^[(]*[\])])-?(.*?)(!?)$/;

function merge(classNames: string[]) {
  const settled = new Set<string>();
  const isEffective = (className: string) => {
    const [, variants = '', name = '', important = ''] = CLASS_PARTS.exec(className) ?? [];
    const property = propertyOf(name);
    if (!property) return true;
    const conditions = variants + important;
    if (settled.has(conditions + property)) return false;
    for (const each of [property, ...(covered[property] ?? [])]) settled.add(conditions + each);
    return true;
  };
  return classNames.toReversed().filter(isEffective).toReversed().join(' ');
}

// Class names stand in the sources, so there are only so many combinations.
const merged = new Map<string, string>();

/** Joins class names; of two that set the same property under the same conditions, the later one stays. */
export function cn(...values: (string | false | null | undefined)[]) {
  const all = values.filter(Boolean).join(' ');
  let result = merged.get(all);
  if (result === undefined) {
    result = merge(all.match(/\S+/g) ?? []);
    merged.set(all, result);
  }
  return result;
}
