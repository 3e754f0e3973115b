const TITLE_PREFIXES = new Set(['ca', 'dr', 'mr', 'ms', 'mrs', 'adv', 'shri', 'smt', 'prof']);

/** The name to greet a person by, without a title before it. */
export const extractFirstName = (fullName?: string | null) => {
  if (!fullName) return undefined;
  const [first = '', second] = fullName.trim().split(/\s+/);
  const isTitle = TITLE_PREFIXES.has(first.toLowerCase().replaceAll('.', ''));
  return isTitle && second ? second : first;
};
